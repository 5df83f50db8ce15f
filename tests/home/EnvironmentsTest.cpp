#include <gmock/gmock.h>

#include "app/waiting/Components.h"
#include "creatures/body/CreatureStage.h"
#include "creatures/teams/TeamEditReplaceEnv.h"
#include "host/device/Screen.h"
#include "host/objects/ComponentRegistry.h"
#include "tests/screens/OfflineGame.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/env/ScreenCameraTransition.h"
#include "ui/env/waiting/EnvObjectUiLayer.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {
namespace {

using host::Node;
using testing::ElementsAre;
using testing::IsEmpty;

struct Environments : GameWithData {
    /// Adds an environment that belongs to the scene.
    static ReplaceableEnvObject& AddEnvironment(const std::string& key) {
        auto& environment = host::CreateNode(key).Add<GameLobbyMainReplaceEnv>();
        environment.environmentKey = key;
        return environment;
    }
    static auto& GetManager() { return EnvReplaceMgr::Instance(); }
    void Push(std::string_view key) {
        GetManager().PushEnv(key);
        FinishTransition();
    }
    void GoBack() {
        GetManager().Back();
        FinishTransition();
    }
    /// Runs a frame, since a cross-fade replaces the environment one frame late.
    void FinishTransition() { app.AdvanceFrame(); }
    static std::vector<std::string> GetVisibleKeys() {
        std::vector<std::string> keys;
        for (const auto* const environment :
             Service<host::Scenes>().FindComponents<ReplaceableEnvObject>()) {
            keys.push_back(environment->environmentKey);
        }
        return keys;
    }

    static constexpr const char* lobby = "GameLobbyMain";
    static constexpr const char* creatureStage = "GameCharacterInfoLayer";
};

TEST_F(Environments, NewOneHidesPreviousOne) {
    AddEnvironment("Home");
    EXPECT_THAT(GetVisibleKeys(), ElementsAre("Home"));
    Push(lobby);
    EXPECT_THAT(GetVisibleKeys(), ElementsAre(lobby));
}

TEST_F(Environments, BackRestoresPreviousOne) {
    Push(creatureStage);
    const auto* const stage = GetManager().GetCurrent();
    Push(lobby);
    EXPECT_THAT(GetVisibleKeys(), ElementsAre(lobby));
    GoBack();
    EXPECT_THAT(GetVisibleKeys(), ElementsAre(creatureStage));
    EXPECT_EQ(GetManager().GetCurrent(), stage) << "the same object should be reused";
}

TEST_F(Environments, BackNeverLeavesEnvironmentOfScene) {
    AddEnvironment("Home");
    Push(lobby);
    for (int i = 0; i < 3; ++i) {
        GoBack();
        EXPECT_THAT(GetVisibleKeys(), ElementsAre("Home"));
    }
}

TEST_F(Environments, RepeatedPushIsIgnored) {
    AddEnvironment("Home");
    Push(lobby);
    Push(lobby);
    GoBack();
    EXPECT_THAT(GetVisibleKeys(), ElementsAre("Home"));
}

TEST_F(Environments, UnknownKeyIsIgnored) {
    AddEnvironment("Home");
    Push(lobby);
    Push("Nowhere");
    EXPECT_THAT(GetVisibleKeys(), ElementsAre(lobby));
    GoBack();
    EXPECT_THAT(GetVisibleKeys(), ElementsAre("Home"));
}

TEST_F(Environments, BackRestoresEmptyScene) {
    Push(lobby);
    EXPECT_THAT(GetVisibleKeys(), ElementsAre(lobby));
    GoBack();
    EXPECT_THAT(GetVisibleKeys(), IsEmpty());
    EXPECT_FALSE(GetManager().GetCurrent());
}

TEST_F(Environments, HiddenOneIsReused) {
    Push(lobby);
    const auto* const environment = GetManager().GetCurrent();
    GoBack();
    EXPECT_THAT(GetVisibleKeys(), IsEmpty());
    Push(lobby);
    EXPECT_THAT(GetVisibleKeys(), ElementsAre(lobby));
    EXPECT_EQ(GetManager().GetCurrent(), environment);
}

/// A fixture whose first environment is cross-faded to the next one.
struct CrossFade : Environments {
    const host::ScreenFork& frameCopy =
        AddEnvironment("Home").GetNode().Add<ScreenCameraTransition>().ScreenFork();
};

TEST_F(CrossFade, CopiesLastFrameOfPreviousEnvironment) {
    EXPECT_FALSE(frameCopy.IsEnabled());
    GetManager().PushEnv(lobby);
    EXPECT_TRUE(frameCopy.IsEnabled());
    EXPECT_THAT(GetVisibleKeys(), ElementsAre("Home"));

    FinishTransition();
    EXPECT_FALSE(frameCopy.IsEnabled());
    EXPECT_THAT(GetVisibleKeys(), ElementsAre(lobby));
}

TEST_F(CrossFade, CopyHasSizeOfScreen) {
    for (const int width : {700, 800}) {
        Service<host::Screen>().Resize({width, 900});
        Push(lobby);
        EXPECT_EQ(frameCopy.copyTo->Width(), width);
        GoBack();
    }
}

/// An environment that records its notifications.
struct RecordingEnvironment final : ReplaceableEnvObject {
    void OnHide() override { Record("OnHide"); }
    void OnShow() override { Record("OnShow"); }
    void Record(const char* event) const { events.push_back(environmentKey + "." + event); }

