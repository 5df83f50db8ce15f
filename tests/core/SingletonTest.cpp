#include <gtest/gtest.h>

#include "core/SingletonBehaviour.h"

namespace ruvo {
namespace {

using host::CreateNode;
using host::Node;

struct CallLog {
    std::string text;
    std::string Take() { return std::exchange(text, ""); }
};

struct Conductor : SingletonBehaviour<Conductor> {
    void LogCall(const char* hook) { Service<CallLog>().text += GetNode().Name() + hook + ' '; }
    void OnInstanceCreated() override { LogCall("+"); }
    void OnStarted() override { LogCall("!"); }
    void OnInstanceDestroyed() override {
        LogCall("-");
        if (isDestroyedAtShutdown) EXPECT_THROW(Conductor::Instance(), std::logic_error);
    }
    bool isDestroyedAtShutdown = false;
};

struct SingletonTest : testing::Test {
    host::Application app;
    CallLog& callLog = Service<CallLog>();
};

TEST_F(SingletonTest, IsCreatedOnDemandAndAfterDestruction) {
    EXPECT_EQ(Conductor::TryGetInstance(), nullptr);
    Conductor& firstInstance = Conductor::Instance();
    EXPECT_EQ(firstInstance.GetNode().Name(), "[Singleton] Conductor");
    EXPECT_EQ(&Conductor::Instance(), &firstInstance);
    EXPECT_EQ(Conductor::TryGetInstance(), &firstInstance);
    callLog.Take();

    Conductor::DestroyIfAny();
    EXPECT_EQ(callLog.Take(), "");
    Conductor& secondInstance = Conductor::Instance();
    EXPECT_NE(&secondInstance, &firstInstance);
    EXPECT_EQ(&secondInstance.GetNode(), &firstInstance.GetNode());
    app.AdvanceFrame();
    EXPECT_EQ(&Conductor::Instance(), &secondInstance);
    EXPECT_TRUE(callLog.Take().ends_with("- "));
    Conductor::DestroyIfAny(true);
    EXPECT_EQ(callLog.Take(), "[Singleton] Conductor- ");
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
    EXPECT_EQ(callLog.Take(), "first+ first! ");
}

TEST_F(SingletonTest, SceneInstanceIsFoundBeforeCreationHook) {
    struct InstanceUser : host::Component {
        void OnCreated() override { instance = &Conductor::Instance(); }
        Conductor* instance = nullptr;
    };
    Node& root = Service<host::Scenes>().Active().AddPendingNode("root");
    auto& instanceUser =
        static_cast<InstanceUser&>(root.AddPendingComponent(host::TypeOf<InstanceUser>()));
    auto& sceneInstance = root.AddPendingComponent(host::TypeOf<Conductor>());
    root.FinishCreation();
    EXPECT_EQ(instanceUser.instance, &sceneInstance);
}

TEST_F(SingletonTest, ThrowsIfInstanceDestroysItself) {
    struct SelfDestroying : SingletonBehaviour<SelfDestroying> {
        void OnInstanceCreated() override { GetNode().DestroyImmediate(); }
    };
    EXPECT_THROW(SelfDestroying::Instance(), std::logic_error);
}

TEST_F(SingletonTest, IsNotRecreatedDuringShutdown) {
    CreateNode("placed").Add<Conductor>().isDestroyedAtShutdown = true;
    Conductor::DestroyIfAny();
}

}  // namespace
}  // namespace ruvo
