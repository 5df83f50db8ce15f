#include <gmock/gmock.h>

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

    static constexpr const char* lobby = "GameLobbyMain";
    static constexpr const char* creatureStage = "GameCharacterInfoLayer";
};

TEST_F(Environments, BackRestoresPreviousEnvironment) {
    const Node& home = AddEnvironment("Home").GetNode();
    EXPECT_EQ(GetCurrentKey(), "Home");
    GetManager().PushEnv(creatureStage);
    EXPECT_EQ(GetCurrentKey(), creatureStage);
    EXPECT_FALSE(home.IsActive());
    const Node& stage = GetManager().GetCurrent()->GetNode();
    GetManager().PushEnv(lobby);
    EXPECT_EQ(GetCurrentKey(), lobby);
    EXPECT_FALSE(stage.IsActive());

    GetManager().Back();
    EXPECT_EQ(GetCurrentKey(), creatureStage);
    EXPECT_TRUE(stage.IsActive()) << "the environment is reused";

    // The scene's own environment always stays at the bottom of the stack.
    for (int i = 0; i < 4; ++i) {
        GetManager().Back();
        EXPECT_EQ(GetCurrentKey(), "Home");
    }
}

TEST_F(Environments, RepeatedAndUnknownOnesAreIgnored) {
    AddEnvironment("Home");
    for (const char* const key : {lobby, lobby, "Nowhere"}) GetManager().PushEnv(key);
    EXPECT_EQ(GetCurrentKey(), lobby);
    GetManager().Back();
    EXPECT_EQ(GetCurrentKey(), "Home");
}

TEST_F(Environments, BackRestoresEmptyScene) {
    GetManager().PushEnv(lobby);
    EXPECT_EQ(GetCurrentKey(), lobby);
    const Node& environment = GetManager().GetCurrent()->GetNode();

    GetManager().Back();
    EXPECT_EQ(GetCurrentKey(), "");
    EXPECT_FALSE(environment.IsActive());

    GetManager().PushEnv(lobby);
    EXPECT_EQ(GetCurrentKey(), lobby);
    EXPECT_TRUE(environment.IsActive()) << "the environment is reused";
}

TEST_F(Environments, CrossFadeCopiesLastFrameInScreenSize) {
    const host::ScreenFork& frameCopy =
        AddEnvironment("Home").GetNode().Add<ScreenCameraTransition>().ScreenFork();
    for (const int width : {700, 800}) {
        Service<host::Screen>().Resize({width, 900});
        EXPECT_EQ(GetCurrentKey(), "Home");
        EXPECT_FALSE(frameCopy.IsEnabled());

        GetManager().PushEnv(lobby);
        EXPECT_TRUE(frameCopy.IsEnabled());
        EXPECT_EQ(frameCopy.copyTo->Width(), width);

        EXPECT_EQ(GetCurrentKey(), lobby);
        EXPECT_FALSE(frameCopy.IsEnabled());
        GetManager().Back();
    }
}

/// An environment that records its notifications.
struct RecordingEnvironment final : ReplaceableEnvObject {
    void OnHide() override { Record("OnHide"); }
    void OnShow() override { Record("OnShow"); }
    void Record(const char* event) const { events.push_back(environmentKey + "." + event); }

    static inline std::vector<std::string> events;
};

TEST_F(Environments, AreNotifiedWhenShownAndHidden) {
    using testing::ElementsAre;
    Service<host::ComponentRegistry>().Register<RecordingEnvironment>();
    Write("Stage.json", R"({"RecordingEnvironment": {}})");
    Write("ReplaceEnv/EnvReplaceData.json",
          R"({"EnvReplaceData": {"Data": [{"Key": "Stage", "ObjectPath": "Stage"}]}})");
    host::CreateNode("Home").Add<RecordingEnvironment>().environmentKey = "Home";
    const auto recordEvents = [](const auto& change) {
        RecordingEnvironment::events.clear();
        change();
        return RecordingEnvironment::events;
    };
    const auto push = [] { GetManager().PushEnv("Stage"); };
    const auto back = [] { GetManager().Back(); };
    EXPECT_THAT(recordEvents(push), ElementsAre("Home.OnHide", "Stage.OnShow"));
    EXPECT_THAT(recordEvents(back), ElementsAre("Stage.OnHide", "Home.OnShow"));
    // The scene's own environment is also at the bottom of the stack.
    EXPECT_THAT(recordEvents(back), ElementsAre("Home.OnHide", "Home.OnShow"));
    EXPECT_THAT(recordEvents(back), ElementsAre());
}

