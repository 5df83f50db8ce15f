#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "app/waiting/Components.h"
#include "creatures/body/CreatureStage.h"
#include "creatures/teams/TeamEditReplaceEnv.h"
#include "host/device/Screen.h"
#include "host/objects/ComponentRegistry.h"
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
        auto& environment = host::CreateNode(key).Add<GameLobbyMainReplaceEnv>();
        environment.environmentKey = key;
        return environment;
    }
    static auto& GetManager() { return EnvReplaceMgr::Instance(); }
    /// Returns the current environment's key. Runs a frame first, since a cross-fade changes it one
    /// frame late.
    std::string GetCurrentKey() {
        app.AdvanceFrame();
        const auto* const current = GetManager().GetCurrent();
        if (!current) return "";
        EXPECT_TRUE(current->GetNode().IsActive());
        return current->environmentKey;
    }
};

TEST_F(Environments, BackRestoresPreviousEnvironment) {
    const Node& homeNode = AddEnvironment("Home").GetNode();
    const std::string team = "GameCharacterInfoLayer", lobby = "GameLobbyMain";
    EXPECT_EQ(GetCurrentKey(), "Home");
    GetManager().PushEnv(team);
    const auto* const firstEnvironment = GetManager().GetCurrent();
    EXPECT_EQ(GetCurrentKey(), team);
    EXPECT_FALSE(homeNode.IsActive());
    GetManager().PushEnv(team);
    GetManager().PushEnv("Nowhere");
    EXPECT_EQ(GetCurrentKey(), team);
    GetManager().PushEnv(lobby);
    EXPECT_EQ(GetCurrentKey(), lobby);
    EXPECT_FALSE(firstEnvironment->GetNode().IsActive());
    GetManager().Back();
    EXPECT_EQ(GetManager().GetCurrent(), firstEnvironment);
    // The scene's own environment always stays at the bottom of the stack.
    for (int i = 0; i < 4; ++i) {
        GetManager().Back();
        EXPECT_EQ(GetCurrentKey(), "Home");
    }
}

TEST_F(Environments, BackRestoresEmptyScene) {
    GetManager().PushEnv("GameLobbyMain");
    EXPECT_EQ(GetCurrentKey(), "GameLobbyMain");
    const Node& lobby = GetManager().GetCurrent()->GetNode();
    GetManager().Back();
    EXPECT_EQ(GetCurrentKey(), "");
    EXPECT_FALSE(lobby.IsActive());
    GetManager().PushEnv("GameLobbyMain");
    EXPECT_EQ(&GetManager().GetCurrent()->GetNode(), &lobby);
}

TEST_F(Environments, CrossFadeTextureMatchesScreenSize) {
    const auto& cameraCopy =
        AddEnvironment("Home").GetNode().Add<ScreenCameraTransition>().ScreenFork();
    for (const int width : {700, 800}) {
        Service<host::Screen>().Resize({width, 900});
        EXPECT_EQ(GetCurrentKey(), "Home");
        EXPECT_FALSE(cameraCopy.IsEnabled());
        GetManager().PushEnv("GameLobbyMain");
        EXPECT_TRUE(cameraCopy.IsEnabled());
        EXPECT_EQ(cameraCopy.copyTo->Width(), width);
        EXPECT_EQ(GetCurrentKey(), "GameLobbyMain");
        EXPECT_FALSE(cameraCopy.IsEnabled());
        GetManager().Back();
    }
}

/// An environment that records its notifications.
struct NotingSet final : ReplaceableEnvObject {
    void OnHide() override { Record("OnHide"); }
    void OnShow() override { Record("OnShow"); }
    void Record(const char* event) const { events.push_back(environmentKey + "." + event); }

    static inline std::vector<std::string> events;
};

TEST_F(Environments, AreNotifiedWhenShownAndHidden) {
    using testing::ElementsAre;
    Service<host::ComponentRegistry>().Register<NotingSet>();
    Write("T.json", R"({"NotingSet": {}})");
    Write("ReplaceEnv/EnvReplaceData.json",
          R"({"EnvReplaceData": {"Data": [{"Key": "T", "ObjectPath": "T"}]}})");
    host::CreateNode("X").Add<NotingSet>().environmentKey = "X";
    const auto recordEvents = [](const auto& change) {
        NotingSet::events.clear();
        change();
        return NotingSet::events;
    };
    const auto back = [] { GetManager().Back(); };
    GetManager();
    EXPECT_THAT(recordEvents([] { GetManager().PushEnv("T"); }),
                ElementsAre("X.OnHide", "T.OnShow"));
    EXPECT_THAT(recordEvents(back), ElementsAre("T.OnHide", "X.OnShow"));
    // The scene's own environment is also at the bottom of the stack.
    EXPECT_THAT(recordEvents(back), ElementsAre("X.OnHide", "X.OnShow"));
    EXPECT_THAT(recordEvents(back), ElementsAre());
}

