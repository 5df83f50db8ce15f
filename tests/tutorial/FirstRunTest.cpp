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
    void StartGame(int32_t step = 1) {
        GameWithServer::StartGame(
            [=](practice::Account& account) { account.profile.tutorialStep = step; });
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

    /// Whether the dimming overlay, if any, covers the whole screen around the highlighted target.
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

    void CheckThatOnlyTargetIsUsable() {
        // A list that has just appeared is locked in the next frame.
        app.AdvanceFrame();
        EXPECT_EQ(GetOtherControls(), "");
        EXPECT_EQ(GetOtherBuildings(), "");
    }
    void CheckThatHandIsVisible() {
        // The target may still be moving.
        app.RunFor(0.5);
        EXPECT_TRUE(!Newcomer::GetHandPosition() || IsHandFullyVisible());
    }
    /// Checks that the dimming overlay adapts to a wide screen.
    void CheckDimmingOnWideScreen() {
        constexpr Vector2 wideScreen{1920, 800};
        Service<host::Screen>().Resize(wideScreen);
        app.RunFor(0.1);
        EXPECT_TRUE(IsScreenDimmed(wideScreen));
        Service<host::Screen>().Resize(narrowScreen);
    }
    /// Taps the pause button, and minimises the game while the popup is open.
    void CheckPause() {
        finger.Tap(*tutorialGate.GetCurrentTargetObject());
        app.RunFor(2);
        app.SetPaused(true);
        app.SetPaused(false);
        EXPECT_EQ(Service<host::Scenes>().FindComponents<BattleSettingPopup>().size(), 1u)
            << "minimising the game must not open another popup";
        EXPECT_FALSE(Newcomer::GetHandPosition()) << "the tutorial waits until the popup is closed";
    }

    /// Records the sizes of the third star in the battle result while the tutorial isn't paused.
    Subscription RecordStarSizes(std::set<float>& sizes) {
        return app.Subscribe(host::FramePhase::Drawing, [&sizes] {
            const host::Node* const star = Service<host::Scenes>().FindNodeByPath(
                "BattleResultPopup/Content/PageHandle/ItemGroup/StarGroup/2/Image");
            if (star && !Service<TutorialMgr>().IsPause()) sizes.insert(star->transform.Scale().x);
        });
    }
    /// Swipes and scrolls in several places on the screen.
    void SwipeAndScroll() {
        const Vector2 size = Service<host::Screen>().Size();
        for (const float height : {0.2f, 0.4f, 0.6f}) {
            const Vector2 start = size * Vector2(0.7f, height);
            for (const Vector2 swipe : {Vector2(0, 0.35f), Vector2(-0.45f, 0)}) {
                finger.Press(start);
                finger.MoveBy(size * swipe, 0.3);
                finger.Release();
            }
            Service<host::Input>().Move(start);
            Service<host::Input>().Scroll({0, -3});
            app.RunFor(0.3);
        }
        app.RunFor(2);
    }

    /// Returns the number of hatched creatures.
    static std::size_t CountCreatures() {
        return Me()
            .Ruvos()
            .GetAllRuvo(
                [](const Ruvo& ruvo) { return ruvo.Status() == RuvoStatus::kLocateUnknown; })
            .size();
    }

    /// Plays with a disconnect in the first battle. Adds the request that resumes the battle to
    /// `remainingTypes`.
    void PlayWithInterruptedBattle(std::set<InnerGamePacketType>& remainingTypes) {
        bool wasDisconnected = false;
        newcomer.Play([&](int32_t step) {
            if (step != TutorialMgr::BattleStartTapBall || std::exchange(wasDisconnected, true))
                return;
            remainingTypes.insert(InnerGamePacketType::kGameEnterDungeonRequest);
            game.RestartServerAndLogIn();
        });
        EXPECT_TRUE(wasDisconnected);
    }

    /// Returns the steps in the environment variable STEPS, such as "5 12", or a default selection.
    static std::set<int32_t> GetDisconnectSteps() {
        const char* const setting = std::getenv("STEPS");
        std::istringstream steps(setting ? setting : "3 7 8 14 25 26 31 33 36 37 38");
        return {std::istream_iterator<int32_t>(steps), {}};
    }

    static constexpr Vector2 narrowScreen{360, 800};
    Newcomer newcomer{app};
    const TutorialGate& tutorialGate = *Service<host::Scenes>().FindComponent<TutorialGate>();
};

