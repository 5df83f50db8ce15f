#include <gmock/gmock.h>

#include <thread>

#include "base/Log.h"
#include "host/Application.h"
#include "host/objects/Part.h"
#include "host/objects/Scenes.h"

namespace ruvo::host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// The component hooks called since the last `TakeEvents`, e.g. "parent created".
std::vector<std::string>& GetEvents() {
    struct EventLog {
        std::vector<std::string> events;
    };
    return Service<EventLog>().events;
}

std::vector<std::string> TakeEvents() {
    return std::exchange(GetEvents(), {});
}

/// A component that records its hooks.
struct Scribe : Component {
    void Write(const char* event) { GetEvents().push_back(GetNode().Name() + " " + event); }
    void OnCreated() override { Write("created"); }
    void OnEnabled() override { Write("enabled"); }
    void OnStarted() override { Write("started"); }
    void OnFrame() override { Write("updated"); }
    void OnDisabled() override { Write("disabled"); }
    void OnDestroyed() override { Write("destroyed"); }
};

struct Objects : testing::Test {
    Application app;
};

/// A fixture with two objects that record their hooks.
struct Hooks : Objects {
    Hooks() { parent.Add<Scribe>(); }

    /// Runs the first frame, and discards all events so far.
    void RunFirstFrame() {
        app.AdvanceFrame();
        TakeEvents();
    }

    Node& parent = CreateNode("parent");
    Scribe& childScribe = CreateNode("child", &parent).Add<Scribe>();
};

TEST_F(Hooks, AllObjectsStartBeforeUpdates) {
    EXPECT_THAT(TakeEvents(),
                ElementsAre("child created", "child enabled", "parent created", "parent enabled"));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(),
                ElementsAre("child started", "parent started", "child updated", "parent updated"));
}

TEST_F(Hooks, InactiveObjectsAreNotUpdated) {
    RunFirstFrame();
    parent.SetActive(false);
    // This changes nothing.
    parent.SetActive(false);
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("parent disabled", "child disabled"));

    parent.SetActive(true);
    childScribe.SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(),
                ElementsAre("parent enabled", "child enabled", "child disabled", "parent updated"));
}

TEST_F(Hooks, ObjectsAreDestroyedAtEndOfFrame) {
    // This component won't be disabled again.
    childScribe.SetEnabled(false);
    RunFirstFrame();

    parent.Destroy();
    EXPECT_THAT(TakeEvents(), IsEmpty());
    const Ref<Scribe> childReference = childScribe.GetNode().Get<Scribe>();
    EXPECT_TRUE(childReference) << "it can still be found";

    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("parent updated", "parent disabled", "child destroyed",
                                          "parent destroyed"));
    EXPECT_FALSE(childReference);
}

TEST_F(Objects, ClonedChildrenAreCreatedFirst) {
    Node& original = CreateNode<Scribe>("parent");
    CreateNode<Scribe>("child", &original);
    original.SetActive(false);
    TakeEvents();

    Node& clone = Clone(original);
    EXPECT_THAT(TakeEvents(), ElementsAre("child created", "parent created"));

    clone.SetActive(true);
    EXPECT_THAT(TakeEvents(), ElementsAre("parent enabled", "child enabled"));
}

/// A component that refers to other objects.
struct Friend : Component {
    int32_t number = 0;
    Ref<Node> node;
    std::vector<Ref<Friend>> friends;
    static constexpr auto fields =
        Fields(Field("number", &Friend::number), Field("node", &Friend::node),
               Field("friends", &Friend::friends));
};

TEST_F(Objects, CloneRefersToItsOwnObjects) {
    Node& original = CreateNode("parent");
    Node& unrelated = CreateNode("unrelated");
    auto& parent = original.Add<Friend>();
    auto& child = CreateNode("child", &original).Add<Friend>();
    parent.node = &unrelated;
    child.number = 5;
    child.node = &original;
    child.friends = {&parent};

    Node& clone = Clone(original);

    const auto& clonedParent = *clone.Get<Friend>();
    const auto& clonedChild = *clone.Find("child")->Get<Friend>();
    EXPECT_EQ(clonedParent.node.Get(), &unrelated) << "this object wasn't cloned";
    EXPECT_EQ(clonedChild.number, 5);
    EXPECT_EQ(clonedChild.node.Get(), &clone);
    EXPECT_EQ(clonedChild.friends.at(0).Get(), &clonedParent);
}

