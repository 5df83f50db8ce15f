#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "app/waiting/Components.h"
#include "creatures/body/CreatureStage.h"
#include "creatures/teams/TeamEditReplaceEnv.h"
#include "host/device/Screen.h"
#include "host/objects/ComponentTypes.h"
#include "tests/ui/Game.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/env/ScreenCameraTransition.h"
#include "ui/env/waiting/EnvObjectUiLayer.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {
namespace {

using host::Node;

struct Environments : GameWithData {
    /// Adds an environment that belongs to the scene.
    static ReplaceableEnvObject& AddEnvironment(const std::string& key) {
        auto& set = host::CreateNode(key).Add<GameLobbyMainReplaceEnv>();
        set.Key = key;
        return set;
    }
    static auto& Mgr() { return EnvReplaceMgr::Instance(); }
    /// Returns the current environment's key. Runs a frame first, since a cross-fade changes it one
    /// frame late.
    std::string Shown() {
        app.AdvanceFrame();
        const auto* const current = Mgr().GetCurrent();
        if (!current) return "";
        EXPECT_TRUE(current->GetNode().IsActive());
        return current->Key;
    }
};

TEST_F(Environments, OneIsShownAndBackRestoresPrevious) {
    const Node& home = AddEnvironment("Home").GetNode();
    const std::string team = "GameCharacterInfoLayer", lobby = "GameLobbyMain";
    EXPECT_EQ(Shown(), "Home");
    Mgr().PushEnv(team);
    const auto* const first = Mgr().GetCurrent();
    EXPECT_EQ(Shown(), team);
    EXPECT_FALSE(home.IsActive());
    Mgr().PushEnv(team);
    Mgr().PushEnv("Nowhere");
    EXPECT_EQ(Shown(), team);
    Mgr().PushEnv(lobby);
    EXPECT_EQ(Shown(), lobby);
    EXPECT_FALSE(first->GetNode().IsActive());
    Mgr().Back();
    EXPECT_EQ(Mgr().GetCurrent(), first);
    // The scene's own environment always stays at the bottom of the stack.
    for (int i = 0; i < 4; ++i) {
        Mgr().Back();
        EXPECT_EQ(Shown(), "Home");
    }
}

TEST_F(Environments, BackRestoresEmptyScene) {
    Mgr().PushEnv("GameLobbyMain");
    EXPECT_EQ(Shown(), "GameLobbyMain");
    const Node& lobby = Mgr().GetCurrent()->GetNode();
    Mgr().Back();
    EXPECT_EQ(Shown(), "");
    EXPECT_FALSE(lobby.IsActive());
    Mgr().PushEnv("GameLobbyMain");
    EXPECT_EQ(&Mgr().GetCurrent()->GetNode(), &lobby);
}

TEST_F(Environments, CrossFadeCopyMatchesScreenSize) {
    const auto& copy = AddEnvironment("Home").GetNode().Add<ScreenCameraTransition>().ScreenFork();
    for (const int width : {700, 800}) {
        Service<host::Screen>().Resize({width, 900});
        EXPECT_EQ(Shown(), "Home");
        EXPECT_FALSE(copy.IsEnabled());
        Mgr().PushEnv("GameLobbyMain");
        EXPECT_TRUE(copy.IsEnabled());
        EXPECT_EQ(copy.copyTo->Width(), width);
        EXPECT_EQ(Shown(), "GameLobbyMain");
        EXPECT_FALSE(copy.IsEnabled());
        Mgr().Back();
    }
}

/// An environment that records its notifications.
struct NotingSet final : ReplaceableEnvObject {
    void OnHide() override { Note("OnHide"); }
    void OnShow() override { Note("OnShow"); }
    void Note(const char* what) const { told.push_back(Key + "." + what); }

    static inline std::vector<std::string> told;
};

TEST_F(Environments, AreNotifiedWhenShownAndHidden) {
    using testing::ElementsAre;
    Service<host::ComponentTypes>().Register<NotingSet>();
    Write("T.json", R"({"NotingSet": {}})");
    Write("ReplaceEnv/EnvReplaceData.json",
          R"({"EnvReplaceData": {"Data": [{"Key": "T", "ObjectPath": "T"}]}})");
    host::CreateNode("X").Add<NotingSet>().Key = "X";
    const auto told = [](const auto& change) {
        NotingSet::told.clear();
        change();
        return NotingSet::told;
    };
    const auto back = [] { Mgr().Back(); };
    Mgr();
    EXPECT_THAT(told([] { Mgr().PushEnv("T"); }), ElementsAre("X.OnHide", "T.OnShow"));
    EXPECT_THAT(told(back), ElementsAre("T.OnHide", "X.OnShow"));
    // The scene's own environment is also at the bottom of the stack.
    EXPECT_THAT(told(back), ElementsAre("X.OnHide", "X.OnShow"));
    EXPECT_THAT(told(back), ElementsAre());
}

struct Stage : Environments {
    static constexpr int32_t cindle = 1, dribblet = 10;