struct CreatureStageTest : Environments {
    static constexpr int32_t cindle = 1, dribblet = 10;

    CreatureStageTest() {
        GetManager().PushEnv("GameCharacterInfoLayer");
        stage = dynamic_cast<CharStutasReplaceEnv*>(GetManager().GetCurrent());
    }
    static std::vector<std::string> Active(const Node& locator) {
        std::vector<std::string> names;
        for (int i = 0; i < locator.ChildCount(); ++i) {
            if (locator.Child(i).IsActive()) names.push_back(locator.Child(i).Name());
        }
        return names;
    }
    float GetYaw() const { return stage->CurrentRuvo()->GetNode().transform.EulerAngles().y; }

    CharStutasReplaceEnv* stage;
};

TEST_F(CreatureStageTest, ShowsOneCreatureWithMatchingScenery) {
    using testing::ElementsAre;
    const auto fireRuvo = CreateRuvo("a", cindle), waterRuvo = CreateRuvo("b", dribblet);
    stage->PreloadRuvo({fireRuvo, nullptr, waterRuvo});
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre());
    stage->SetDisplayRuvo(*fireRuvo, true, true);
    const AnimatControl* const firstModel = stage->CurrentRuvo();
    firstModel->GetNode().transform.SetEulerAngles({0, 90, 0});
    stage->SetDisplayRuvo(*fireRuvo, true, true);
    EXPECT_EQ(stage->CurrentRuvo(), firstModel);
    EXPECT_EQ(GetYaw(), 0);
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre("cindle"));
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre("stage-fire"));
    EXPECT_TRUE(stage->ViewCamera().renderTarget);

    stage->SetDisplayRuvo(*waterRuvo, false, false);
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre("dribblet"));
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre("stage-fire"));
    stage->CreateRuvo("nobody");
    stage->CreateENV(Def::Nature::Total);
    EXPECT_THAT(Active(stage->CharLocator()), ElementsAre("dribblet"));
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre("stage-fire"));

    GetManager().Back();
    EXPECT_FALSE(stage->CurrentRuvo());
    EXPECT_THAT(Active(stage->EnvLocator()), ElementsAre());
}

TEST_F(CreatureStageTest, ZoomMovesCreatureAndScenery) {
    const std::pair<float, Vector3> cases[] = {
        {-1, {-0.7f, 0.2f, 5.5f}}, {0.5f, {-0.35f, 0.1f, 4.2f}}, {2, {0, 0, 2.9f}}};
    for (const auto& [level, position] : cases) {
        stage->OnViewScale(level);
        for (const Node* locator : {&stage->CharLocator(), &stage->EnvLocator()}) {
            EXPECT_LT(glm::distance(locator->transform.Position(), position), 1e-5f) << level;
        }
    }
}

TEST_F(CreatureStageTest, CreatureCanBeRotatedAndTapped) {
    stage->SetDisplayRuvo(*CreateRuvo("a", cindle), true, true);
    app.AdvanceFrame();
    const AnimatControl& ruvo = *stage->CurrentRuvo();
    const Vector3 bodyPosition = ruvo.GetNode().Find("LocatorBody")->transform.WorldPosition();
    const Vector2 screenPosition(stage->ViewCamera().WorldToScreen(bodyPosition));
    host::Finger finger;
    const auto drag = [&](Vector2 from, Vector2 offset) {
        finger.Press(from);
        finger.MoveBy(offset, 0.4);
        finger.Release();
    };
    drag({20, 20}, {30, 0});
    EXPECT_EQ(GetYaw(), 0);
    // A drag can continue outside the creature.
    drag(screenPosition, {150, 10});
    EXPECT_NEAR(GetYaw(), 210, 0.01f);
    EXPECT_EQ(ruvo.PlayingAnimation(), Def::AnimatType::Idle);
    finger.Press(screenPosition);
    finger.Release();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(ruvo.PlayingAnimation(), Def::AnimatType::Ready);
}