TEST_F(Objects, PendingComponentIsCreatedOnLookup) {
    struct ParentLookup : Scribe {
        void OnCreated() override {
            GetNode().Parent()->Get<Scribe>();
            Scribe::OnCreated();
        }
    };
    Node& parent = Service<Scenes>().Active().AddPendingNode("parent");
    parent.AddPendingComponent(TypeOf<Scribe>());
    parent.AddPendingChild("child").AddPendingComponent(TypeOf<ParentLookup>());

    parent.FinishCreation();
    // Without the lookup, the child would be created first.
    EXPECT_THAT(TakeEvents(),
                ElementsAre("parent created", "child created", "child enabled", "parent enabled"));
}

struct SelfDestroying : Component {
    void OnCreated() override {
        DestroyImmediate();
        // The memory stays valid until the end of the frame.
        hasReturned = true;
    }
    void OnEnabled() override { ADD_FAILURE() << "a destroyed component was enabled"; }
    void OnFrame() override { ADD_FAILURE() << "a destroyed component was updated"; }
    bool hasReturned = false;
};

TEST_F(Objects, ComponentMayDestroyItselfInCreationHook) {
    Node& node = CreateNode("object");
    auto& component = node.Add<SelfDestroying>();
    EXPECT_TRUE(component.hasReturned);
    EXPECT_EQ(node.Get<SelfDestroying>(), nullptr);
    EXPECT_FALSE(Ref<Component>(&component));
    app.AdvanceFrame();

    // A lookup may call the hook, too.
    node.AddPendingComponent(TypeOf<SelfDestroying>());
    EXPECT_EQ(node.Get<SelfDestroying>(), nullptr);
}

TEST_F(Objects, CreationHooksMayChangeTreeDuringSearch) {
    struct Builder : Component {
        void OnCreated() override {
            for (int i = 0; i < 10; ++i) {
                GetNode().Add<Scribe>();
                CreateNode("sibling", GetNode().Parent()).Add<Scribe>();
            }
        }
    };
    struct Searcher : Component {
        void OnCreated() override { foundCount = GetNode().GetAllInChildren<Component>().size(); }
        std::size_t foundCount = 0;
    };
    Node& parent = Service<Scenes>().Active().AddPendingNode("parent");
    parent.AddPendingComponent(TypeOf<Searcher>());
    Node& child = parent.AddPendingChild("child");
    child.AddPendingComponent(TypeOf<SelfDestroying>());
    child.AddPendingComponent(TypeOf<Builder>());
    child.AddPendingComponent(TypeOf<SelfDestroying>());

    // The lookup creates the searcher, whose search creates the other components.
    EXPECT_EQ(parent.Get<Searcher>()->foundCount, 22u)
        << "the searcher, the builder, and the 20 components that it adds";
    parent.FinishCreation();
}

/// A component that calls `last` while it is being destroyed.
struct DestructionCallback : Component {
    void OnDestroyed() override { last(GetNode()); }
    std::function<void(Node&)> last;
};

TEST_F(Objects, DestroyedObjectRejectsNewComponentsAndChildren) {
    const std::pair<const char*, std::function<void(Node&)>> additions[] = {
        {"component", [](Node& node) { node.Add<Scribe>(); }},
        {"new child", [](Node& node) { CreateNode("child", &node); }},
        {"existing child", [](Node& node) { CreateNode<Scribe>("x").SetParent(&node); }},
    };
    for (const auto& [name, add] : additions) {
        const Log::Capture log;
        Node& node = CreateNode("n");
        node.Add<DestructionCallback>().last = add;
        node.Destroy();
        app.AdvanceFrame();
        EXPECT_EQ(log.Count("Can't add anything to \"n\""), 1) << name;
    }

    // The frame hooks are compacted once most are gone. Only a crash or a sanitizer shows if this
    // reaches a rejected component.
    for (int i = 0; i < 5; ++i) CreateNode<Scribe>("y").Destroy();
    app.RunFor(0.1);
}

