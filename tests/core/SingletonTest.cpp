#include <gmock/gmock.h>

#include "core/SingletonBehaviour.h"

namespace ruvo {
namespace {

using host::CreateNode;
using host::Node;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

struct CallLog {
    std::vector<std::string> Take() { return std::exchange(calls, {}); }
    std::vector<std::string> calls;
};

struct Conductor : SingletonBehaviour<Conductor> {
    void LogCall(const char* hook) {
        Service<CallLog>().calls.push_back(GetNode().Name() + " " + hook);
    }
    void OnInstanceCreated() override { LogCall("created"); }
    void OnStarted() override { LogCall("started"); }
    void OnInstanceDestroyed() override { LogCall("destroyed"); }
};

struct SingletonTest : testing::Test {
    /// Adds a component whose `OnCreated` runs when the node's creation is finished.
    template <class T>
    static T& AddPending(Node& node) {
        return static_cast<T&>(node.AddPendingComponent(host::TypeOf<T>()));
    }

    host::Application app;
    CallLog& callLog = Service<CallLog>();
};

TEST_F(SingletonTest, IsCreatedOnDemand) {
    EXPECT_EQ(Conductor::TryGetInstance(), nullptr);
    Conductor& instance = Conductor::Instance();
    EXPECT_EQ(instance.GetNode().Name(), "[Singleton] Conductor");
    EXPECT_EQ(&Conductor::Instance(), &instance);
    EXPECT_EQ(Conductor::TryGetInstance(), &instance);
}

TEST_F(SingletonTest, IsDestroyedAtEndOfFrame) {
    Conductor::Instance();
    callLog.Take();
    Conductor::DestroyIfAny();
    EXPECT_THAT(callLog.Take(), IsEmpty());
    app.AdvanceFrame();
    EXPECT_THAT(callLog.Take(), Contains("[Singleton] Conductor destroyed"));
}

TEST_F(SingletonTest, CanBeDestroyedImmediately) {
    Conductor::Instance();
    callLog.Take();
    constexpr bool immediately = true;
    Conductor::DestroyIfAny(immediately);
    EXPECT_THAT(callLog.Take(), ElementsAre("[Singleton] Conductor destroyed"));
    EXPECT_EQ(Conductor::TryGetInstance(), nullptr);
}

TEST_F(SingletonTest, CanBeRecreatedBeforeOldInstanceIsDestroyed) {
    Conductor& oldInstance = Conductor::Instance();
    Conductor::DestroyIfAny();

    Conductor& newInstance = Conductor::Instance();

    EXPECT_NE(&newInstance, &oldInstance);
    EXPECT_EQ(&newInstance.GetNode(), &oldInstance.GetNode());
    app.AdvanceFrame();
    EXPECT_EQ(&Conductor::Instance(), &newInstance);
}

TEST_F(SingletonTest, DuplicateIsRemovedBeforeItStarts) {
    auto& first = CreateNode("first").Add<Conductor>();
    const Log::Capture expectedError;
    Node& second = CreateNode("second");
    second.Add<Conductor>();
    EXPECT_EQ(second.Get<Conductor>(), nullptr);
    EXPECT_EQ(&Conductor::Instance(), &first);
    app.AdvanceFrame();
    EXPECT_THAT(callLog.Take(), ElementsAre("first created", "first started"));
}

TEST_F(SingletonTest, DuplicateIsReported) {
    Conductor::Instance();
    const Log::Capture log;
    CreateNode("duplicate").Add<Conductor>();
    EXPECT_EQ(log.Count("Already initialized an instance of <Conductor>.\n"
                        "Removing duplicate created instance..."),
              1);
}

TEST_F(SingletonTest, EarlierComponentCanUseSceneInstance) {
    struct InstanceUser : host::Component {
        void OnCreated() override { instance = &Conductor::Instance(); }
        Conductor* instance = nullptr;
    };
    Node& node = Service<host::Scenes>().Active().AddPendingNode("stage");
    const auto& user = AddPending<InstanceUser>(node);
    const auto& sceneInstance = AddPending<Conductor>(node);

    node.FinishCreation();

    EXPECT_EQ(user.instance, &sceneInstance);
}

TEST_F(SingletonTest, ThrowsIfInstanceDestroysItself) {
    struct SelfDestroying : SingletonBehaviour<SelfDestroying> {
        void OnInstanceCreated() override { GetNode().DestroyImmediate(); }
    };
    EXPECT_THROW(SelfDestroying::Instance(), std::logic_error);
}

TEST(SingletonShutdown, DoesNotRecreateInstance) {
    struct Farewell : SingletonBehaviour<Farewell> {
        void OnInstanceDestroyed() override { onDestroyed(); }
        std::function<void()> onDestroyed;
    };
    std::optional<host::Application> app(std::in_place);
    bool wasDestroyed = false;
    CreateNode("stage").Add<Farewell>().onDestroyed = [&] {
        wasDestroyed = true;
        EXPECT_THROW(Farewell::Instance(), std::logic_error);
    };
    // Unregisters the instance. It is destroyed at the end of the frame or the application.
    Farewell::DestroyIfAny();
    app.reset();
    EXPECT_TRUE(wasDestroyed);
}

}  // namespace
}  // namespace ruvo