TEST_F(Environments, TeamModelsArePlacedAndReused) {
    SignIn();
    GetManager().PushEnv("TeamEditLayer");
    auto& stage = dynamic_cast<TeamEditReplaceEnv&>(*GetManager().GetCurrent());
    const auto ruvo = [&](int32_t pos) { return stage.GetCreatureModel(pos); };
    const std::vector<std::string> uids = {"r1", "", "r10"};
    stage.Init(uids, {0, 0.47f, 0});
    const TeamEditChar3D *const firstModel = ruvo(0), *const last = ruvo(2);
    ASSERT_TRUE(firstModel && last);
    EXPECT_FALSE(ruvo(1));
    EXPECT_EQ(firstModel->GetNode().transform.Position(), Vector3(0, 0.47f, 0));
    const int nodes = CountNodes();
    stage.Init(uids, Vector3(0));
    EXPECT_EQ(ruvo(0), firstModel);
    stage.Init(RuvoList(3), Vector3(0));
    stage.Init(std::vector<std::string>{"r10", "nobody", "r1"}, Vector3(0));
    EXPECT_EQ(ruvo(0), last) << "the unused model is reused";
    EXPECT_EQ(ruvo(0)->GetNode().Parent()->Name(), "CharLocatorM");
    EXPECT_FALSE(ruvo(1));
    EXPECT_LE(CountNodes(), nodes) << "no new objects are created";
}

TEST_F(Environments, ObjectsMapToScreenPositions) {
    Write("Home.json", R"({"HomeReplaceEnv": {"Key": "Home", "renderCam": "Eye"},
        "/Eye": {"position": [0, 0, -10], "Camera": {"orthographic": true, "size": 6.27}},
        "/Castle": {"position": [2, 3, 0]}})");
    const Node& home = host::CreateFromTemplate("Home");
    auto& screen =
        *MakeNode<EnvObjectUiLayer>("Screen", &canvas, {704, 1254}).Get<EnvObjectUiLayer>();
    EXPECT_EQ(screen.ConventPos(*home.Find("Castle")), Vector2(0));
    screen.Show();
    EXPECT_LT(glm::distance(screen.ConventPos(*home.Find("Castle")), Vector2(200, 300)), 0.5f);
}

TEST_F(Environments, WorldIsRenderedAtScreenResolutionWhileVisible) {
    Write("Window.json", R"({"WorldImage": {"world": "Worlds/Title"}})");
    Node& screen = host::CreateFromTemplate("Window", &canvas);
    app.RunFor(1);
    const auto& image = *screen.Get<WorldImage>();
    const host::Ref<Node> worldNode = image.GetWorldRoot();
    // The texture has the screen's resolution, and the world is inactive while its image is hidden.
    EXPECT_EQ(image.GetTexture()->Width(), 704);
    Service<host::Screen>().Resize({352, 627});
    app.AdvanceFrame();
    EXPECT_EQ(image.GetTexture()->Width(), 352);
    EXPECT_EQ(worldNode->GetInChildren<host::Camera>()->renderTarget, image.GetTexture());
    screen.SetActive(false);
    EXPECT_FALSE(worldNode->IsActive());
    screen.Destroy();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_FALSE(worldNode);
}

TEST_F(Environments, SceneryIsAnimated) {
    RegisterWaitingComponents();
    Write("Scenery.json", R"({"position": [0, 5, 0],
        "/Wheel": {"env11_spin": {"time": 1, "rotation": [0, 0, 90]}},
        "/Boat": {"env15_boat": {"time": 1, "rotation": [0, 0, 20], "height": 2}},
        "/Ember": {"ModelRenderer": {}, "env20_Blink": {"time": 1}},
        "/Ice": {"env20_floatingice": {"time": 1, "height": 7}}})");
    const Node& scenery = host::CreateFromTemplate("Scenery");
    const auto getTransform = [&](const char* name) { return scenery.Find(name)->transform; };
    const auto& color = scenery.Find("Ember")->Get<host::ModelRenderer>()->material.color;
    app.AdvanceFrame(0);
    for (int i = 0; i < 4; ++i) app.AdvanceFrame(0.125);
    EXPECT_NEAR(getTransform("Wheel").EulerAngles().z, 45, 0.1f);
    EXPECT_NEAR(getTransform("Boat").EulerAngles().z, 10, 0.1f);
    EXPECT_NEAR(getTransform("Boat").Position().y, 1, 0.01f);
    EXPECT_NEAR(getTransform("Ice").Position().y, 2 * 0.875f, 0.01f);
    EXPECT_NEAR(color.r, 0.25f, 0.01f);
    for (int i = 0; i < 8; ++i) app.AdvanceFrame(0.125);
    // The boat and the ice are on their way back, while the wheel keeps turning.
    EXPECT_NEAR(getTransform("Wheel").EulerAngles().z, 135, 0.1f);
    EXPECT_NEAR(getTransform("Boat").Position().y, 1, 0.01f);
    EXPECT_NEAR(getTransform("Ice").Position().y, 2 * 0.875f, 0.01f);
}

}  // namespace
}  // namespace ruvo
