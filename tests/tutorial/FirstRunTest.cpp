#include <gmock/gmock.h>

#include <set>
#include <sstream>

#include "battle/hud/BattleSettingPopup.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/def/Screens.h"
#include "home/town/MenuScene3D.h"
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/Newcomer.h"
#include "tests/screens/Seen.h"
#include "tests/tutorial/Refusals.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/model/TutorialMgr.h"

namespace ruvo {
namespace {

struct FirstRun : GameWithServer {
    void StartGame() {
        GameWithServer::StartGame(
            [](practice::Account& account) { account.profile.tutorialStep = 1; });
    }

    /// Returns the names of all enabled controls, except the current target and the guide's own
    /// controls.
    std::string GetOtherControls() const {
        std::string names;
        for (const host::Selectable* const control : host::Selectable::AllActive()) {
            const host::Node& node = control->GetNode();
            const bool isExpected = &node == tutorialGate.GetCurrentTargetObject() ||
                                    node.GetInParents<TutorialUi>() || !control->IsInteractable();
            if (!isExpected) names += node.Name() + " ";
        }
        return names;
    }
    /// Returns the names of the buildings that react to taps, except the target.
    std::string GetOtherBuildings() const {
        std::string names;
        const auto* const townScene = MenuScene3D::TryGetInstance();
        if (!townScene) return names;
        for (const SceneHitObject* const building : townScene->HitObject()) {
            const host::Node& node = building->GetNode();
            const bool isExpected = &node == tutorialGate.GetCurrentTargetObject();
            if (!isExpected && building->Hitbox().IsEnabled()) names += node.Name() + " ";
        }
        return names;
    }

    /// Whether the hand is completely on the screen, apart from its transparent margins.
    static bool IsHandFullyVisible() {
        const auto* const tutorialHand = Service<host::Scenes>().FindComponent<TutorialHand>();
        const auto& hand = *host::RectTransform::Of(tutorialHand->GetNode().Find("Hand"));
        constexpr float transparentMargin = 0.15f;
        const Rect handRect = hand.GetRect();
        const Rect visibleBounds =
            ScreenBounds(hand, {handRect.PointAt(Vector2(transparentMargin)),
                                handRect.PointAt(Vector2(1 - transparentMargin))});
        const Vector2 size = Service<host::Screen>().Size();
        return visibleBounds.min.x >= 0 && visibleBounds.min.y >= 0 &&
               visibleBounds.max.x <= size.x && visibleBounds.max.y <= size.y;
    }

    /// Whether the dimming overlay covers the whole screen around the highlighted target.
    static bool IsScreenDimmed(Vector2 screen) {
        const auto* const tutorialHand = Service<host::Scenes>().FindComponent<TutorialHand>();
        const host::Node* const highlight =
            tutorialHand ? tutorialHand->GetNode().Parent()->Find("Light") : nullptr;
        if (!highlight) return true;
        const auto edges = [&](const char* childName) {
            return ScreenBounds(*highlight->Find(childName));
        };
        return edges("Left").min.x <= 0 && edges("Right").max.x >= screen.x &&
               edges("Below").min.y <= 0 && edges("Above").max.y >= screen.y;
    }

    /// Returns the number of hatched creatures.
    static std::size_t CountCreatures() {
        return Me()
            .Ruvos()
            .GetAllRuvo(
                [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateUnknown; })
            .size();
    }

    /// Disconnects during the first battle, and rejects the first request to resume it.
    void PlayWithInterruptedBattle(std::set<InnerGamePacketType>& left) {
        bool wasDisconnected = false;
        newcomer.Play([&](int32_t step) {
            if (step != TutorialMgr::BattleStartTapBall || std::exchange(wasDisconnected, true))
                return;
            left.insert(InnerGamePacketType::kGameEnterDungeonRequest);
            game.RestartServerAndLogIn();
        });
        EXPECT_TRUE(wasDisconnected);
    }

