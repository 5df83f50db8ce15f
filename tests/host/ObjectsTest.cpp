#include <gmock/gmock.h>

#include <optional>
#include <thread>

#include "base/Log.h"
#include "host/Application.h"
#include "host/objects/Part.h"
#include "host/objects/Scenes.h"
#include "tests/host/DestructionCallback.h"

namespace ruvo::host {
namespace {

using testing::Contains;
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

TEST_F(Objects, ComponentStartsInNextFrame) {
    CreateNode<Scribe>("object");
    EXPECT_THAT(TakeEvents(), ElementsAre("object created", "object enabled"));
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("object started", "object updated"));
}

TEST_F(Objects, AllObjectsStartBeforeUpdates) {
    CreateNode<Scribe>("first");
    CreateNode<Scribe>("second");
    TakeEvents();
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(),
                ElementsAre("first started", "second started", "first updated", "second updated"));
}

/// A fixture with a parent and a child that record their hooks. Both have already started.
struct Hooks : Objects {
    Hooks() {
        app.AdvanceFrame();
        TakeEvents();
    }

    Node& parent = CreateNode<Scribe>("parent");
    Node& child = CreateNode<Scribe>("child", &parent);
};

TEST_F(Hooks, InactiveObjectsAreNotUpdated) {
    parent.SetActive(false);
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("parent disabled", "child disabled"));
}

TEST_F(Hooks, ReactivatedObjectsAreUpdatedAgain) {
    parent.SetActive(false);
    TakeEvents();
    parent.SetActive(true);
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(),
                ElementsAre("parent enabled", "child enabled", "parent updated", "child updated"));
}

TEST_F(Hooks, RepeatedDeactivationHasNoEffect) {
    parent.SetActive(false);
    TakeEvents();
    parent.SetActive(false);
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(Hooks, DisabledComponentIsNotUpdated) {
    child.Get<Scribe>()->SetEnabled(false);
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("child disabled", "parent updated"));
}

TEST_F(Hooks, ObjectsAreDestroyedAtEndOfFrame) {
    parent.Destroy();
    EXPECT_THAT(TakeEvents(), IsEmpty());
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("parent updated", "child updated", "parent disabled",
                                          "child disabled", "child destroyed", "parent destroyed"));
}

TEST_F(Hooks, ReferenceIsValidUntilObjectIsDestroyed) {
    const Ref<Scribe> reference = child.Get<Scribe>();
    parent.Destroy();
    EXPECT_TRUE(reference) << "the object still exists until the end of the frame";
    app.AdvanceFrame();
    EXPECT_FALSE(reference);
}

TEST_F(Hooks, DisabledComponentIsDestroyedWithoutBeingDisabledAgain) {
    child.Get<Scribe>()->SetEnabled(false);
    TakeEvents();
    child.DestroyImmediate();
    EXPECT_THAT(TakeEvents(), ElementsAre("child destroyed"));
}

TEST_F(Hooks, ClonedChildrenAreCreatedFirst) {
    Clone(parent);
    EXPECT_THAT(TakeEvents(),
                ElementsAre("child created", "parent created", "child enabled", "parent enabled"));
}

TEST_F(Hooks, CloneOfInactiveObjectIsInactive) {
    parent.SetActive(false);
    TakeEvents();
    Node& clone = Clone(parent);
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
    Node& parent = CreateNode<Friend>("parent");
    auto& child = CreateNode("child", &parent).Add<Friend>();
    child.node = &parent;
    child.friends = {parent.Get<Friend>()};

    const Node& clonedParent = Clone(parent);
    const auto& clonedChild = *clonedParent.Find("child")->Get<Friend>();
    EXPECT_EQ(clonedChild.node, &clonedParent);
    EXPECT_THAT(clonedChild.friends, ElementsAre(clonedParent.Get<Friend>()));
}

TEST_F(Objects, CloneKeepsOtherValues) {
    Node& unrelated = CreateNode("unrelated");
    auto& original = CreateNode("original").Add<Friend>();
    original.number = 5;
    original.node = &unrelated;

    const auto& clone = Clone(original);
    EXPECT_EQ(clone.number, 5);
    EXPECT_EQ(clone.node, &unrelated);
}

TEST_F(Objects, PendingComponentIsCreatedOnLookup) {
    Node& node = Service<Scenes>().Active().AddPendingNode("object");
    node.AddPendingComponent(TypeOf<Scribe>());
    EXPECT_THAT(TakeEvents(), IsEmpty());
    node.Get<Scribe>();
    EXPECT_THAT(TakeEvents(), ElementsAre("object created"));
    node.FinishCreation();
    EXPECT_THAT(TakeEvents(), ElementsAre("object enabled"));
}

