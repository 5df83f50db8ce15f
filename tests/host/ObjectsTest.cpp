#include <gtest/gtest.h>

#include <thread>

#include "base/Log.h"
#include "host/Application.h"
#include "host/objects/Part.h"
#include "host/objects/Scenes.h"

namespace ruvo::host {
namespace {

/// The log of component hooks called since the last `TakeDiary`.
std::string& Diary() {
    struct Text {
        std::string text;
    };
    return Service<Text>().text;
}

std::string TakeDiary() {
    return std::exchange(Diary(), "");
}

struct Scribe : Component {
    void Write(const char* hook) { Diary() += GetNode().Name() + hook + ' '; }
    void OnCreated() override { Write("+"); }
    void OnEnabled() override { Write("on"); }
    void OnStarted() override { Write("!"); }
    void OnFrame() override { Write("."); }
    void OnDisabled() override { Write("off"); }
    void OnDestroyed() override { Write("-"); }

    int32_t number = 0;
    Ref<Node> friend_;
    std::vector<Ref<Scribe>> others;
    static constexpr auto fields =
        Fields(Field("number", &Scribe::number), Field("friend", &Scribe::friend_),
               Field("others", &Scribe::others));
};

struct Objects : testing::Test {
    Application app;
};

TEST_F(Objects, HooksRunInOrderWhileActive) {
    Node& parent = CreateNode("p");
    Node& child = CreateNode("c", &parent);
    child.Add<Scribe>();
    parent.Add<Scribe>();
    EXPECT_EQ(TakeDiary(), "c+ con p+ pon ");
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "c! p! c. p. ");
    parent.SetActive(false);
    parent.SetActive(false);
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "poff coff ");
    parent.SetActive(true);
    child.Get<Scribe>()->SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "pon con coff p. ");
    parent.Destroy();
    EXPECT_EQ(TakeDiary(), "");
    const Ref<Scribe> kept = child.Get<Scribe>();
    EXPECT_TRUE(kept);
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "p. poff c- p- ");
    EXPECT_FALSE(kept);
}

TEST_F(Objects, ClonesRemapReferencesAndCreateChildrenFirst) {
    Node& original = CreateNode("a");
    Node& inner = CreateNode("b", &original);
    auto& scribe = inner.Add<Scribe>();
    auto& top = original.Add<Scribe>();
    Node& outside = CreateNode("outside");
    scribe.number = 5;
    scribe.friend_ = &original;
    scribe.others = {&top};
    top.friend_ = &outside;
    original.SetActive(false);
    TakeDiary();

    Node& copy = Clone(original);
    EXPECT_EQ(TakeDiary(), "b+ a+ ");
    const auto& copied = *copy.Find("b")->Get<Scribe>();
    EXPECT_EQ(copied.number, 5);
    EXPECT_TRUE(copied.friend_ == &copy);
    EXPECT_TRUE(copied.others[0] == copy.Get<Scribe>());
    EXPECT_TRUE(copy.Get<Scribe>()->friend_ == &outside);
    copy.SetActive(true);
    EXPECT_EQ(TakeDiary(), "aon bon ");
}

struct Seeker : Scribe {
    void OnCreated() override {
        GetNode().Parent()->Get<Scribe>();
        Scribe::OnCreated();
    }
};

TEST_F(Objects, PendingComponentIsCreatedOnLookup) {
    Node& root = Service<Scenes>().Active().AddPending("r");
    root.AddPending(TypeOf<Scribe>());
    root.AddPendingChild("s").AddPending(TypeOf<Seeker>());
    root.FinishCreation();
    EXPECT_EQ(TakeDiary(), "r+ s+ son ron ");
}

