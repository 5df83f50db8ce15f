#include <gtest/gtest.h>

#include <thread>

#include "base/Log.h"
#include "host/Application.h"
#include "host/objects/Part.h"
#include "host/objects/Scenes.h"

namespace ruvo::host {
namespace {

/// The log of component hooks called since the last `TakeEvents`.
std::string& GetEventLog() {
    struct Text {
        std::string text;
    };
    return Service<Text>().text;
}

std::string TakeEvents() {
    return std::exchange(GetEventLog(), "");
}

struct Scribe : Component {
    void Write(const char* hook) { GetEventLog() += GetNode().Name() + hook + ' '; }
    void OnCreated() override { Write("+"); }
    void OnEnabled() override { Write("on"); }
    void OnStarted() override { Write("!"); }
    void OnFrame() override { Write("."); }
    void OnDisabled() override { Write("off"); }
    void OnDestroyed() override { Write("-"); }

    int32_t number = 0;
    Ref<Node> friend_;
    std::vector<Ref<Scribe>> linkedScribes;
    static constexpr auto fields =
        Fields(Field("number", &Scribe::number), Field("friend", &Scribe::friend_),
               Field("others", &Scribe::linkedScribes));
};

struct Objects : testing::Test {
    Application app;
};

TEST_F(Objects, HooksRunInOrderOnlyWhileActive) {
    Node& parent = CreateNode("p");
    Node& child = CreateNode("c", &parent);
    child.Add<Scribe>();
    parent.Add<Scribe>();
    EXPECT_EQ(TakeEvents(), "c+ con p+ pon ");
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "c! p! c. p. ");
    parent.SetActive(false);
    parent.SetActive(false);
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "poff coff ");
    parent.SetActive(true);
    child.Get<Scribe>()->SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "pon con coff p. ");
    parent.Destroy();
    EXPECT_EQ(TakeEvents(), "");
    const Ref<Scribe> componentRef = child.Get<Scribe>();
    EXPECT_TRUE(componentRef);
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "p. poff c- p- ");
    EXPECT_FALSE(componentRef);
}

TEST_F(Objects, ClonesRemapReferencesAndCreateChildrenFirst) {
    Node& source = CreateNode("a");
    Node& childNode = CreateNode("b", &source);
    auto& scribe = childNode.Add<Scribe>();
    auto& rootScribe = source.Add<Scribe>();
    Node& externalNode = CreateNode("outside");
    scribe.number = 5;
    scribe.friend_ = &source;
    scribe.linkedScribes = {&rootScribe};
    rootScribe.friend_ = &externalNode;
    source.SetActive(false);
    TakeEvents();

    Node& copy = Clone(source);
    EXPECT_EQ(TakeEvents(), "b+ a+ ");
    const auto& copied = *copy.Find("b")->Get<Scribe>();
    EXPECT_EQ(copied.number, 5);
    EXPECT_TRUE(copied.friend_ == &copy);
    EXPECT_TRUE(copied.linkedScribes[0] == copy.Get<Scribe>());
    EXPECT_TRUE(copy.Get<Scribe>()->friend_ == &externalNode);
    copy.SetActive(true);
    EXPECT_EQ(TakeEvents(), "aon bon ");
}

struct ParentLookup : Scribe {
    void OnCreated() override {
        GetNode().Parent()->Get<Scribe>();
        Scribe::OnCreated();
    }
};

TEST_F(Objects, PendingComponentIsCreatedOnLookup) {
    Node& root = Service<Scenes>().Active().AddPendingNode("r");
    root.AddPendingComponent(TypeOf<Scribe>());
    root.AddPendingChild("s").AddPendingComponent(TypeOf<ParentLookup>());
    root.FinishCreation();
    EXPECT_EQ(TakeEvents(), "r+ s+ son ron ");
}

struct SelfDestroying : Component {
    void OnCreated() override {
        DestroyImmediate();
        number = 3;
    }
    void OnEnabled() override { ADD_FAILURE(); }
    void OnFrame() override { ADD_FAILURE(); }
    int number = 0;
};