struct CreatureStageTest : Environments {
    CreatureStageTest() {
        GetManager().PushEnv(creatureStage);
        stage = dynamic_cast<CharStutasReplaceEnv*>(GetManager().GetCurrent());
    }
    void Show(const Ruvo& ruvo) {
        constexpr bool showScenery = true, resetZoom = true;
        stage->SetDisplayRuvo(ruvo, showScenery, resetZoom);
    }
    static std::string GetActiveNames(const Node& locator) {
        std::string names;
        for (int i = 0; i < locator.ChildCount(); ++i) {
            if (locator.Child(i).IsActive()) names += locator.Child(i).Name();
        }
        return names.empty() ? "none" : names;
    }
    /// Returns the names of the visible creature and scenery, such as "cindle, stage-fire".
    std::string GetVisibleModels() const {
        return GetActiveNames(stage->CharLocator()) + ", " + GetActiveNames(stage->EnvLocator());
    }
    float GetYaw() const { return stage->CurrentRuvo()->GetNode().transform.EulerAngles().y; }

    CharStutasReplaceEnv* stage;
    static constexpr int32_t cindle = 1, dribblet = 10;
    const std::shared_ptr<Ruvo> fireRuvo = CreateRuvo("a", cindle);
    const std::shared_ptr<Ruvo> waterRuvo = CreateRuvo("b", dribblet);
};

TEST_F(CreatureStageTest, ShowsCreatureWithMatchingScenery) {
    stage->PreloadRuvo({fireRuvo, nullptr, waterRuvo});
    EXPECT_EQ(GetVisibleModels(), "none, none") << "preloaded models are hidden";
    Show(*fireRuvo);
    EXPECT_EQ(GetVisibleModels(), "cindle, stage-fire");
    EXPECT_TRUE(stage->ViewCamera().renderTarget);

    constexpr bool showScenery = false, resetZoom = false;
    stage->SetDisplayRuvo(*waterRuvo, showScenery, resetZoom);
    EXPECT_EQ(GetVisibleModels(), "dribblet, stage-fire") << "only the creature is replaced";
    stage->CreateRuvo("nobody");
    stage->CreateENV(Def::Nature::Total);
    EXPECT_EQ(GetVisibleModels(), "dribblet, stage-fire") << "missing models replace nothing";

    GetManager().Back();
    EXPECT_FALSE(stage->CurrentRuvo());
    EXPECT_EQ(GetVisibleModels(), "none, none");
}

TEST_F(CreatureStageTest, CreatureShownAgainFacesForward) {
    Show(*fireRuvo);
    const AnimatControl* const model = stage->CurrentRuvo();
    model->GetNode().transform.SetEulerAngles({0, 90, 0});

    Show(*fireRuvo);
    EXPECT_EQ(GetYaw(), 0);
    EXPECT_EQ(stage->CurrentRuvo(), model) << "the model is reused";
    EXPECT_EQ(GetVisibleModels(), "cindle, stage-fire");
}

TEST_F(CreatureStageTest, ZoomMovesCreatureAndScenery) {
    const Vector3 farPosition(-0.7f, 0.2f, 5.5f), closePosition(0, 0, 2.9f);
    const std::pair<float, Vector3> cases[] = {
        {-1, farPosition}, {0.5f, (farPosition + closePosition) / 2.0f}, {2, closePosition}};
    for (const auto& [level, position] : cases) {
        SCOPED_TRACE(level);
        stage->OnViewScale(level);
        for (const Node* locator : {&stage->CharLocator(), &stage->EnvLocator()}) {
            host::ExpectNear(locator->transform.Position(), position, 1e-5f);
        }
    }
}

TEST_F(CreatureStageTest, CreatureCanBeTurnedAndTapped) {
    Show(*fireRuvo);
    app.AdvanceFrame();
    const AnimatControl& creature = *stage->CurrentRuvo();
    const Node& body = *creature.GetNode().Find("LocatorBody");
    const Vector2 position(stage->ViewCamera().WorldToScreen(body.transform.WorldPosition()));
    host::Finger finger;
    const auto drag = [&](Vector2 start, Vector2 distance) {
        finger.Press(start);
        finger.MoveBy(distance, 0.4);
        finger.Release();
    };
    const Vector2 corner(20, 20);
    drag(corner, {30, 0});
    EXPECT_EQ(GetYaw(), 0) << "the drag must start on the creature";

    // The drag continues outside the creature, and turns it by one degree per pixel.
    drag(position, {150, 10});
    EXPECT_NEAR(GetYaw(), 360 - 150, 0.01f);
    EXPECT_EQ(creature.PlayingAnimation(), Def::AnimatType::Idle) << "a drag isn't a tap";

    finger.TapImmediately(position);
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(creature.PlayingAnimation(), Def::AnimatType::Ready);
}