struct SelfDestroying : Component {
    void OnCreated() override {
        DestroyImmediate();
        // Only a sanitizer notices if the component's memory has already been freed.
        hasReturned = true;
    }
    void OnEnabled() override { ADD_FAILURE() << "a destroyed component must not be enabled"; }
    void OnFrame() override { ADD_FAILURE() << "a destroyed component must not be updated"; }
    bool hasReturned = false;
};

TEST_F(Objects, ComponentMayDestroyItselfInCreationHook) {
    const Node& node = CreateNode<SelfDestroying>("object");
    EXPECT_EQ(node.Get<SelfDestroying>(), nullptr);
    app.AdvanceFrame();
}

TEST_F(Objects, ComponentMayDestroyItselfDuringLookup) {
    Node& node = CreateNode("object");
    const Ref<Component> component = &node.AddPendingComponent(TypeOf<SelfDestroying>());
    EXPECT_TRUE(component);
    EXPECT_EQ(node.Get<SelfDestroying>(), nullptr) << "the lookup must call the creation hook";
    EXPECT_FALSE(component);
}

TEST_F(Objects, SearchSkipsComponentsThatDestroyThemselves) {
    Node& node = CreateNode("object");
    node.AddPendingComponent(TypeOf<SelfDestroying>());
    const Component& scribe = node.AddPendingComponent(TypeOf<Scribe>());
    node.AddPendingComponent(TypeOf<SelfDestroying>());
    EXPECT_THAT(node.GetAll<Component>(), ElementsAre(&scribe));
}

TEST_F(Objects, SearchFindsObjectsThatCreationHooksAdd) {
    // Adds so many that the lists of components and children are reallocated during the search.
    static constexpr std::size_t addedCount = 10;
    struct Builder : Component {
        void OnCreated() override {
            for (std::size_t i = 0; i < addedCount; ++i) {
                GetNode().Add<Scribe>();
                CreateNode<Scribe>("sibling", GetNode().Parent());
            }
        }
    };
    Node& parent = CreateNode("parent");
    parent.AddPendingChild("builder").AddPendingComponent(TypeOf<Builder>());
    EXPECT_EQ(parent.GetAllInChildren<Component>().size(), 1 + addedCount + addedCount)
        << "the builder, its other components and its siblings' components";
}

struct ObjectBeingDestroyed : Objects {
    /// Destroys the object, and runs `action` in its `OnDestroyed`.
    void RunWhileDestroying(std::function<void()> action) {
        node.Add<DestructionCallback>().onDestroyed = std::move(action);
        node.DestroyImmediate();
    }

    Node& node = CreateNode("object");
    const Log::Capture log;
    static constexpr const char* rejection = "Can't add anything to \"object\"";
};

TEST_F(ObjectBeingDestroyed, RejectsNewComponent) {
    RunWhileDestroying([this] { node.Add<Scribe>(); });
    EXPECT_EQ(log.Count(rejection), 1);
}

TEST_F(ObjectBeingDestroyed, RejectsNewChild) {
    RunWhileDestroying([this] { CreateNode("child", &node); });
    EXPECT_EQ(log.Count(rejection), 1);
}

TEST_F(ObjectBeingDestroyed, RejectsExistingObjectAsChild) {
    Node& other = CreateNode("other");
    RunWhileDestroying([&] { other.SetParent(&node); });
    EXPECT_EQ(log.Count(rejection), 1);
}

TEST_F(ObjectBeingDestroyed, CannotLeaveItsParent) {
    Node& parent = CreateNode("parent");
    node.SetParent(&parent);
    node.Add<DestructionCallback>().onDestroyed = [this] { node.SetParent(nullptr); };
    parent.DestroyImmediate();
    EXPECT_EQ(Service<Scenes>().Active().RootCount(), 0);
}

TEST_F(ObjectBeingDestroyed, LetsChildrenLeaveBeforeTheyAreDestroyed) {
    Node& firstChild = CreateNode("first child", &node);
    const Ref<Node> secondChild = &CreateNode("second child", &node);
    firstChild.Add<DestructionCallback>().onDestroyed = [&] { secondChild->SetParent(nullptr); };
    node.DestroyImmediate();
    EXPECT_TRUE(secondChild);
}