TEST_F(Objects, ObjectBeingDestroyedCannotBeReparented) {
    Node& parent = CreateNode("parent");
    Node& first = CreateNode("first", &parent);
    const Ref<Node> second = &CreateNode("second", &parent);
    first.Add<DestructionCallback>().last = [&](Node& node) {
        node.SetParent(nullptr);
        // The second child isn't being destroyed yet, so it can leave.
        second->SetParent(nullptr);
    };

    parent.DestroyImmediate();
    EXPECT_TRUE(second);
    EXPECT_EQ(Service<Scenes>().Active().RootCount(), 1) << "only the second child is left";
}

TEST_F(Objects, RequiredComponentsAreAddedFirst) {
    struct Dependent : Component {
        using Requires = std::tuple<Scribe>;
    };
    const Node& node = CreateNode<Dependent>("object");
    EXPECT_THAT(node.GetAll<Component>(), ElementsAre(node.Get<Scribe>(), node.Get<Dependent>()));
}

TEST_F(Objects, FailingHookDoesNotAffectOtherComponents) {
    struct Failing : Component {
        void OnFrame() override { throw std::runtime_error("broken"); }
    };
    CreateNode<Failing, Scribe>("object");
    TakeEvents();

    const Log::Capture log;
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("object started", "object updated"));
    EXPECT_EQ(log.Count("Failing failed on \"object\": broken"), 1);
}

TEST_F(Objects, CanOnlyBeCreatedOnMainThread) {
    std::thread([] { EXPECT_THROW(CreateNode("object"), std::logic_error); }).join();
}

TEST_F(Objects, DescendantsAreFoundByPath) {
    Node& root = CreateNode("root");
    CreateNode("first", &root);
    Node& grandchild = CreateNode("grandchild", &CreateNode("second", &root));
    grandchild.SetActive(false);

    EXPECT_EQ(root.Find("second/grandchild"), &grandchild) << "inactive objects are found, too";
    EXPECT_EQ(root.Find("grandchild"), nullptr) << "the path must be complete";
}

TEST_F(Objects, InactiveComponentsAreOnlyFoundOnRequest) {
    CreateNode<Scribe>("child", &CreateNode("parent")).SetActive(false);
    constexpr bool includeInactive = true;
    EXPECT_EQ(Service<Scenes>().FindComponent<Scribe>(), nullptr);
    EXPECT_NE(Service<Scenes>().FindComponent<Scribe>(includeInactive), nullptr);
}

TEST_F(Objects, SiblingIndexIsClamped) {
    Node& parent = CreateNode("parent");
    const Node& first = CreateNode("first", &parent);
    CreateNode("second", &parent).SetSiblingIndex(-5);
    EXPECT_EQ(first.SiblingIndex(), 1) << "the second object is now in front of the first";
}

TEST_F(Objects, ObjectCannotMoveIntoItsDescendant) {
    Node& root = CreateNode("root");
    Node& grandchild = CreateNode("grandchild", &CreateNode("child", &root));
    EXPECT_THROW(root.SetParent(&grandchild), std::invalid_argument);
}

TEST_F(Objects, ReparentingCanKeepWorldTransform) {
    Node& parent = CreateNode("parent");
    parent.transform.SetPosition({1, 2, 3});
    // The parent's z axis points along the world's x axis.
    parent.transform.SetEulerAngles({0, 90, 0});
    Node& child = CreateNode("child", &parent);
    child.transform.SetPosition({0, 0, 2});
    EXPECT_NEAR(child.transform.WorldPosition().x, 1 + 2, 1e-5);

    constexpr bool keepWorldTransform = true;
    child.SetParent(nullptr, keepWorldTransform);
    EXPECT_NEAR(child.transform.Position().x, 1 + 2, 1e-5);
    EXPECT_NEAR(child.transform.EulerAngles().y, 90, 1e-3);
}

TEST_F(Objects, LookAlongIgnoresZeroDirection) {
    Transform& transform = CreateNode("object").transform;
    transform.SetEulerAngles({0, 90, 0});
    transform.LookAlong({0, 0, 0});
    EXPECT_NEAR(transform.EulerAngles().y, 90, 1e-3);
}

