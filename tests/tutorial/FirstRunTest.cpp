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

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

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

    void TapWithTwoFingers() {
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

    /// Whether the target should stay where it is when the player swipes. The town may move, since
    /// an arrow shows the way back to its target, and the balls of a battle always move.
    static bool IsFixedOnScreen(const host::Node* target) {
        return host::RectTransform::Of(target) && !MainGameMgr::TryGetInstance();
    }

    /// Plays while the server rejects one request of each type. Disconnects in the first battle, so
    /// that the request that resumes it is rejected, too.
    void ExpectCompletionDespiteRejecting(std::set<InnerGamePacketType> types,
                                          RejectedRequest rejected) {
        StartGame();
        const auto initialCount = CountCreatures();
        const auto unsentTypes = RejectOnce(std::move(types), rejected);
        bool wasDisconnected = false;
        newcomer.Play([&](int32_t step) {
            if (step != TutorialMgr::BattleStartTapBall || std::exchange(wasDisconnected, true))
                return;
            unsentTypes->insert(InnerGamePacketType::kGameEnterDungeonRequest);
            game.RestartServerAndLogIn();
        });
        EXPECT_TRUE(wasDisconnected);
        EXPECT_THAT(*unsentTypes, IsEmpty()) << "the game should have sent these requests";
        EXPECT_EQ(CountCreatures(), initialCount + 1);
    }

    /// Returns the steps in the environment variable STEPS, such as "5 12", or a default selection.
    static std::set<int32_t> GetDisconnectSteps() {
        const char* const setting = std::getenv("STEPS");
        std::istringstream steps(setting ? setting : "3 7 8 14 25 26 31 33 36 37 38");
        return {std::istream_iterator<int32_t>(steps), {}};
    }

    Newcomer newcomer{app};
    const TutorialGate& tutorialGate = *Service<host::Scenes>().FindComponent<TutorialGate>();
};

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
    TapWithTwoFingers();
    EXPECT_EQ(tutorial.GetCurrentStep(), initialStep + 1);
}

TEST_F(FirstRun, SwipesChangeNeitherTargetNorTeam) {
    StartGame();
    int checkedSteps = 0;
    newcomer.Play([&](int32_t step) {
        const host::Node* const target = tutorialGate.GetCurrentTargetObject();
        if (!IsFixedOnScreen(target)) return;
        ++checkedSteps;
        SCOPED_TRACE("at step " + std::to_string(step));
        app.RunFor(2);
        const Vector2 targetPosition = host::Finger::GetCenter(*target);
        const int32_t team = Me().Teams().LastSelectedTeam();

        SwipeAndScroll();

        ASSERT_EQ(tutorialGate.GetCurrentTargetObject(), target);
        EXPECT_EQ(host::Finger::GetCenter(*target), targetPosition);
        EXPECT_EQ(Me().Teams().LastSelectedTeam(), team);
    });
    EXPECT_GT(checkedSteps, 0);
}

TEST_F(FirstRun, RepeatsStepsRejectedByServer) {
    using enum InnerGamePacketType;
    ExpectCompletionDespiteRejecting({kGameEnterDungeonRequest, kGameFinishDungeonRequest,
                                      kPetHatch, kHatchBoost, kPetStatusUpdate},
                                     RejectedRequest::Given);
}

TEST_F(FirstRun, ContinuesIfUnrelatedRequestsAreRejected) {
    using enum InnerGamePacketType;
    ExpectCompletionDespiteRejecting({kGameEnterDungeonRequest, kGameFinishDungeonRequest,
                                      kPetHatch, kHatchBoost, kPetStatusUpdate},
                                     RejectedRequest::Unrelated);
}

TEST_F(FirstRun, ContinuesAfterDisconnect) {
    StartGame();
    const auto initialCount = CountCreatures();
    std::set<int32_t> remainingSteps = GetDisconnectSteps();
    newcomer.Play([&](int32_t step) {
        if (remainingSteps.erase(step) > 0) game.RestartServerAndLogIn();
    });
    EXPECT_THAT(remainingSteps, IsEmpty()) << "the tutorial has skipped these steps";
    EXPECT_EQ(CountCreatures(), initialCount + 1) << "the first egg must not be lost";
}

/// What a new player sees during the tutorial.
struct FirstRunRecording {
    static constexpr int32_t lastStep = 39;

    struct Step {
        int32_t number = 0;
        std::string guideText;
        /// The names of usable objects other than the target.
        std::string otherControls, otherBuildings;
        bool isHandCutOff = false;
        /// Whether the dimming overlay covers the whole screen, even if it's very wide.
        bool isDimmed = true;
    };
    std::vector<Step> steps;

    /// The number of pause popups after the player has paused the battle and minimised the game.
    std::size_t pausePopupCount = 0;
    bool isHandVisibleDuringPause = false;
    /// The sizes of the third star in the battle result while the tutorial isn't waiting.
    std::set<float> starSizes;

    // The state after the last step
    std::size_t hatchedCreatures = 0;
    std::string usableControls, usableBuildings, screen;
    int32_t savedStep = 0;
};

/// Plays the whole tutorial, and records what the player sees.
struct FirstRunRecorder : FirstRun {
    void TestBody() override {}