    Stage() {
        Mgr().PushEnv("GameCharacterInfoLayer");
        stage = dynamic_cast<CharStutasReplaceEnv*>(Mgr().GetCurrent());
    }
    static std::vector<std::string> Active(const Node& locator) {
        std::vector<std::string> names;
        for (int i = 0; i < locator.ChildCount(); ++i) {
            if (locator.Child(i).IsActive()) names.push_back(locator.Child(i).Name());
        }
        return names;
    }
    float Yaw() const { return stage->CurrentRuvo()->GetNode().transform.EulerAngles().y; }

    CharStutasReplaceEnv* stage;
};

TEST_F(Stage, ShowsOneCreatureWithMatchingScenery) {
    using testing::ElementsAre;
    const auto fire = NewRuvo("a", cindle), water = NewRuvo("b", dribblet);
    stage->PreloadRuvo({fire, nullptr, water});
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre());
    stage->SetDisplayRuvo(*fire, true, true);
    const AnimatControl* const first = stage->CurrentRuvo();
    first->GetNode().transform.SetEulerAngles({0, 90, 0});
    stage->SetDisplayRuvo(*fire, true, true);
    EXPECT_EQ(stage->CurrentRuvo(), first);
    EXPECT_EQ(Yaw(), 0);
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre("cindle"));
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre("stage-fire"));
    EXPECT_TRUE(stage->ViewCamera().renderTarget);

    stage->SetDisplayRuvo(*water, false, false);
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre("dribblet"));
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre("stage-fire"));
    stage->CreateRuvo("nobody");
    stage->CreateENV(Def::Nature::Total);
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre("dribblet"));
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre("stage-fire"));

    Mgr().Back();
    EXPECT_FALSE(stage->CurrentRuvo());
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre());
}

TEST_F(Stage, ZoomMovesCreatureAndScenery) {
    const std::pair<float, Vector3> cases[] = {
        {-1, {-0.7f, 0.2f, 5.5f}}, {0.5f, {-0.35f, 0.1f, 4.2f}}, {2, {0, 0, 2.9f}}};
    for (const auto& [level, place] : cases) {
        stage->OnViewScale(level);
        for (const Node* locator : {&stage->CharLocator(), &stage->EnvLocator()}) {
            EXPECT_LT(glm::distance(locator->transform.Position(), place), 1e-5f) << level;
        }
    }
}

TEST_F(Stage, CreatureCanBeRotatedAndTapped) {
    stage->SetDisplayRuvo(*NewRuvo("a", cindle), true, true);
    app.AdvanceFrame();
    const AnimatControl& ruvo = *stage->CurrentRuvo();
    const Vector3 body = ruvo.GetNode().Find("LocatorBody")->transform.WorldPosition();
    const Vector2 onIt(stage->ViewCamera().ToScreen(body));
    host::Finger finger;
    const auto drag = [&](Vector2 from, Vector2 way) {
        finger.Press(from);
        finger.MoveBy(way, 0.4);
        finger.Release();
    };
    drag({20, 20}, {30, 0});
    EXPECT_EQ(Yaw(), 0);
    // A drag can continue outside the creature.
    drag(onIt, {150, 10});
    EXPECT_NEAR(Yaw(), 210, 0.01f);
    EXPECT_EQ(ruvo.PlayingAnimation(), Def::AnimatType::Idle);
    finger.Press(onIt);
    finger.Release();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(ruvo.PlayingAnimation(), Def::AnimatType::Ready);
}