TEST_F(Objects, ComponentMayDestroyItselfInCreationHook) {
    Node& node = CreateNode("n");
    const auto& component = node.Add<SelfDestroying>();
    EXPECT_EQ(component.number, 3);
    EXPECT_EQ(node.Get<SelfDestroying>(), nullptr);
    EXPECT_FALSE(Ref<Component>(const_cast<SelfDestroying*>(&component)));
    app.AdvanceFrame();
}

TEST_F(Objects, CreationHooksMayChangeTreeDuringSearch) {
    struct Builder : Component {
        void OnCreated() override {
            for (int i = 0; i < 10; ++i) {
                GetNode().Add<Scribe>();
                CreateNode("c", GetNode().Parent()).Add<Scribe>();
            }
        }
    };
    struct Searcher : Component {
        void OnCreated() override {
            componentCount = GetNode().GetAllInChildren<Component>().size();
        }
        std::size_t componentCount = 0;
    };
    Node& root = Service<Scenes>().Active().AddPendingNode("r");
    auto& searcher = static_cast<Searcher&>(root.AddPendingComponent(TypeOf<Searcher>()));
    Node& child = root.AddPendingChild("b");
    child.AddPendingComponent(TypeOf<SelfDestroying>());
    EXPECT_EQ(child.Get<SelfDestroying>(), nullptr);
    child.AddPendingComponent(TypeOf<SelfDestroying>());
    child.AddPendingComponent(TypeOf<Builder>());
    child.AddPendingComponent(TypeOf<SelfDestroying>());
    searcher.GetNode().GetAll<Searcher>();
    EXPECT_EQ(searcher.componentCount, 22u);
    root.FinishCreation();
}

/// A component that calls `last` while it is being destroyed.
struct DestructionCallback : Component {
    void OnDestroyed() override { last(GetNode()); }
    std::function<void(Node&)> last;
};

TEST_F(Objects, DestroyedObjectRejectsNewComponentsAndChildren) {
    const std::function<void(Node&)> attempts[] = {
        [](Node& node) { node.Add<Scribe>(); },
        [](Node& node) { CreateNode("child", &node); },
        [](Node& node) { CreateNode<Scribe>("x").SetParent(&node); },
    };
    Log::Capture log;
    for (const auto& attempt : attempts) {
        Node& node = CreateNode("n");
        node.Add<DestructionCallback>().last = attempt;
        node.Destroy();
        app.AdvanceFrame();
    }
    EXPECT_EQ(log.Count("Can't add anything to \"n\""), 3);
    // The list of frame hooks is compacted once most of them are gone.
    for (int i = 0; i < 5; ++i) CreateNode<Scribe>("y").Destroy();
    app.RunFor(0.1);
}

TEST_F(Objects, ObjectBeingDestroyedCannotBeReparented) {
    Node& parent = CreateNode("p");
    Node& first = CreateNode("first", &parent);
    const Ref<Node> second = &CreateNode("second", &parent);
    first.Add<DestructionCallback>().last = [&](Node& node) {
        node.SetParent(nullptr);
        second->SetParent(nullptr);
    };
    parent.DestroyImmediate();
    EXPECT_TRUE(second);
    EXPECT_EQ(Service<Scenes>().Active().RootCount(), 1);
}

struct DependentComponent : Component {
    using Requires = std::tuple<Scribe>;
};

TEST_F(Objects, DependenciesAreAddedFirstAndErrorsAreIsolated) {
    struct Failing : Component {
        void OnFrame() override { throw std::runtime_error("broken"); }
    };
    Node& node = CreateNode<Failing, DependentComponent>("n");
    EXPECT_EQ(node.GetAll<Component>().size(), 3u);
    EXPECT_EQ(node.GetAll<Component>().back(), node.Get<DependentComponent>());
    TakeEvents();
    Log::Capture log;
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "n! n. ");
    EXPECT_EQ(log.Count("Failing failed on \"n\": broken"), 1);
    std::thread([] { EXPECT_THROW(CreateNode("x"), std::logic_error); }).join();
}

