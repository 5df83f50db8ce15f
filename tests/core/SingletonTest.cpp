#include <gtest/gtest.h>

#include "core/SingletonBehaviour.h"

namespace ruvo {
namespace {

using host::CreateNode;
using host::Node;

struct Diary {
    std::string text;
    std::string Take() { return std::exchange(text, ""); }
};

struct Conductor : SingletonBehaviour<Conductor> {
    void Write(const char* hook) { Service<Diary>().text += GetNode().Name() + hook + ' '; }
    void OnInstanceCreated() override { Write("+"); }
    void OnStarted() override { Write("!"); }
    void OnInstanceDestroyed() override {
        Write("-");
        if (leavesLate) EXPECT_THROW(Conductor::Instance(), std::logic_error);
    }
    bool leavesLate = false;
};

struct Singleton : testing::Test {
    host::Application app;
    Diary& diary = Service<Diary>();
};

TEST_F(Singleton, IsCreatedOnDemandAndAfterDestruction) {
    EXPECT_EQ(Conductor::TryGetInstance(), nullptr);
    Conductor& made = Conductor::Instance();
    EXPECT_EQ(made.GetNode().Name(), "[Singleton] Conductor");
    EXPECT_EQ(&Conductor::Instance(), &made);
    EXPECT_EQ(Conductor::TryGetInstance(), &made);
    diary.Take();

    Conductor::DestroyIfAny();
    EXPECT_EQ(diary.Take(), "");
    Conductor& second = Conductor::Instance();
    EXPECT_NE(&second, &made);
    EXPECT_EQ(&second.GetNode(), &made.GetNode());
    app.AdvanceFrame();
    EXPECT_EQ(&Conductor::Instance(), &second);
    EXPECT_TRUE(diary.Take().ends_with("- "));
    Conductor::DestroyIfAny(true);
    EXPECT_EQ(diary.Take(), "[Singleton] Conductor- ");
    EXPECT_EQ(Conductor::TryGetInstance(), nullptr);
}

TEST_F(Singleton, DuplicateIsRemovedBeforeItStarts) {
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
    EXPECT_EQ(diary.Take(), "first+ first! ");
}

TEST_F(Singleton, SceneInstanceIsFoundBeforeCreationHook) {
    struct Asking : host::Component {
        void OnCreated() override { found = &Conductor::Instance(); }
        Conductor* found = nullptr;
    };
    Node& root = Service<host::Scenes>().Active().AddPending("root");
    auto& asking = static_cast<Asking&>(root.AddPending(host::TypeOf<Asking>()));
    auto& placed = root.AddPending(host::TypeOf<Conductor>());
    root.FinishCreation();
    EXPECT_EQ(asking.found, &placed);
}

TEST_F(Singleton, ThrowsIfInstanceDestroysItself) {
    struct Shy : SingletonBehaviour<Shy> {
        void OnInstanceCreated() override { GetNode().DestroyImmediate(); }
    };
    EXPECT_THROW(Shy::Instance(), std::logic_error);
}

TEST_F(Singleton, IsNotRecreatedDuringShutdown) {
    CreateNode("placed").Add<Conductor>().leavesLate = true;
    Conductor::DestroyIfAny();
}

}  // namespace
}  // namespace ruvo