    Newcomer newcomer{app};
    const TutorialGate& tutorialGate = *Service<host::Scenes>().FindComponent<TutorialGate>();
};

TEST_F(FirstRun, LeadsFromHomeToFirstHatching) {
    constexpr Vector2 narrowScreen{360, 800};
    Service<host::Screen>().Resize(narrowScreen);
    StartGame();
    const auto initialCount = CountCreatures();
    const auto& tutorial = Service<TutorialMgr>();
    std::set<float> starSizes;
    const auto subscription = app.Subscribe(host::FramePhase::Drawing, [&] {
        const host::Node* const star = Service<host::Scenes>().FindNodeByPath(
            "BattleResultPopup/Content/PageHandle/ItemGroup/StarGroup/2/Image");
        if (star && !tutorial.IsPause()) starSizes.insert(star->transform.Scale().x);
    });
    std::vector<int32_t> steps;
    newcomer.Play([&](int32_t step) {
        steps.push_back(step);
        // A list that has just appeared is locked in the next frame.
        app.AdvanceFrame();
        EXPECT_EQ(GetOtherControls() + GetOtherBuildings(), "") << "at " << step;
        if (step == TutorialMgr::BattleSelectIntro) {
            EXPECT_EQ(tutorial.GetCurrentTutorialData().id, 16)
                << "the hint about the remaining time comes first";
        }
        // The target may still be moving.
        app.RunFor(0.5);
        EXPECT_TRUE(!Newcomer::GetHandPosition() || IsHandFullyVisible()) << "at " << step;
        if (!MainGameMgr::TryGetInstance()) {
            constexpr Vector2 wideScreen{1920, 800};
            Service<host::Screen>().Resize(wideScreen);
            app.RunFor(0.1);
            EXPECT_TRUE(IsScreenDimmed(wideScreen)) << "at " << step;
            Service<host::Screen>().Resize(narrowScreen);
        }
        SaveScreenshot("step" + std::to_string(step));
        if (step != TutorialMgr::BattleTapPause) return;
        finger.Tap(*tutorialGate.GetCurrentTargetObject());
        app.RunFor(2);
        app.SetPaused(true);
        app.SetPaused(false);
        SaveScreenshot("paused");
        EXPECT_EQ(Service<host::Scenes>().FindComponents<BattleSettingPopup>().size(), 1u);
        EXPECT_FALSE(Newcomer::GetHandPosition()) << "the tutorial waits until the popup is closed";
    });
    std::vector<int32_t> allSteps(39);
    std::iota(allSteps.begin(), allSteps.end(), 1);
    EXPECT_EQ(steps, allSteps);
    EXPECT_THAT(starSizes, testing::ElementsAre(1))
        << "the tutorial waits until the stars have their final size";
    EXPECT_EQ(CountCreatures(), initialCount + 1);
    EXPECT_NE(GetOtherControls(), "");
    EXPECT_NE(GetOtherBuildings(), "");
    app.RunFor(2);
    SaveScreenshot("end");
    EXPECT_EQ(Current(), Def::DungeonSelectLayer);
    RunUntil([&] { return game.ServerAccount().profile.tutorialStep == 40; });
}

TEST_F(FirstRun, ReturnsToHomeFromOtherScreens) {
    GameWithServer::StartGame(
        [](practice::Account& account) { account.profile.tutorialStep = 28; });
    OpenScreen(Def::DungeonSelectLayer);
    app.RunFor(1);
    ASSERT_EQ(Current(), Def::DungeonSelectLayer);
    Service<TutorialMgr>().NextStep();
    app.RunFor(2);
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(FirstRun, TwoFingerTapAdvancesOneStep) {
    StartGame();
    app.RunFor(2);
    const auto& tutorial = Service<TutorialMgr>();
    const int32_t initialStep = tutorial.GetCurrentStep();
    const Vector2 size = Service<host::Screen>().Size();
    for (const auto touch : {&host::Input::Press, &host::Input::Release}) {
        for (const int32_t number : {1, 2}) {
            (Service<host::Input>().*touch)(size * Vector2(0.3f * number, 0.5f), number);
        }
        app.RunFor(0.1);
    }
    EXPECT_EQ(tutorial.GetCurrentStep(), initialStep + 1);
}

TEST_F(FirstRun, SwipesDoNotMoveTheTarget) {
    StartGame();
    const Vector2 size = Service<host::Screen>().Size();
    newcomer.Play([&](int32_t step) {
        const host::Node* const target = tutorialGate.GetCurrentTargetObject();
        // The town may move, since an arrow shows the way back to the target. Balls always move.
        const bool isInBattle = MainGameMgr::TryGetInstance();
        if (!host::RectTransform::Of(target) || isInBattle) return;
        app.RunFor(2);
        const Vector2 targetPosition = host::Finger::GetCenter(*target);
        const int32_t team = Me().Teams().LastSelectedTeam();
        for (const float height : {0.2f, 0.4f, 0.6f}) {
            for (const Vector2 swipe : {Vector2(0, 0.35f), Vector2(-0.45f, 0)}) {
                finger.Press(size * Vector2(0.7f, height));
                finger.MoveBy(size * swipe, 0.3);
                finger.Release();
            }
            Service<host::Input>().Move(size * Vector2(0.7f, height));
            Service<host::Input>().Scroll({0, -3});
            app.RunFor(0.3);
        }
        app.RunFor(2);
        ASSERT_EQ(tutorialGate.GetCurrentTargetObject(), target) << "at " << step;
        EXPECT_EQ(host::Finger::GetCenter(*target), targetPosition) << "at " << step;
        EXPECT_EQ(Me().Teams().LastSelectedTeam(), team) << "at " << step;
    });
}

TEST_F(FirstRun, RepeatsStepsRejectedByServer) {
    StartGame();
    const auto initialCount = CountCreatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> left{kGameEnterDungeonRequest, kGameFinishDungeonRequest,
                                       kPetHatch, kHatchBoost, kPetStatusUpdate};
    RejectOnce(left);
    PlayWithInterruptedBattle(left);
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(CountCreatures(), initialCount + 1);
}

TEST_F(FirstRun, ContinuesIfAnotherRequestWasRejected) {
    StartGame();
    const auto initialCount = CountCreatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> left{kGameEnterDungeonRequest, kPetHatch, kHatchBoost,
                                       kPetStatusUpdate};
    RejectOnce(left, RejectedRequest::Preceding);
    PlayWithInterruptedBattle(left);
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(CountCreatures(), initialCount + 1);
}

/// The environment variable STEPS, such as "5 12", sets the steps at which to disconnect.
TEST_F(FirstRun, ContinuesAfterDisconnect) {
    StartGame();
    const auto initialCount = CountCreatures();
    const char* const stepSetting = std::getenv("STEPS");
    std::istringstream steps(stepSetting ? stepSetting : "3 7 8 14 25 26 31 33 36 37 38");
    std::set<int32_t> left{std::istream_iterator<int32_t>(steps), {}};
    newcomer.Play([&](int32_t step) {
        if (left.erase(step) > 0) game.RestartServerAndLogIn();
    });
    EXPECT_THAT(left, testing::IsEmpty());
    EXPECT_EQ(CountCreatures(), initialCount + 1) << "the first egg must not be lost";
}

}  // namespace
}  // namespace ruvo