struct Refused : Component {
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
    const auto& refused = node.Add<Refused>();
    EXPECT_EQ(refused.number, 3);
    EXPECT_EQ(node.Get<Refused>(), nullptr);
    EXPECT_FALSE(Ref<Component>(const_cast<Refused*>(&refused)));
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
        void OnCreated() override { found = GetNode().GetAllInChildren<Component>().size(); }
        std::size_t found = 0;
    };
    Node& root = Service<Scenes>().Active().AddPending("r");
    auto& searcher = static_cast<Searcher&>(root.AddPending(TypeOf<Searcher>()));
    Node& child = root.AddPendingChild("b");
    child.AddPending(TypeOf<Refused>());
    EXPECT_EQ(child.Get<Refused>(), nullptr);
    child.AddPending(TypeOf<Refused>());
    child.AddPending(TypeOf<Builder>());
    child.AddPending(TypeOf<Refused>());
    searcher.GetNode().GetAll<Searcher>();
    EXPECT_EQ(searcher.found, 22u);
    root.FinishCreation();
}

/// Calls `last` while it is being destroyed.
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

struct Needy : Component {
    using Requires = std::tuple<Scribe>;
};

TEST_F(Objects, DependenciesComeFirstAndErrorsAreIsolated) {
    struct Failing : Component {
        void OnFrame() override { throw std::runtime_error("broken"); }
    };
    Node& node = CreateNode<Failing, Needy>("n");
    EXPECT_EQ(node.GetAll<Component>().size(), 3u);
    EXPECT_EQ(node.GetAll<Component>().back(), node.Get<Needy>());
    TakeDiary();
    Log::Capture log;
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "n! n. ");
    EXPECT_EQ(log.Count("Failing failed on \"n\": broken"), 1);
    std::thread([] { EXPECT_THROW(CreateNode("x"), std::logic_error); }).join();
}

TEST_F(Objects, HierarchySupportsLookupsAndReparenting) {
    Node& root = CreateNode("root");
    Node& a = CreateNode("a", &root);
    Node& b = CreateNode("b", &root);
    Node& deep = CreateNode("deep", &b);
    deep.SetActive(false);
    EXPECT_EQ(root.Find("b/deep"), &deep);
    EXPECT_EQ(root.Find("deep"), nullptr);
    b.SetSiblingIndex(-5);
    EXPECT_EQ(a.SiblingIndex(), 1);
    EXPECT_THROW(root.SetParent(&deep), std::invalid_argument);

    root.transform.SetPosition({1, 2, 3});
    root.transform.SetEulerAngles({0, 90, 0});
    a.transform.SetPosition({0, 0, 2});
    EXPECT_NEAR(a.transform.WorldPosition().x, 3, 1e-5);
    a.SetParent(nullptr, true);
    EXPECT_NEAR(a.transform.Position().x, 3, 1e-5);
    a.transform.LookAlong({0, 0, 0});
    EXPECT_NEAR(a.transform.EulerAngles().y, 90, 1e-3);
    const Vector3 angles(350, 20, 310);
    a.transform.SetEulerAngles(angles);
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(a.transform.EulerAngles()[i], angles[i], 1e-2);

    deep.Add<Scribe>();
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
    TakeDiary();
    const auto drawing = app.Subscribe(FramePhase::Drawing, [] { Diary() += "drawn "; });
    scenes.Load("Home", [&](Scene& scene) {
        EXPECT_TRUE(scenes.IsLoading());
        Diary() += scene.Find("h") ? "data " : "early ";
    });
    app.AdvanceFrame();
    EXPECT_FALSE(scenes.IsLoading());
    EXPECT_EQ(TakeDiary(), "old. s. oldoff old- h+ hon data h! ");
    app.AdvanceFrame();
    EXPECT_EQ(TakeDiary(), "s. h. drawn ") << "after its first complete frame";
    scenes.LoadAdditive("Top");
    app.AdvanceFrame();
    scenes.Close(*scenes.Find("Top"));
    EXPECT_EQ(TakeDiary(), "s. h. t+ ton t! toff t- ");
    EXPECT_EQ(scenes.Active().Name(), "Home");
    EXPECT_THROW(scenes.Load("Nowhere"), std::invalid_argument);
}