    static std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }
    static inline std::vector<std::string> events;
};

struct RecordingEnvironments : Environments {
    RecordingEnvironments() {
        Service<host::ComponentRegistry>().Register<RecordingEnvironment>();
        Write("Stage.json", R"({"RecordingEnvironment": {}})");
        Write("ReplaceEnv/EnvReplaceData.json",
              R"({"EnvReplaceData": {"Data": [{"Key": "Stage", "ObjectPath": "Stage"}]}})");
        host::CreateNode("Home").Add<RecordingEnvironment>().environmentKey = "Home";
        RecordingEnvironment::events.clear();
    }
};

TEST_F(RecordingEnvironments, AreNotifiedWhenShownAndHidden) {
    GetManager().PushEnv("Stage");
    EXPECT_THAT(RecordingEnvironment::TakeEvents(), ElementsAre("Home.OnHide", "Stage.OnShow"));
    GetManager().Back();
    EXPECT_THAT(RecordingEnvironment::TakeEvents(), ElementsAre("Stage.OnHide", "Home.OnShow"));
}

TEST_F(RecordingEnvironments, BackAtBottomOfStackNotifiesNobody) {
    GetManager().PushEnv("Stage");
    constexpr int moreThanStackDepth = 5;
    for (int i = 0; i < moreThanStackDepth; ++i) GetManager().Back();
    EXPECT_THAT(RecordingEnvironment::TakeEvents(), testing::Not(IsEmpty()));

    GetManager().Back();
    EXPECT_THAT(RecordingEnvironment::TakeEvents(), IsEmpty());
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

TEST_F(CreatureStageTest, HidesPreloadedModels) {
    stage->PreloadRuvo({fireRuvo, nullptr, waterRuvo});
    EXPECT_EQ(GetVisibleModels(), "none, none");
}

TEST_F(CreatureStageTest, ShowsCreatureWithMatchingScenery) {
    Show(*fireRuvo);
    EXPECT_EQ(GetVisibleModels(), "cindle, stage-fire");
    Show(*waterRuvo);
    EXPECT_EQ(GetVisibleModels(), "dribblet, stage-water");
}

TEST_F(CreatureStageTest, CanKeepSceneryOfPreviousCreature) {
    Show(*fireRuvo);
    constexpr bool showScenery = false, resetZoom = false;
    stage->SetDisplayRuvo(*waterRuvo, showScenery, resetZoom);
    EXPECT_EQ(GetVisibleModels(), "dribblet, stage-fire");
}

TEST_F(CreatureStageTest, MissingModelsReplaceNothing) {
    Show(*fireRuvo);
    stage->CreateRuvo("nobody");
    stage->CreateENV(Def::Nature::Total);
    EXPECT_EQ(GetVisibleModels(), "cindle, stage-fire");
}

TEST_F(CreatureStageTest, RemovesCreatureWhenHidden) {
    Show(*fireRuvo);
    EXPECT_TRUE(stage->ViewCamera().renderTarget);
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
    EXPECT_EQ(stage->CurrentRuvo(), model) << "the model should be reused";
    EXPECT_EQ(GetVisibleModels(), "cindle, stage-fire");
}

TEST_F(CreatureStageTest, ZoomMovesCreatureAndScenery) {
    const Vector3 farPosition(-0.7f, 0.2f, 5.5f), closePosition(0, 0, 2.9f);
    const struct {
        const char* name;
        float level;
        Vector3 position;
    } cases[] = {{"below minimum", -1, farPosition},
                 {"halfway", 0.5f, (farPosition + closePosition) / 2.0f},
                 {"above maximum", 2, closePosition}};
    for (const auto& [name, level, position] : cases) {
        SCOPED_TRACE(name);
        stage->OnViewScale(level);
        host::ExpectNear(stage->CharLocator().transform.Position(), position, 1e-5f);
        host::ExpectNear(stage->EnvLocator().transform.Position(), position, 1e-5f);
    }
}

/// A fixture with a creature that players can touch.
struct TouchableCreature : CreatureStageTest {
    TouchableCreature() {
        Show(*fireRuvo);
        app.AdvanceFrame();
        const Node& body = *stage->CurrentRuvo()->GetNode().Find("LocatorBody");
        position = Vector2(stage->ViewCamera().WorldToScreen(body.transform.WorldPosition()));
    }
    static void Drag(Vector2 start, Vector2 distance) {
        host::Finger finger;
        finger.Press(start);
        finger.MoveBy(distance, 0.4);
        finger.Release();
    }
    Def::AnimatType GetAnimation() const { return stage->CurrentRuvo()->PlayingAnimation(); }

    Vector2 position;
};

TEST_F(TouchableCreature, TurnsByOneDegreePerDraggedPixel) {
    // The drag continues outside the creature.
    Drag(position, {150, 10});
    EXPECT_NEAR(GetYaw(), 360 - 150, 0.01f);
}

TEST_F(TouchableCreature, DoesNotMistakeDragForTap) {
    Drag(position, {150, 10});
    EXPECT_EQ(GetAnimation(), Def::AnimatType::Idle);
}

TEST_F(TouchableCreature, IgnoresDragsThatStartElsewhere) {
    const Vector2 corner(20, 20);
    Drag(corner, {30, 0});
    EXPECT_EQ(GetYaw(), 0);
}

TEST_F(TouchableCreature, ReactsToTap) {
    EXPECT_EQ(GetAnimation(), Def::AnimatType::Idle);
    host::Finger().TapImmediately(position);
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_EQ(GetAnimation(), Def::AnimatType::Ready);
}

/// A fixture with the stage for a team of three creatures.
struct TeamStage : Environments {
    TeamStage() {
        SignIn();
        GetManager().PushEnv("TeamEditLayer");
        stage = dynamic_cast<TeamEditReplaceEnv*>(GetManager().GetCurrent());
    }
    /// The IDs of the displayed creatures.
    struct Team {
        std::string left{}, middle{}, right{};
    };
    void Show(const Team& team) const {
        stage->Init(std::vector{team.middle, team.left, team.right}, offset);
    }

    static constexpr int32_t middle = 0, left = 1, right = 2;
    const Vector3 offset{0, 0.47f, 0};
    TeamEditReplaceEnv* stage;
};

TEST_F(TeamStage, LeavesEmptySlotsFree) {
    Show({.middle = "r1", .right = "r10"});
    ASSERT_TRUE(stage->GetCreatureModel(middle));
    EXPECT_EQ(stage->GetCreatureModel(middle)->GetNode().transform.Position(), offset);
    EXPECT_FALSE(stage->GetCreatureModel(left));
    EXPECT_TRUE(stage->GetCreatureModel(right));
}

TEST_F(TeamStage, LeavesSlotOfUnknownCreatureFree) {
    Show({.left = "nobody", .middle = "r1", .right = "r10"});
    EXPECT_FALSE(stage->GetCreatureModel(left));
    EXPECT_TRUE(stage->GetCreatureModel(right));
}

TEST_F(TeamStage, ReusesModelsInOtherSlots) {
    Show({.middle = "r1", .right = "r10"});
    const TeamEditChar3D* const rightModel = stage->GetCreatureModel(right);
    ASSERT_TRUE(rightModel);
    const int nodeCount = CountNodes();

    Show({});
    Show({.middle = "r10", .right = "r1"});
    EXPECT_EQ(stage->GetCreatureModel(middle), rightModel);
    EXPECT_EQ(rightModel->GetNode().Parent()->Name(), "CharLocatorM");
    EXPECT_LE(CountNodes(), nodeCount);
}

TEST_F(TeamStage, KeepsModelsOfUnchangedTeam) {
    Show({.middle = "r1", .right = "r10"});
    const TeamEditChar3D* const model = stage->GetCreatureModel(middle);
    Show({.middle = "r1", .right = "r10"});
    EXPECT_EQ(stage->GetCreatureModel(middle), model);
}

TEST_F(Environments, ObjectsMapToScreenPositions) {
    // One unit takes 100 pixels, because half of the screen's height is 627 pixels.
    Write("Home.json", R"({"HomeReplaceEnv": {"Key": "Home", "renderCam": "Eye"},
        "/Eye": {"position": [0, 0, -10], "Camera": {"orthographic": true, "size": 6.27}},
        "/Castle": {"position": [2, 3, 0]}})");
    const Node& castle = *host::CreateFromTemplate("Home").Find("Castle");
    const Vector2 screenSize = Service<host::Screen>().Size();
    auto& overlay =
        *MakeNode<EnvObjectUiLayer>("Screen", &canvas, screenSize).Get<EnvObjectUiLayer>();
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
    const Vector2 screenSize = Service<host::Screen>().Size();
    EXPECT_EQ(image.GetTexture()->Width(), screenSize.x);
    Service<host::Screen>().Resize(screenSize / 2.0f);
    app.AdvanceFrame();
    EXPECT_EQ(image.GetTexture()->Width(), screenSize.x / 2);
    EXPECT_EQ(image.GetWorldRoot()->GetInChildren<host::Camera>()->renderTarget,
              image.GetTexture());
}