TEST_F(Objects, HierarchySupportsLookupsAndReparenting) {
    Node& root = CreateNode("root");
    Node& firstChild = CreateNode("a", &root);
    Node& secondChild = CreateNode("b", &root);
    Node& grandchild = CreateNode("deep", &secondChild);
    grandchild.SetActive(false);
    EXPECT_EQ(root.Find("b/deep"), &grandchild);
    EXPECT_EQ(root.Find("deep"), nullptr);
    secondChild.SetSiblingIndex(-5);
    EXPECT_EQ(firstChild.SiblingIndex(), 1);
    EXPECT_THROW(root.SetParent(&grandchild), std::invalid_argument);

    root.transform.SetPosition({1, 2, 3});
    root.transform.SetEulerAngles({0, 90, 0});
    firstChild.transform.SetPosition({0, 0, 2});
    EXPECT_NEAR(firstChild.transform.WorldPosition().x, 3, 1e-5);
    firstChild.SetParent(nullptr, true);
    EXPECT_NEAR(firstChild.transform.Position().x, 3, 1e-5);
    firstChild.transform.LookAlong({0, 0, 0});
    EXPECT_NEAR(firstChild.transform.EulerAngles().y, 90, 1e-3);
    const Vector3 angles(350, 20, 310);
    firstChild.transform.SetEulerAngles(angles);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(firstChild.transform.EulerAngles()[i], angles[i], 1e-2);

    grandchild.Add<Scribe>();
    EXPECT_EQ(Service<Scenes>().FindComponent<Scribe>(), nullptr);
    EXPECT_NE(Service<Scenes>().FindComponent<Scribe>(true), nullptr);
}

TEST_F(Objects, LoadedSceneReplacesOthersAndReceivesData) {
    auto& scenes = Service<Scenes>();
    scenes.Register("Home", [](Scene&) { CreateNode<Scribe>("h"); });
    scenes.Register("Top", [](Scene&) { CreateNode<Scribe>("t"); });
    CreateNode<Scribe>("old");
    Node& survivor = CreateNode<Scribe>("s");
    survivor.PersistAcrossScenes();
    app.AdvanceFrame();
    TakeEvents();
    const auto subscription = app.Subscribe(FramePhase::Drawing, [] { GetEventLog() += "drawn "; });
    scenes.Load("Home", [&](Scene& scene) {
        EXPECT_TRUE(scenes.HasPendingLoads());
        GetEventLog() += scene.Find("h") ? "data " : "early ";
    });
    app.AdvanceFrame();
    EXPECT_FALSE(scenes.HasPendingLoads());
    EXPECT_EQ(TakeEvents(), "old. s. oldoff old- h+ hon data h! ");
    app.AdvanceFrame();
    EXPECT_EQ(TakeEvents(), "s. h. drawn ") << "after its first complete frame";
    scenes.LoadAdditive("Top");
    app.AdvanceFrame();
    scenes.Close(*scenes.Find("Top"));
    EXPECT_EQ(TakeEvents(), "s. h. t+ ton t! toff t- ");
    EXPECT_EQ(scenes.Active().Name(), "Home");
    EXPECT_THROW(scenes.Load("Nowhere"), std::invalid_argument);
}

TEST_F(Objects, ObjectMayCloseItsOwnScene) {
    auto& scenes = Service<Scenes>();
    scenes.Register("Top", [](Scene&) {
        CreateNode("t").Add<DestructionCallback>().last = [](Node& node) {
            Service<Scenes>().Close(node.GetScene());
            node.MarkChanged();
        };
    });
    scenes.LoadAdditive("Top");
    app.AdvanceFrame();
    scenes.FindNode("t")->Destroy();
    app.AdvanceFrame();
    EXPECT_EQ(scenes.Find("Top"), nullptr);
}

TEST_F(Objects, DestroyedObjectIsUnsubscribedFromEvents) {
    struct EventSource {
        Event<int> triggered;
    };
    struct Listener : Component {
        void OnCreated() override {
            Listen(Service<EventSource>().triggered, [this](int count) { total += count; });
        }
        int total = 0;
    };
    Event<int>& triggered = Service<EventSource>().triggered;
    auto& listener = CreateNode("old").Add<Listener>();
    auto& unsubscriber = CreateNode("changer").Add<Listener>();
    triggered(1);
    unsubscriber.StopListening(triggered);
    listener.DestroyImmediate();
    triggered(1);
    EXPECT_EQ(listener.total, 1);
    EXPECT_EQ(unsubscriber.total, 1);
    EXPECT_FALSE(triggered.HasListeners());
}