TEST_F(Objects, RejectedComponentLeavesNoFrameHook) {
    Node& node = CreateNode<Scribe, Scribe>("object");
    node.DestroyImmediate();
    EXPECT_THROW(node.Add<Scribe>(), std::logic_error);
    // Most frame hooks are gone now, so the next frame compacts their list. Only a sanitizer
    // notices if the list still contains the rejected component.
    app.AdvanceFrame();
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

TEST_F(Objects, DescendantsAreFoundByCompletePath) {
    Node& root = CreateNode("root");
    const Node& grandchild = CreateNode("grandchild", &CreateNode("child", &root));
    EXPECT_EQ(root.Find("child/grandchild"), &grandchild);
    EXPECT_EQ(root.Find("grandchild"), nullptr);
}

TEST_F(Objects, InactiveChildrenAreFoundByPath) {
    Node& root = CreateNode("root");
    Node& child = CreateNode("child", &root);
    child.SetActive(false);
    EXPECT_EQ(root.Find("child"), &child);
}

TEST_F(Objects, InactiveComponentsAreOnlyFoundOnRequest) {
    CreateNode<Scribe>("child", &CreateNode("parent")).SetActive(false);
    constexpr bool includeInactive = true;
    EXPECT_EQ(Service<Scenes>().FindComponent<Scribe>(), nullptr);
    EXPECT_NE(Service<Scenes>().FindComponent<Scribe>(includeInactive), nullptr);
}

TEST_F(Objects, SiblingIndexIsClamped) {
    Node& parent = CreateNode("parent");
    CreateNode("first", &parent);
    Node& second = CreateNode("second", &parent);
    second.SetSiblingIndex(-5);
    EXPECT_EQ(second.SiblingIndex(), 0);
    second.SetSiblingIndex(5);
    EXPECT_EQ(second.SiblingIndex(), 1);
}

TEST_F(Objects, ObjectCannotMoveIntoItsDescendant) {
    Node& root = CreateNode("root");
    Node& grandchild = CreateNode("grandchild", &CreateNode("child", &root));
    EXPECT_THROW(root.SetParent(&grandchild), std::invalid_argument);
}

/// Compares positions or Euler angles, except for rounding errors.
void ExpectNear(Vector3 value, Vector3 expected) {
    EXPECT_NEAR(value.x, expected.x, 1e-3);
    EXPECT_NEAR(value.y, expected.y, 1e-3);
    EXPECT_NEAR(value.z, expected.z, 1e-3);
}

TEST_F(Objects, ReparentingCanKeepWorldTransform) {
    Node& parent = CreateNode("parent");
    parent.transform.SetPosition({10, 20, 30});
    // The parent's z axis points along the world's x axis.
    parent.transform.SetEulerAngles({0, 90, 0});
    Node& child = CreateNode("child", &parent);
    child.transform.SetPosition({0, 0, 5});

    constexpr bool keepWorldTransform = true;
    child.SetParent(nullptr, keepWorldTransform);
    ExpectNear(child.transform.Position(), {10 + 5, 20, 30});
    ExpectNear(child.transform.EulerAngles(), {0, 90, 0});
}

TEST_F(Objects, LookAlongIgnoresZeroDirection) {
    Transform& transform = CreateNode("object").transform;
    transform.SetEulerAngles({0, 90, 0});
    transform.LookAlong({0, 0, 0});
    ExpectNear(transform.EulerAngles(), {0, 90, 0});
}

TEST_F(Objects, EulerAnglesCanBeReadBack) {
    Transform& transform = CreateNode("object").transform;
    transform.SetEulerAngles({350, 20, 310});
    ExpectNear(transform.EulerAngles(), {350, 20, 310});
}

/// A fixture with an open scene and a second one, "Shop", which contains the object "shop".
struct SceneLoading : Objects {
    SceneLoading() {
        scenes.Register("Shop", [](Scene&) { CreateNode<Scribe>("shop"); });
        CreateNode<Scribe>("old");
        app.AdvanceFrame();
        TakeEvents();
    }

    Scenes& scenes = Service<Scenes>();
    const Scene& initialScene = scenes.Active();
};

TEST_F(SceneLoading, NewSceneReplacesAllButPersistentObjects) {
    CreateNode("persistent").PersistAcrossScenes();
    scenes.Load("Shop");
    app.AdvanceFrame();
    EXPECT_EQ(scenes.Active().Name(), "Shop");
    EXPECT_NE(scenes.FindNode("shop"), nullptr);
    EXPECT_NE(scenes.FindNode("persistent"), nullptr);
    EXPECT_EQ(scenes.FindNode("old"), nullptr);
}

TEST_F(SceneLoading, OldSceneIsDestroyedBeforeNewOneIsCreated) {
    scenes.Load("Shop");
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("old updated", "old disabled", "old destroyed",
                                          "shop created", "shop enabled", "shop started"));
}