TEST_F(WorldImageTest, HidesItsWorld) {
    const Node& world = *window->Get<WorldImage>()->GetWorldRoot();
    EXPECT_TRUE(world.IsActive());
    window->SetActive(false);
    EXPECT_FALSE(world.IsActive());
}

TEST_F(WorldImageTest, DestroysItsWorld) {
    const host::Ref<Node> world = window->Get<WorldImage>()->GetWorldRoot();
    ASSERT_TRUE(world);
    window->Destroy();
    app.AdvanceFrame();
    app.AdvanceFrame();
    EXPECT_FALSE(world);
}

/// A fixture for animated scenery.
struct SceneryAnimation : GameWithData {
    SceneryAnimation() { RegisterWaitingComponents(); }
    /// Creates an object from its template, and starts its animation.
    const Node& Start(const std::string& objectTemplate) {
        Write("Scenery.json", R"({"/Object": )" + objectTemplate + "}");
        Node& scenery = host::CreateFromTemplate("Scenery");
        scenery.transform.SetPosition({0, parentHeight, 0});
        const Node& object = *scenery.Find("Object");
        app.AdvanceFrame(0);
        return object;
    }
    void RunHalfSecond() {
        for (int i = 0; i < 4; ++i) app.AdvanceFrame(0.125);
    }