TEST_F(Environments, TeamModelsArePlacedAndReused) {
    SignIn();
    Mgr().PushEnv("TeamEditLayer");
    auto& stage = dynamic_cast<TeamEditReplaceEnv&>(*Mgr().GetCurrent());
    const auto ruvo = [&](int32_t pos) { return stage.CurrentChar(pos); };
    const std::vector<std::string> uids = {"r1", "", "r10"};
    stage.Init(uids, {0, 0.47f, 0});
    const TeamEditChar3D *const first = ruvo(0), *const last = ruvo(2);
    ASSERT_TRUE(first && last);
    EXPECT_FALSE(ruvo(1));
    EXPECT_EQ(first->GetNode().transform.Position(), Vector3(0, 0.47f, 0));
    const int nodes = LiveNodes();
    stage.Init(uids, Vector3(0));
    EXPECT_EQ(ruvo(0), first);
    stage.Init(RuvoList(3), Vector3(0));
    stage.Init(std::vector<std::string>{"r10", "nobody", "r1"}, Vector3(0));
    EXPECT_EQ(ruvo(0), last) << "the unused model is reused";
    EXPECT_EQ(ruvo(0)->GetNode().Parent()->Name(), "CharLocatorM");
    EXPECT_FALSE(ruvo(1));
    EXPECT_LE(LiveNodes(), nodes) << "no new objects are created";
}

TEST_F(Environments, ObjectsMapToScreenPositions) {
    Write("Home.json", R"({"HomeReplaceEnv": {"Key": "Home", "renderCam": "Eye"},
        "/Eye": {"position": [0, 0, -10], "Camera": {"orthographic": true, "size": 6.27}},
        "/Castle": {"position": [2, 3, 0]}})");
    const Node& home = host::CreateFromTemplate("Home");
    auto& screen = *Make<EnvObjectUiLayer>("Screen", &canvas, {704, 1254}).Get<EnvObjectUiLayer>();
    EXPECT_EQ(screen.ConventPos(*home.Find("Castle")), Vector2(0));
    screen.Show();
    EXPECT_LT(glm::distance(screen.ConventPos(*home.Find("Castle")), Vector2(200, 300)), 0.5f);
}

TEST_F(Environments, WorldImageFollowsScreenSizeAndVisibility) {
    Write("Window.json", R"({"WorldImage": {"world": "Worlds/Title"}})");
    Node& screen = host::CreateFromTemplate("Window", &canvas);
    app.RunFor(1);
    const auto& image = *screen.Get<WorldImage>();
    const host::Ref<Node> world = image.World();
    // The texture has the screen's resolution, and the world is inactive while its image is hidden.
    EXPECT_EQ(image.GetTexture()->Width(), 704);
    Service<host::Screen>().Resize({352, 627});
    app.AdvanceFrame();
    EXPECT_EQ(image.GetTexture()->Width(), 352);
    EXPECT_EQ(world->GetInChildren<host::Camera>()->renderTarget, image.GetTexture());
    screen.SetActive(false);
    EXPECT_FALSE(world->IsActive());
    screen.Destroy();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_FALSE(world);
}

TEST_F(Environments, SceneryIsAnimated) {
    RegisterWaitingComponents();
    Write("Scenery.json", R"({"position": [0, 5, 0],
        "/Wheel": {"env11_spin": {"time": 1, "rotation": [0, 0, 90]}},
        "/Boat": {"env15_boat": {"time": 1, "rotation": [0, 0, 20], "height": 2}},
        "/Ember": {"ModelRenderer": {}, "env20_Blink": {"time": 1}},
        "/Ice": {"env20_floatingice": {"time": 1, "height": 7}}})");
    const Node& scenery = host::CreateFromTemplate("Scenery");
    const auto place = [&](const char* name) { return scenery.Find(name)->transform; };
    const auto& color = scenery.Find("Ember")->Get<host::ModelRenderer>()->material.color;
    app.AdvanceFrame(0);
    for (int i = 0; i < 4; ++i) app.AdvanceFrame(0.125);
    EXPECT_NEAR(place("Wheel").EulerAngles().z, 45, 0.1f);
    EXPECT_NEAR(place("Boat").EulerAngles().z, 10, 0.1f);
    EXPECT_NEAR(place("Boat").Position().y, 1, 0.01f);
    EXPECT_NEAR(place("Ice").Position().y, 2 * 0.875f, 0.01f);
    EXPECT_NEAR(color.r, 0.25f, 0.01f);
    for (int i = 0; i < 8; ++i) app.AdvanceFrame(0.125);
    // The boat and the ice are on their way back, while the wheel keeps turning.
    EXPECT_NEAR(place("Wheel").EulerAngles().z, 135, 0.1f);
    EXPECT_NEAR(place("Boat").Position().y, 1, 0.01f);
    EXPECT_NEAR(place("Ice").Position().y, 2 * 0.875f, 0.01f);
}

}  // namespace
}  // namespace ruvo