TEST_F(SceneLoading, CallbackRunsBeforeObjectsStart) {
    scenes.LoadAdditive("Shop", [](Scene& scene) {
        ASSERT_EQ(scene.RootCount(), 1);
        scene.Root(0).Get<Scribe>()->Write("passed to callback");
    });
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), ElementsAre("old updated", "shop created", "shop enabled",
                                          "shop passed to callback", "shop started"));
}

TEST_F(SceneLoading, LoadIsPendingUntilCallbackHasReturned) {
    scenes.Load("Shop", [this](Scene&) { EXPECT_TRUE(scenes.HasPendingLoads()); });
    EXPECT_TRUE(scenes.HasPendingLoads());
    app.AdvanceFrame();
    EXPECT_FALSE(scenes.HasPendingLoads());
}

TEST_F(SceneLoading, NewSceneIsNotDrawnInItsFirstFrame) {
    int drawnFrames = 0;
    const auto drawing = app.Subscribe(FramePhase::Drawing, [&] { ++drawnFrames; });
    scenes.Load("Shop");
    app.AdvanceFrame();
    EXPECT_EQ(drawnFrames, 0) << "the scene's objects haven't been updated yet";
    app.AdvanceFrame();
    EXPECT_EQ(drawnFrames, 1);
}

TEST_F(SceneLoading, AdditiveSceneLeavesOthersOpen) {
    scenes.LoadAdditive("Shop");
    app.AdvanceFrame();
    EXPECT_NE(scenes.FindNode("shop"), nullptr);
    EXPECT_NE(scenes.FindNode("old"), nullptr);
    EXPECT_EQ(&scenes.Active(), &initialScene);
}

TEST_F(SceneLoading, ClosingAdditiveSceneLeavesOthersOpen) {
    scenes.LoadAdditive("Shop");
    app.AdvanceFrame();
    TakeEvents();

    scenes.Close(scenes.FindNode("shop")->GetScene());
    EXPECT_THAT(TakeEvents(), ElementsAre("shop disabled", "shop destroyed"));
    EXPECT_EQ(&scenes.Active(), &initialScene);
}

TEST_F(SceneLoading, ClosedSceneStaysInMemoryDuringFrame) {
    const Node* const oldNode = scenes.FindNode("old");
    // Only a sanitizer notices if the object or its scene has already been freed.
    scenes.Load("Shop", [&](Scene&) { EXPECT_EQ(oldNode->GetScene().RootCount(), 0); });
    app.AdvanceFrame();
}

TEST_F(SceneLoading, ObjectMayCloseItsSceneWhileBeingDestroyed) {
    scenes.LoadAdditive("Shop");
    app.AdvanceFrame();
    Node& shop = *scenes.FindNode("shop");
    shop.Add<DestructionCallback>().onDestroyed = [&] {
        scenes.Close(shop.GetScene());
        // Only a sanitizer notices if the scene has already been freed.
        EXPECT_EQ(shop.GetScene().Name(), "Shop");
    };

    shop.Destroy();
    app.AdvanceFrame();
    EXPECT_EQ(scenes.Find("Shop"), nullptr);
}

/// A fixture with two open scenes: a nest and the shop, which is active and closes first. When the
/// egg in the nest is destroyed, it creates a chick.
struct NestBehindShop : SceneLoading {
    NestBehindShop() {
        scenes.Register("Empty", [](Scene&) {});
        scenes.Register("Nest", [](Scene&) {
            CreateNode("egg").Add<DestructionCallback>().onDestroyed = [] {
                CreateNode<Scribe>("chick");
            };
        });
        scenes.LoadAdditive("Nest");
        scenes.LoadAdditive("Shop");
        app.AdvanceFrame();
        scenes.Close(scenes.Active());
    }
};

TEST_F(NestBehindShop, ObjectCreatedAfterActiveSceneHasClosedIsDestroyed) {
    ASSERT_EQ(scenes.Active().Name(), "Shop");
    scenes.Load("Empty");
    app.AdvanceFrame();
    EXPECT_THAT(TakeEvents(), Contains("chick destroyed"));
}