    void Play(FirstRunRecording& recording) {
        Service<host::Screen>().Resize(narrowScreen);
        StartGame();
        const auto initialCount = CountCreatures();
        const Subscription subscription = app.Subscribe(host::FramePhase::Drawing, [&] {
            const host::Node* const star = Service<host::Scenes>().FindNodeByPath(
                "BattleResultPopup/Content/PageHandle/ItemGroup/StarGroup/2/Image");
            if (star && !Service<TutorialMgr>().IsPause())
                recording.starSizes.insert(star->transform.Scale().x);
        });
        newcomer.Play([&](int32_t step) {
            recording.steps.push_back(RecordStep(step));
            if (step == TutorialMgr::BattleTapPause) RecordPause(recording);
        });

        recording.hatchedCreatures = CountCreatures() - initialCount;
        recording.usableControls = GetOtherControls();
        recording.usableBuildings = GetOtherBuildings();
        app.RunFor(2);
        recording.screen = Current();
        RunUntil([&] {
            recording.savedStep = game.ServerAccount().profile.tutorialStep;
            return recording.savedStep > FirstRunRecording::lastStep;
        });
    }
    FirstRunRecording::Step RecordStep(int32_t number) {
        FirstRunRecording::Step step;
        step.number = number;
        // A list that has just appeared is locked in the next frame.
        app.AdvanceFrame();
        step.otherControls = GetOtherControls();
        step.otherBuildings = GetOtherBuildings();
        const int32_t textId = Service<TutorialMgr>().GetCurrentTutorialData().id;
        step.guideText = LanguageMgr::getText("tutorial/text/" + std::to_string(textId));
        // The target may still be moving.
        app.RunFor(0.5);
        step.isHandCutOff = Newcomer::GetHandPosition() && !IsHandFullyVisible();
        if (!MainGameMgr::TryGetInstance()) {
            constexpr Vector2 wideScreen{1920, 800};
            Service<host::Screen>().Resize(wideScreen);
            app.RunFor(0.1);
            step.isDimmed = IsScreenDimmed(wideScreen);
            Service<host::Screen>().Resize(narrowScreen);
        }
        return step;
    }
    /// Taps the pause button, and minimises the game while the popup is open.
    void RecordPause(FirstRunRecording& recording) {
        finger.Tap(*tutorialGate.GetCurrentTargetObject());
        app.RunFor(2);
        app.SetPaused(true);
        app.SetPaused(false);
        recording.pausePopupCount =
            Service<host::Scenes>().FindComponents<BattleSettingPopup>().size();
        recording.isHandVisibleDuringPause = Newcomer::GetHandPosition().has_value();
    }

    static constexpr Vector2 narrowScreen{360, 800};
};

/// A fixture with a recording of the whole tutorial. It's played only once for all tests.
struct RecordedFirstRun : testing::Test {
    static const FirstRunRecording& GetRecording() {
        static FirstRunRecording recording;
        if (recording.steps.empty()) FirstRunRecorder().Play(recording);
        return recording;
    }

    const FirstRunRecording& recording = GetRecording();
};

TEST_F(RecordedFirstRun, ShowsAllStepsInOrder) {
    std::vector<int32_t> allSteps(FirstRunRecording::lastStep), shownSteps;
    std::iota(allSteps.begin(), allSteps.end(), 1);
    for (const auto& step : recording.steps) shownSteps.push_back(step.number);
    EXPECT_EQ(shownSteps, allSteps);
}

TEST_F(RecordedFirstRun, OnlyTargetIsUsable) {
    for (const auto& step : recording.steps) {
        EXPECT_EQ(step.otherControls, "") << "at step " << step.number;
        EXPECT_EQ(step.otherBuildings, "") << "at step " << step.number;
    }
}

TEST_F(RecordedFirstRun, HandIsCompletelyOnScreen) {
    for (const auto& step : recording.steps) {
        EXPECT_FALSE(step.isHandCutOff) << "at step " << step.number;
    }
}

TEST_F(RecordedFirstRun, DimsWholeWideScreen) {
    for (const auto& step : recording.steps) {
        EXPECT_TRUE(step.isDimmed) << "at step " << step.number;
    }
}

TEST_F(RecordedFirstRun, FirstCommandIsPraisedBeforeNextExplanation) {
    const auto step = std::ranges::find(recording.steps, TutorialMgr::BattleSelectIntro,
                                        &FirstRunRecording::Step::number);
    ASSERT_NE(step, recording.steps.end());
    EXPECT_THAT(step->guideText, StartsWith("Well done!"));
}

TEST_F(RecordedFirstRun, WaitsWhileBattleIsPaused) {
    EXPECT_FALSE(recording.isHandVisibleDuringPause);
}

TEST_F(RecordedFirstRun, MinimisingPausedGameOpensNoSecondPopup) {
    EXPECT_EQ(recording.pausePopupCount, 1u);
}

TEST_F(RecordedFirstRun, WaitsUntilStarsHaveTheirFinalSize) {
    EXPECT_THAT(recording.starSizes, ElementsAre(1));
}

TEST_F(RecordedFirstRun, EndsAtChapterListWithNewCreature) {
    EXPECT_EQ(recording.hatchedCreatures, 1u);
    EXPECT_EQ(recording.screen, Def::DungeonSelectLayer);
    EXPECT_EQ(recording.savedStep, FirstRunRecording::lastStep + 1);
}

TEST_F(RecordedFirstRun, UnlocksControlsAndBuildingsAtEnd) {
    EXPECT_NE(recording.usableControls, "");
    EXPECT_NE(recording.usableBuildings, "");
}

}  // namespace
}  // namespace ruvo