TEST_F(Objects, ComponentListensOnlyWhileEnabled) {
    struct EventSource {
        Event<> triggered;
    };
    struct Listener : Component {
        void OnEnabled() override {
            ListenWhileEnabled(Service<EventSource>().triggered, [this] { ++callCount; });
        }
        int callCount = 0;
    };
    Event<>& triggered = Service<EventSource>().triggered;
    auto& listener = CreateNode("bell").Add<Listener>();
    for (const bool isActive : {true, false, true}) {
        listener.GetNode().SetActive(isActive);
        triggered();
        EXPECT_EQ(triggered.HasListeners(), isActive);
    }
    EXPECT_EQ(listener.callCount, 2);
    listener.SetEnabled(false);
    EXPECT_FALSE(triggered.HasListeners());
}

TEST_F(Objects, ObjectsCreatedDuringSceneChangeAreDestroyed) {
    auto& scenes = Service<Scenes>();
    for (const char* name : {"One", "Two"}) {
        scenes.Register(name, [name](Scene&) {
            CreateNode(name).Add<DestructionCallback>().last = [](Node&) {
                CreateNode<Scribe>("late");
            };
        });
        scenes.LoadAdditive(name);
    }
    scenes.Register("New", [](Scene&) {});
    const Ref<Scene> base = &scenes.Active();
    app.AdvanceFrame();
    scenes.Close(*base);
    const Node* oldNode = scenes.Find("Two")->Find("Two");
    scenes.Load("New", [&](Scene&) { oldNode->MarkChanged(); });
    app.AdvanceFrame();
    EXPECT_EQ(scenes.FindNode("late"), nullptr);
    EXPECT_EQ(TakeEvents(), "late+ lateon lateoff late- late+ lateon lateoff late- ");
}

TEST_F(Objects, PartsAreResolvedLazilyAndMissingOnesReported) {
    struct Screen : Component {
        Part<Scribe> title{this, "Bg/Title"};
        Part<Node> badge{this, "Badge", Presence::Optional};
        Part<Node> self{this, ""};
    };
    auto& screen = CreateNode("Shop").Add<Screen>();
    const auto getErrors = [&] {
        std::string errors;
        for (const PartBase* part : screen.Parts()) errors += part->ValidationError();
        return errors;
    };
    EXPECT_EQ(getErrors(), "\"Shop\" has no Scribe at \"Bg/Title\", which its Screen needs.");
    EXPECT_THROW(screen.title->Write(""), std::logic_error);
    EXPECT_FALSE(screen.badge);
    EXPECT_EQ(screen.self.Get(), &screen.GetNode());

    auto& title = CreateNode("Title", &CreateNode("Bg", &screen.GetNode())).Add<Scribe>();
    EXPECT_EQ(screen.title.Get(), &title);
    EXPECT_EQ(getErrors(), "");
}

TEST(Quitting, IsReportedBeforeObjectsAreDestroyed) {
    struct QuitListener : Component {
        void OnQuit() override {
            *eventLog += other ? "quit " : "alone ";
            if (other) other->DestroyImmediate();
        }
        void OnDestroyed() override { *eventLog += "gone "; }
        Ref<Node> other;
        std::string* eventLog = nullptr;
    };
    std::string eventLog;
    {
        Application app;
        Node& firstNode = CreateNode("first");
        Node& second = CreateNode("second");
        for (auto [node, other] :
             {std::pair(&firstNode, &second), std::pair(&second, &firstNode)}) {
            auto& listener = node->Add<QuitListener>();
            listener.other = other;
            listener.eventLog = &eventLog;
        }
    }
    EXPECT_EQ(eventLog, "quit gone gone ");
}

}  // namespace
}  // namespace ruvo::host