TEST_F(SceneLoading, RejectsUnknownScene) {
    EXPECT_THROW(scenes.Load("Nowhere"), std::invalid_argument);
}

/// A fixture with a component that listens to an event.
struct Listening : Objects {
    Listening() {
        component.Listen(event, [this](int number) { receivedNumbers.push_back(number); });
    }

    Event<int> event;
    std::vector<int> receivedNumbers;
    Scribe& component = *CreateNode<Scribe>("object").Get<Scribe>();
};

TEST_F(Listening, EndsWhenComponentIsDestroyed) {
    event(1);
    component.DestroyImmediate();
    event(2);
    EXPECT_THAT(receivedNumbers, ElementsAre(1));
    EXPECT_FALSE(event.HasListeners());
}

TEST_F(Listening, CanBeStopped) {
    event(1);
    component.StopListening(event);
    event(2);
    EXPECT_THAT(receivedNumbers, ElementsAre(1));
    EXPECT_FALSE(event.HasListeners());
}

TEST_F(Objects, ListenWhileEnabledPausesWhileComponentIsDisabled) {
    struct Listener : Component {
        void OnEnabled() override {
            ListenWhileEnabled(raised, [this] { ++callCount; });
        }
        Event<> raised;
        int callCount = 0;
    };
    auto& listener = CreateNode("object").Add<Listener>();
    listener.raised();
    EXPECT_EQ(listener.callCount, 1);

    listener.SetEnabled(false);
    EXPECT_FALSE(listener.raised.HasListeners());

    listener.SetEnabled(true);
    listener.raised();
    EXPECT_EQ(listener.callCount, 2);
}

/// A component that refers to other objects by their paths.
struct PartOwner : Component {
    Part<Scribe> title{this, "Bg/Title"};
    Part<Node> badge{this, "Badge", Presence::Optional};
    Part<Node> self{this, ""};
};

/// A fixture with an object on which the title and the badge are missing.
struct Parts : Objects {
    /// Returns the errors of all parts that have one.
    std::vector<std::string> GetErrors() const {
        std::vector<std::string> errors;
        for (const PartBase* const part : owner.Parts()) errors.push_back(part->ValidationError());
        std::erase(errors, "");
        return errors;
    }

    Node& shop = CreateNode<PartOwner>("Shop");
    const PartOwner& owner = *shop.Get<PartOwner>();
};

TEST_F(Parts, OnlyMissingRequiredPartsAreErrors) {
    EXPECT_FALSE(owner.title);
    EXPECT_FALSE(owner.badge);
    EXPECT_THAT(GetErrors(), ElementsAre("\"Shop\" has no Scribe at \"Bg/Title\", which its "
                                         "PartOwner needs."));
}

TEST_F(Parts, UsingMissingPartThrows) {
    EXPECT_THROW(owner.title->GetNode(), std::logic_error);
}

TEST_F(Parts, MissingPartIsFoundOnceItExists) {
    EXPECT_FALSE(owner.title);
    const Node& title = CreateNode<Scribe>("Title", &CreateNode("Bg", &shop));
    EXPECT_EQ(owner.title.Get(), title.Get<Scribe>());
    EXPECT_THAT(GetErrors(), IsEmpty());
}

TEST_F(Parts, EmptyPathMeansOwnObject) {
    EXPECT_EQ(owner.self.Get(), &shop);
}

/// A fixture with two components that record when the program quits.
struct Quitting : testing::Test {
    struct Listener : Component {
        void OnQuit() override {
            events->push_back(GetNode().Name() + " quits");
            if (victim) victim->DestroyImmediate();
        }
        void OnDestroyed() override { events->push_back(GetNode().Name() + " is destroyed"); }
        std::vector<std::string>* events = nullptr;
        Ref<Node> victim;
    };

    Quitting() { first.events = second.events = &events; }

    std::vector<std::string> events;
    std::optional<Application> app{std::in_place};
    Listener& first = CreateNode("first").Add<Listener>();
    Listener& second = CreateNode("second").Add<Listener>();
};

TEST_F(Quitting, IsReportedBeforeObjectsAreDestroyed) {
    app.reset();
    EXPECT_THAT(events, ElementsAre("first quits", "second quits", "second is destroyed",
                                    "first is destroyed"));
}

TEST_F(Quitting, IsNotReportedToDestroyedObject) {
    first.victim = &second.GetNode();
    app.reset();
    EXPECT_THAT(events, ElementsAre("first quits", "second is destroyed", "first is destroyed"));
}

}  // namespace
}  // namespace ruvo::host