TEST_F(FirstRun, LeadsFromHomeToFirstHatching) {
    constexpr int32_t lastStep = 39;
    Service<host::Screen>().Resize(narrowScreen);
    StartGame();
    const auto initialCount = CountCreatures();
    std::set<float> starSizes;
    const Subscription subscription = RecordStarSizes(starSizes);
    std::vector<int32_t> steps;
    newcomer.Play([&](int32_t step) {
        SCOPED_TRACE("at step " + std::to_string(step));
        steps.push_back(step);
        CheckThatOnlyTargetIsUsable();
        if (step == TutorialMgr::BattleSelectIntro) {
            constexpr int32_t remainingTimeHint = 16;
            EXPECT_EQ(Service<TutorialMgr>().GetCurrentTutorialData().id, remainingTimeHint)
                << "the hint about the remaining time comes first";
        }
        CheckThatHandIsVisible();
        if (!MainGameMgr::TryGetInstance()) CheckDimmingOnWideScreen();
        if (step == TutorialMgr::BattleTapPause) CheckPause();
    });

    std::vector<int32_t> allSteps(lastStep);
    std::iota(allSteps.begin(), allSteps.end(), 1);
    EXPECT_EQ(steps, allSteps);
    EXPECT_THAT(starSizes, testing::ElementsAre(1))
        << "the tutorial waits until the stars have their final size";

    // Afterwards, the player has a new creature and can tap everything.
    EXPECT_EQ(CountCreatures(), initialCount + 1);
    EXPECT_NE(GetOtherControls(), "");
    EXPECT_NE(GetOtherBuildings(), "");
    app.RunFor(2);
    EXPECT_EQ(Current(), Def::DungeonSelectLayer);
    RunUntil([&] { return game.ServerAccount().profile.tutorialStep == lastStep + 1; });
}

TEST_F(FirstRun, ReturnsToHomeFromOtherScreens) {
    StartGame(TutorialMgr::introduceHatch);
    OpenScreen(Def::DungeonSelectLayer);
    app.RunFor(1);
    ASSERT_EQ(Current(), Def::DungeonSelectLayer);

    // The next step points at a building in the town.
    Service<TutorialMgr>().NextStep();
    app.RunFor(2);
    EXPECT_EQ(Current(), Def::HomeDefaultLayer);
}

TEST_F(FirstRun, TwoFingerTapAdvancesOneStep) {
    StartGame();
    constexpr double readingSeconds = 2;
    app.RunFor(readingSeconds);
    const auto& tutorial = Service<TutorialMgr>();
    const int32_t initialStep = tutorial.GetCurrentStep();

    auto& input = Service<host::Input>();
    const Vector2 size = Service<host::Screen>().Size();
    const Vector2 left = size * Vector2(0.3f, 0.5f), right = size * Vector2(0.6f, 0.5f);
    constexpr int64_t firstFinger = 1, secondFinger = 2;
    input.Press(left, firstFinger);
    input.Press(right, secondFinger);
    app.RunFor(0.1);
    input.Release(left, firstFinger);
    input.Release(right, secondFinger);
    app.RunFor(0.1);

    EXPECT_EQ(tutorial.GetCurrentStep(), initialStep + 1);
}

TEST_F(FirstRun, SwipesDoNotMoveTheTarget) {
    StartGame();
    newcomer.Play([&](int32_t step) {
        const host::Node* const target = tutorialGate.GetCurrentTargetObject();
        // The town may move, since an arrow shows the way back to the target. Balls always move.
        const bool isInBattle = MainGameMgr::TryGetInstance();
        if (!host::RectTransform::Of(target) || isInBattle) return;
        SCOPED_TRACE("at step " + std::to_string(step));
        app.RunFor(2);
        const Vector2 targetPosition = host::Finger::GetCenter(*target);
        const int32_t team = Me().Teams().LastSelectedTeam();

        SwipeAndScroll();

        ASSERT_EQ(tutorialGate.GetCurrentTargetObject(), target);
        EXPECT_EQ(host::Finger::GetCenter(*target), targetPosition);
        EXPECT_EQ(Me().Teams().LastSelectedTeam(), team);
    });
}

TEST_F(FirstRun, RepeatsStepsRejectedByServer) {
    StartGame();
    const auto initialCount = CountCreatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> remainingTypes{kGameEnterDungeonRequest,
                                                 kGameFinishDungeonRequest, kPetHatch, kHatchBoost,
                                                 kPetStatusUpdate};
    RejectOnce(remainingTypes);
    PlayWithInterruptedBattle(remainingTypes);
    EXPECT_THAT(remainingTypes, testing::IsEmpty()) << "these requests haven't been sent";
    EXPECT_EQ(CountCreatures(), initialCount + 1);
}

TEST_F(FirstRun, ContinuesIfAnotherRequestWasRejected) {
    StartGame();
    const auto initialCount = CountCreatures();
    using enum InnerGamePacketType;
    std::set<InnerGamePacketType> remainingTypes{kGameEnterDungeonRequest, kPetHatch, kHatchBoost,
                                                 kPetStatusUpdate};
    RejectOnce(remainingTypes, RejectedRequest::Preceding);
    PlayWithInterruptedBattle(remainingTypes);
    EXPECT_THAT(remainingTypes, testing::IsEmpty()) << "these requests haven't been sent";
    EXPECT_EQ(CountCreatures(), initialCount + 1);
}

TEST_F(FirstRun, ContinuesAfterDisconnect) {
    StartGame();
    const auto initialCount = CountCreatures();
    std::set<int32_t> remainingSteps = GetDisconnectSteps();
    newcomer.Play([&](int32_t step) {
        if (remainingSteps.erase(step) > 0) game.RestartServerAndLogIn();
    });
    EXPECT_THAT(remainingSteps, testing::IsEmpty()) << "the tutorial has skipped these steps";
    EXPECT_EQ(CountCreatures(), initialCount + 1) << "the first egg must not be lost";
}

}  // namespace
}  // namespace ruvo