TEST_F(Environments, TeamModelsArePlacedAndReused) {
    SignIn();
    GetManager().PushEnv("TeamEditLayer");
    auto& stage = dynamic_cast<TeamEditReplaceEnv&>(*GetManager().GetCurrent());
    const Vector3 offset(0, 0.47f, 0);
    const auto show = [&](const std::vector<std::string>& team) { stage.Init(team, offset); };
    constexpr int32_t middle = 0, left = 1, right = 2;
    show({"r1", "", "r10"});
    const TeamEditChar3D* const firstModel = stage.GetCreatureModel(middle);
    const TeamEditChar3D* const lastModel = stage.GetCreatureModel(right);
    ASSERT_TRUE(firstModel);
    ASSERT_TRUE(lastModel);
    EXPECT_FALSE(stage.GetCreatureModel(left));
    EXPECT_EQ(firstModel->GetNode().transform.Position(), offset);

    const int nodeCount = CountNodes();
    show({"r1", "", "r10"});
    EXPECT_EQ(stage.GetCreatureModel(middle), firstModel);
    show({"", "", ""});
    show({"r10", "nobody", "r1"});
    EXPECT_EQ(stage.GetCreatureModel(middle), lastModel) << "the model moves to the other slot";
    EXPECT_EQ(lastModel->GetNode().Parent()->Name(), "CharLocatorM");
    EXPECT_FALSE(stage.GetCreatureModel(left));
    EXPECT_LE(CountNodes(), nodeCount) << "no objects are created";
}

TEST_F(Environments, ObjectsMapToScreenPositions) {
    // One unit takes 100 pixels, because half of the screen's height is 627 pixels.
    Write("Home.json", R"({"HomeReplaceEnv": {"Key": "Home", "renderCam": "Eye"},
        "/Eye": {"position": [0, 0, -10], "Camera": {"orthographic": true, "size": 6.27}},
        "/Castle": {"position": [2, 3, 0]}})");
    const Node& castle = *host::CreateFromTemplate("Home").Find("Castle");
    auto& overlay =
        *MakeNode<EnvObjectUiLayer>("Screen", &canvas, {704, 1254}).Get<EnvObjectUiLayer>();
    EXPECT_EQ(overlay.ConventPos(castle), Vector2(0)) << "the overlay hasn't been shown yet";
    overlay.Show();
    host::ExpectNear(overlay.ConventPos(castle), Vector2(200, 300), 0.5f);
}

struct WorldImageTest : GameWithData {
    WorldImageTest() {
        Write("Window.json", R"({"WorldImage": {"world": "Worlds/Title"}})");
        window = &host::CreateFromTemplate("Window", &canvas);
        app.RunFor(1);
    }

    Node* window;
};

TEST_F(WorldImageTest, MatchesScreenResolution) {
    const auto& image = *window->Get<WorldImage>();
    EXPECT_EQ(image.GetTexture()->Width(), 704);
    Service<host::Screen>().Resize({352, 627});
    app.AdvanceFrame();
    EXPECT_EQ(image.GetTexture()->Width(), 352);
    EXPECT_EQ(image.GetWorldRoot()->GetInChildren<host::Camera>()->renderTarget,
              image.GetTexture());
}

TEST_F(WorldImageTest, HidesAndDestroysItsWorld) {
    const host::Ref<Node> world = window->Get<WorldImage>()->GetWorldRoot();
    window->SetActive(false);
    EXPECT_FALSE(world->IsActive());

    window->Destroy();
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
    const auto getTransform = [&](const char* name) { return scenery.Find(name)->transform; };
    const auto& color = scenery.Find("Ember")->Get<host::ModelRenderer>()->material.color;
    const auto runHalfSecond = [&] {
        for (int i = 0; i < 4; ++i) app.AdvanceFrame(0.125);
    };
    app.AdvanceFrame(0);

    // After half a second, the wheel and the boat are halfway. The ember and the ice started
    // faster: they have completed 3/4 and 7/8 of their change.
    runHalfSecond();
    EXPECT_NEAR(getTransform("Wheel").EulerAngles().z, 45, 0.1f);
    EXPECT_NEAR(getTransform("Boat").EulerAngles().z, 10, 0.1f);
    EXPECT_NEAR(getTransform("Boat").Position().y, 1, 0.01f);
    EXPECT_NEAR(getTransform("Ice").Position().y, 2 * 0.875f, 0.01f);
    EXPECT_NEAR(color.r, 0.25f, 0.01f);

    // One second later, the boat and the ice are on their way back, while the wheel keeps turning.
    runHalfSecond();
    runHalfSecond();
    EXPECT_NEAR(getTransform("Wheel").EulerAngles().z, 135, 0.1f);
    EXPECT_NEAR(getTransform("Boat").Position().y, 1, 0.01f);
    EXPECT_NEAR(getTransform("Ice").Position().y, 2 * 0.875f, 0.01f);
}

}  // namespace
}  // namespace ruvo