TEST_F(Objects, AnObjectMayCloseItsOwnScene) {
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
    struct Bell {
        Event<int> rung;
    };
    struct Hearer : Component {
        void OnCreated() override {
            Listen(Service<Bell>().rung, [this](int times) { heard += times; });
        }
        int heard = 0;
    };
    Event<int>& rung = Service<Bell>().rung;
    auto& hearer = CreateNode("old").Add<Hearer>();
    auto& changer = CreateNode("changer").Add<Hearer>();
    rung(1);
    changer.StopListening(rung);
    hearer.DestroyImmediate();
    rung(1);
    EXPECT_EQ(hearer.heard, 1);
    EXPECT_EQ(changer.heard, 1);
    EXPECT_FALSE(rung.HasListeners());
}

TEST_F(Objects, AComponentListensWhileItIsEnabled) {
    struct Bell {
        Event<> rung;
    };
    struct Hearer : Component {
        void OnEnabled() override {
            ListenWhileEnabled(Service<Bell>().rung, [this] { ++heard; });
        }
        int heard = 0;
    };
    Event<>& rung = Service<Bell>().rung;
    auto& hearer = CreateNode("bell").Add<Hearer>();
    for (const bool isActive : {true, false, true}) {
        hearer.GetNode().SetActive(isActive);
        rung();
        EXPECT_EQ(rung.HasListeners(), isActive);
    }
    EXPECT_EQ(hearer.heard, 2);
    hearer.SetEnabled(false);
    EXPECT_FALSE(rung.HasListeners());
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
    const Node* old = scenes.Find("Two")->Find("Two");
    scenes.Load("New", [&](Scene&) { old->MarkChanged(); });
    app.AdvanceFrame();
    EXPECT_EQ(scenes.FindNode("late"), nullptr);
    EXPECT_EQ(TakeDiary(), "late+ lateon lateoff late- late+ lateon lateoff late- ");
}

TEST_F(Objects, PartsAreFoundLazilyOrReportedMissing) {
    struct Screen : Component {
        Part<Scribe> title{this, "Bg/Title"};
        Part<Node> badge{this, "Badge", Need::Optional};
        Part<Node> self{this, ""};
    };
    auto& screen = CreateNode("Shop").Add<Screen>();
    const auto problems = [&] {
        std::string all;
        for (const PartBase* part : screen.Parts()) all += part->ValidationError();
        return all;
    };
    EXPECT_EQ(problems(), "\"Shop\" has no Scribe at \"Bg/Title\", which its Screen needs.");
    EXPECT_THROW(screen.title->Write(""), std::logic_error);
    EXPECT_FALSE(screen.badge);
    EXPECT_EQ(screen.self.Get(), &screen.GetNode());

    auto& title = CreateNode("Title", &CreateNode("Bg", &screen.GetNode())).Add<Scribe>();
    EXPECT_EQ(screen.title.Get(), &title);
    EXPECT_EQ(problems(), "");
}

TEST(Quitting, IsReportedBeforeObjectsAreDestroyed) {
    struct Leaver : Component {
        void OnQuit() override {
            *heard += other ? "quit " : "alone ";
            if (other) other->DestroyImmediate();
        }
        void OnDestroyed() override { *heard += "gone "; }
        Ref<Node> other;
        std::string* heard = nullptr;
    };
    std::string heard;
    {
        Application app;
        Node& first = CreateNode("first");
        Node& second = CreateNode("second");
        for (auto [node, other] : {std::pair(&first, &second), std::pair(&second, &first)}) {
            auto& leaver = node->Add<Leaver>();
            leaver.other = other;
            leaver.heard = &heard;
        }
    }
    EXPECT_EQ(heard, "quit gone gone ");
}

}  // namespace
}  // namespace ruvo::host