    static constexpr float parentHeight = 5;
};

TEST_F(SceneryAnimation, WheelKeepsTurning) {
    const Node& wheel = Start(R"({"env11_spin": {"time": 1, "rotation": [0, 0, 90]}})");
    RunHalfSecond();
    EXPECT_NEAR(wheel.transform.EulerAngles().z, 45, 0.1f);
    RunHalfSecond();
    RunHalfSecond();
    EXPECT_NEAR(wheel.transform.EulerAngles().z, 135, 0.1f);
}

TEST_F(SceneryAnimation, BoatRocksUpAndDown) {
    const Node& boat = Start(R"({"env15_boat": {"time": 1, "rotation": [0, 0, 20], "height": 2}})");
    RunHalfSecond();
    EXPECT_NEAR(boat.transform.EulerAngles().z, 10, 0.1f);
    EXPECT_NEAR(boat.transform.Position().y, 1, 0.01f);
    RunHalfSecond();
    EXPECT_NEAR(boat.transform.Position().y, 2, 0.01f);
    RunHalfSecond();
    EXPECT_NEAR(boat.transform.Position().y, 1, 0.01f);
}

TEST_F(SceneryAnimation, EmberFadesQuicklyAtFirst) {
    const Node& ember = Start(R"({"ModelRenderer": {}, "env20_Blink": {"time": 1}})");
    const host::Color& color = ember.Get<host::ModelRenderer>()->material.color;
    EXPECT_EQ(color.r, 1);
    RunHalfSecond();
    EXPECT_NEAR(color.r, 0.25f, 0.01f);
}

TEST_F(SceneryAnimation, IceRisesQuicklyAndSinksAgain) {
    // This height is in world coordinates, whereas the ice's position is relative to its parent.
    const Node& ice = Start(R"({"env20_floatingice": {"time": 1, "height": 7}})");
    constexpr float top = 7 - parentHeight;
    // With cubic easing, 0.5³ of the way is left after half of the time.
    constexpr float halfTimeHeight = top * (1 - 0.5f * 0.5f * 0.5f);
    RunHalfSecond();
    EXPECT_NEAR(ice.transform.Position().y, halfTimeHeight, 0.01f);
    RunHalfSecond();
    EXPECT_NEAR(ice.transform.Position().y, top, 0.01f);
    RunHalfSecond();
    EXPECT_NEAR(ice.transform.Position().y, halfTimeHeight, 0.01f);
}

}  // namespace
}  // namespace ruvo