TEST_F(Objects, EulerAnglesCanBeReadBack) {
    Transform& transform = CreateNode("object").transform;
    transform.SetEulerAngles({350, 20, 310});
    EXPECT_NEAR(transform.EulerAngles().x, 350, 1e-2);
    EXPECT_NEAR(transform.EulerAngles().y, 20, 1e-2);
    EXPECT_NEAR(transform.EulerAngles().z, 310, 1e-2);
}

/// A fixture with two objects, one of which is persistent, and a scene that can be loaded.
struct SceneLoading : Objects {
    SceneLoading() {
        scenes.Register("Shop", [](Scene&) { CreateNode<Scribe>("shop"); });
        CreateNode<Scribe>("old");
        CreateNode<Scribe>("persistent").PersistAcrossScenes();
        app.AdvanceFrame();
        TakeEvents();
    }

    Scenes& scenes = Service<Scenes>();
    /// Records each frame that is drawn. A frame in which a scene opens isn't.
    const Subscription drawing =
        app.Subscribe(FramePhase::Drawing, [] { GetEvents().push_back("frame drawn"); });
};

TEST_F(SceneLoading, NewSceneReplacesAllButPersistentObjects) {
    scenes.Load("Shop", [&](Scene& scene) {
        EXPECT_TRUE(scenes.HasPendingLoads());
        EXPECT_TRUE(scene.Find("shop"));
        GetEvents().push_back("scene opened");
    });
    app.AdvanceFrame();
    EXPECT_FALSE(scenes.HasPendingLoads());
    EXPECT_THAT(TakeEvents(),
                ElementsAre("old updated", "persistent updated", "old disabled", "old destroyed",
                            "shop created", "shop enabled", "scene opened", "shop started"));
    EXPECT_EQ(scenes.Active().Name(), "Shop");

    // The new scene is drawn after its first complete frame.
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("persistent updated", "shop updated", "frame drawn"));
}

TEST_F(SceneLoading, AdditiveSceneLeavesOthersOpen) {
    const Scene& initialScene = scenes.Active();
    scenes.LoadAdditive("Shop");
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("old updated", "persistent updated", "shop created",
                                          "shop enabled", "shop started"));
    scenes.Close(*scenes.Find("Shop"));
    EXPECT_THAT(TakeEvents(), ElementsAre("shop disabled", "shop destroyed"));
    EXPECT_EQ(&scenes.Active(), &initialScene);
}

TEST_F(SceneLoading, ClosedSceneStaysInMemoryDuringFrame) {
    const Node* oldNode = scenes.FindNode("old");
    // Only a sanitizer notices if the memory has been freed.
    scenes.Load("Shop", [&](Scene&) { oldNode->MarkChanged(); });
    app.AdvanceFrame();
}

TEST_F(Objects, UnknownSceneCannotBeLoaded) {
    EXPECT_THROW(Service<Scenes>().Load("Nowhere"), std::invalid_argument);
}

TEST_F(Objects, ObjectMayCloseItsOwnScene) {
    auto& scenes = Service<Scenes>();
    scenes.Register("Shop", [](Scene&) {
        CreateNode("shop").Add<DestructionCallback>().last = [](Node& node) {
            Service<Scenes>().Close(node.GetScene());
            // Uses the closed scene. Only a sanitizer notices if its memory has been freed.
            node.MarkChanged();
        };
    });
    scenes.LoadAdditive("Shop");
    app.AdvanceFrame();

    scenes.FindNode("shop")->Destroy();
    app.AdvanceFrame();
    EXPECT_EQ(scenes.Find("Shop"), nullptr);
}

