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

TEST_F(SingletonTest, CanBeRecreatedBeforeOldInstanceIsDestroyed) {
    Conductor& oldInstance = Conductor::Instance();
    callLog.Take();

    Conductor::DestroyIfAny();
    EXPECT_THAT(callLog.Take(), IsEmpty()) << "it is destroyed at the end of the frame";
    Conductor& newInstance = Conductor::Instance();
    EXPECT_THAT(callLog.Take(), ElementsAre("[Singleton] Conductor created"));
    EXPECT_NE(&newInstance, &oldInstance);
    EXPECT_EQ(&newInstance.GetNode(), &oldInstance.GetNode());

    app.AdvanceFrame();
    EXPECT_THAT(callLog.Take(), Contains("[Singleton] Conductor destroyed"));
    EXPECT_EQ(&Conductor::Instance(), &newInstance);
}

TEST_F(SingletonTest, CanBeDestroyedImmediately) {
    Conductor::Instance();
    callLog.Take();
    constexpr bool immediately = true;
    Conductor::DestroyIfAny(immediately);
    EXPECT_THAT(callLog.Take(), ElementsAre("[Singleton] Conductor destroyed"));
    EXPECT_EQ(Conductor::TryGetInstance(), nullptr);
}

TEST_F(SingletonTest, DuplicateIsRemovedBeforeItStarts) {
    auto& first = CreateNode("first").Add<Conductor>();
    Log::Capture log;
    Node& other = CreateNode("second");
    other.Add<Conductor>();
    EXPECT_EQ(log.Count("Already initialized an instance of <Conductor>.\n"
                        "Removing duplicate created instance..."),
              1);
    EXPECT_EQ(other.Get<Conductor>(), nullptr);
    EXPECT_EQ(&Conductor::Instance(), &first);
    app.AdvanceFrame();
    EXPECT_THAT(callLog.Take(), ElementsAre("first created", "first started"));
}

TEST_F(SingletonTest, EarlierComponentCanUseSceneInstance) {
    struct InstanceUser : host::Component {
        void OnCreated() override { instance = &Conductor::Instance(); }
        Conductor* instance = nullptr;
    };
    // The components' `OnCreated` runs in the order in which they are added.
    Node& node = Service<host::Scenes>().Active().AddPendingNode("stage");
    auto& user = static_cast<InstanceUser&>(node.AddPendingComponent(host::TypeOf<InstanceUser>()));
    const auto& sceneInstance = node.AddPendingComponent(host::TypeOf<Conductor>());

    node.FinishCreation();

    EXPECT_EQ(user.instance, &sceneInstance);
}

TEST_F(SingletonTest, ThrowsIfInstanceDestroysItself) {
    struct SelfDestroying : SingletonBehaviour<SelfDestroying> {
        void OnInstanceCreated() override { GetNode().DestroyImmediate(); }
    };
    EXPECT_THROW(SelfDestroying::Instance(), std::logic_error);
}

TEST_F(SingletonTest, IsNotRecreatedDuringShutdown) {
    struct Farewell : SingletonBehaviour<Farewell> {
        void OnInstanceDestroyed() override { EXPECT_THROW(Instance(), std::logic_error); }
    };
    CreateNode("stage").Add<Farewell>();
    // The object is no longer the instance, but it isn't destroyed before the application ends.
    Farewell::DestroyIfAny();
}

}  // namespace
}  // namespace ruvo