TEST_F(Objects, ComponentListensUntilDestroyedOrUnsubscribed) {
    Event<int> event;
    int destroyedTotal = 0, unsubscribedTotal = 0;
    auto& destroyed = CreateNode("destroyed").Add<Scribe>();
    auto& unsubscribed = CreateNode("unsubscribed").Add<Scribe>();
    destroyed.Listen(event, [&](int number) { destroyedTotal += number; });
    unsubscribed.Listen(event, [&](int number) { unsubscribedTotal += number; });
    event(1);

    destroyed.DestroyImmediate();
    unsubscribed.StopListening(event);
    event(1);
    EXPECT_EQ(destroyedTotal, 1);
    EXPECT_EQ(unsubscribedTotal, 1);
    EXPECT_FALSE(event.HasListeners());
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
    const Event<>& triggered = Service<EventSource>().triggered;
    auto& listener = CreateNode("object").Add<Listener>();
    triggered();
    EXPECT_EQ(listener.callCount, 1);

    listener.GetNode().SetActive(false);
    triggered();
    EXPECT_EQ(listener.callCount, 1);
    EXPECT_FALSE(triggered.HasListeners());

    listener.GetNode().SetActive(true);
    triggered();
    EXPECT_EQ(listener.callCount, 2);

    listener.SetEnabled(false);
    EXPECT_FALSE(triggered.HasListeners());
}

TEST_F(Objects, ObjectsCreatedDuringSceneChangeAreDestroyed) {
    auto& scenes = Service<Scenes>();
    Scene& initialScene = scenes.Active();
    scenes.Register("New", [](Scene&) {});
    for (const char* name : {"First", "Second"}) {
        scenes.Register(name, [name](Scene&) {
            CreateNode(name).Add<DestructionCallback>().last = [](Node&) {
                CreateNode<Scribe>("late");
            };
        });
        scenes.LoadAdditive(name);
    }
    app.AdvanceFrame();
    // Makes the second scene the active one, to which new objects are added.
    scenes.Close(initialScene);

    scenes.Load("New");
    app.AdvanceFrame();
    EXPECT_EQ(scenes.FindNode("late"), nullptr);
    EXPECT_THAT(TakeEvents(),
                ElementsAre("late created", "late enabled", "late disabled", "late destroyed",
                            "late created", "late enabled", "late disabled", "late destroyed"));
}

/// A component that refers to other objects by their paths.
struct PartOwner : Component {
    Part<Scribe> title{this, "Bg/Title"};
    Part<Node> badge{this, "Badge", Presence::Optional};
    Part<Node> self{this, ""};

    std::string GetErrors() const {
        std::string errors;
        for (const PartBase* part : Parts()) errors += part->ValidationError();
        return errors;
    }
};

TEST_F(Objects, OnlyMissingRequiredPartsAreErrors) {
    const auto& owner = CreateNode("Shop").Add<PartOwner>();
    EXPECT_EQ(owner.GetErrors(),
              "\"Shop\" has no Scribe at \"Bg/Title\", which its PartOwner needs.");
    EXPECT_THROW(owner.title->GetNode(), std::logic_error);
    EXPECT_FALSE(owner.badge);
}

TEST_F(Objects, PartsAreResolvedLazily) {
    const auto& owner = CreateNode("Shop").Add<PartOwner>();
    EXPECT_EQ(owner.self.Get(), &owner.GetNode());
    EXPECT_FALSE(owner.title);

    const auto& title = CreateNode("Title", &CreateNode("Bg", &owner.GetNode())).Add<Scribe>();
    EXPECT_EQ(owner.title.Get(), &title);
    EXPECT_EQ(owner.GetErrors(), "");
}

TEST(Quitting, IsReportedBeforeObjectsAreDestroyed) {
    struct QuitListener : Component {
        void OnQuit() override {
            events->push_back(GetNode().Name() + " quits");
            if (victim) victim->DestroyImmediate();
        }
        void OnDestroyed() override { events->push_back(GetNode().Name() + " is destroyed"); }
        std::vector<std::string>* events = nullptr;
        Ref<Node> victim;
    };
    std::vector<std::string> events;
    auto app = std::make_unique<Application>();
    auto& first = CreateNode("first").Add<QuitListener>();
    auto& second = CreateNode("second").Add<QuitListener>();
    first.events = second.events = &events;
    first.victim = &second.GetNode();

    app.reset();
    EXPECT_THAT(events, ElementsAre("first quits", "second is destroyed", "first is destroyed"));
}

}  // namespace
}  // namespace ruvo::host
