#include <gmock/gmock.h>

#include "app/model/Settings.h"
#include "app/waiting/Components.h"
#include "base/Json.h"
#include "battle/scene/TutorialBattleHandler.h"
#include "connection/model/ServerLink.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Social.h"
#include "host/objects/Scenes.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"
#include "tests/ui/Game.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/model/TutorialMgr.h"
#include "tutorial/waiting/TutorialObjectTarget.h"
#include "ui/popups/HUDController.h"
#include "wire/BodyText.h"
#include "wire/messages/Catalogue.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

/// Signs in a player who has reached a step and may have interrupted a battle. Returns the step at
/// which the tutorial continues.
int32_t SignIn(int32_t savedStep, int32_t interruptedLevel = 0) {
    NetProfile profile;
    profile.uuid = "me";
    profile.tutorialStep = savedStep;
    profile.resumeDungeonid = interruptedLevel;
    Service<ProfileManager>().createMe(profile);
    return Service<TutorialMgr>().GetCurrentStep();
}

/// A fixture with three chapters: steps 1 to 7, steps 8 to 27 (the battle), and steps 28 to 39 (the
/// hatchery). The first three steps have targets, but that of the third doesn't exist.
struct Tutorials : Game {
    Tutorials() {
        Json rows = Json::array({Json::object()});
        const auto addChapter = [&](int chapter, std::size_t last) {
            while (rows.size() <= last)
                rows.push_back({{"id", rows.size()}, {"chapter", chapter}, {"type", 1}});
        };
        addChapter(1, battle - 1);
        addChapter(TutorialMgr::Battle, hatchery - 1);
        addChapter(3, lastStep);
        rows[1]["objectPath"] = "Canvas/First";
        rows[2]["objectPath"] = "Canvas/Second";
        rows[stepWithMissingTarget]["objectPath"] = "Canvas/Missing";
        rows[lastStep]["skipChapter"] = true;
        Service<StaticDataContainer>().Load({{"kxp", {0}}, {"tutorialData", rows}});
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody&) {
            ++requestCount;
        };
        tutorial.SetSkipTutorial(false);
        tutorialGate.Observe(tutorial);
    }

    /// Returns the names of the buttons that aren't locked.
    std::vector<std::string> GetUsableButtons() const {
        std::vector<std::string> names;
        for (const host::Node* const button : {&firstButton, &secondButton}) {
            if (button->Get<host::Button>()->IsInteractable()) names.push_back(button->Name());
        }
        return names;
    }
    /// Shows the first step. Then renames its target, as lists do when they reuse a cell for
    /// another row, and waits until the tutorial no longer expects the target.
    void ShowStepAndRemoveTarget() {
        SignIn(1);
        tutorial.ShowCurrentTutorialUi();
        app.RunFor(1);
        firstButton.SetName("Other");
        app.RunFor(3);
    }

    void LoadBattle() {
        Service<host::Scenes>().Register("MainGame2", [](host::Scene&) {});
        Service<host::Scenes>().LoadAdditive("MainGame2");
        app.AdvanceFrame();
    }
    /// Replaces the scene. Calls `duringLoading` in the frame in which the previous scene closes.
    void ReplaceScene(const std::string& name, const std::function<void()>& duringLoading) {
        auto& scenes = Service<host::Scenes>();
        scenes.MakePersistent(tutorialGate.GetNode());
        scenes.Register(name, [](host::Scene&) {});
        scenes.Load(name);
        Subscription subscription = app.Subscribe(host::FramePhase::Tweens, duringLoading);
        app.AdvanceFrame();
        subscription = {};
        ASSERT_EQ(scenes.Active().Name(), name);
        app.AdvanceFrame();
    }

    static constexpr int32_t battle = TutorialMgr::StartBattle,
                             hatchery = TutorialMgr::introduceHatch, lastStep = 39,
                             end = lastStep + 1;
    static constexpr int32_t stepWithMissingTarget = 3;
    static constexpr int32_t interruptedLevel = 5;
    host::Node& firstButton = MakeNode<host::Image, host::Button>("First", &canvas, {100, 50});
    host::Node& secondButton =
        MakeNode<host::Image, host::Button>("Second", &canvas, {100, 50}, {0, 200});
    TutorialMgr& tutorial = Service<TutorialMgr>();
    TutorialGate& tutorialGate = host::CreateNode("Gate").Add<TutorialGate>();
    int requestCount = 0;
};

TEST_F(Tutorials, ResumeAtStartOfChapter) {
    EXPECT_EQ(SignIn(1), 1);
    EXPECT_EQ(SignIn(battle - 1), 1);
    EXPECT_EQ(SignIn(hatchery + 5), hatchery);
    EXPECT_FALSE(tutorial.IsFinish());
    EXPECT_EQ(requestCount, 0) << "the server already knows the step";
}

TEST_F(Tutorials, ResumeBattleOnlyIfServerHasKeptIt) {
    EXPECT_EQ(SignIn(battle + 4, interruptedLevel), battle);
    EXPECT_EQ(SignIn(battle + 4), hatchery);
}

TEST_F(Tutorials, EndWithoutRepeatingSkippableStep) {
    ASSERT_TRUE(Service<StaticDataContainer>().GetTutorialData()[lastStep].skipChapter);
    EXPECT_EQ(SignIn(lastStep), end);
    EXPECT_TRUE(tutorial.IsFinish());
}

TEST_F(Tutorials, TreatInvalidStepAsNearestValidOne) {
    EXPECT_EQ(SignIn(-3), 1);
    EXPECT_EQ(SignIn(end + 1), end);
    EXPECT_TRUE(tutorial.IsFinish());
}

TEST_F(Tutorials, CanBeRestartedByDevelopers) {
    Service<Settings>().shouldRestartTutorial = true;
    EXPECT_EQ(SignIn(end), 1);
    EXPECT_EQ(requestCount, 0);
}

TEST_F(Tutorials, CanBeSkippedByDevelopers) {
    Service<Settings>().shouldRestartTutorial = true;
    tutorial.SetSkipTutorial(true);
    SignIn(1);
    EXPECT_TRUE(tutorial.IsFinish()) << "skipping should take precedence over restarting";
    EXPECT_EQ(requestCount, 0);
}

TEST_F(Tutorials, FindObjectThatIsMarkedAsTarget) {
    RegisterWaitingComponents();
    const host::Node& root =
        Load(R"({"/TargetOfStep2": {"TutorialObjectTarget": {"TutorialIDs": [2]}},
             "/TargetOfSteps3And1": {"TutorialObjectTarget": {"TutorialIDs": [3, 1]}}})");
    SignIn(1);
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj(), root.Find("TargetOfSteps3And1"));
    tutorial.NextStep();
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj(), root.Find("TargetOfStep2"));
    tutorial.NextStep();
    tutorial.NextStep();
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj(), nullptr) << "step 4 should have no target";
}

TEST_F(Tutorials, UnlockOnlyTargetControl) {
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    EXPECT_THAT(GetUsableButtons(), ElementsAre("First"));

    host::Finger().Tap("Canvas/Second");
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);
}

TEST_F(Tutorials, ContinueWithNextTargetAfterTap) {
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    host::Finger().Tap("Canvas/First");
    EXPECT_EQ(tutorial.GetCurrentStep(), 2);
    EXPECT_THAT(GetUsableButtons(), ElementsAre("Second"));
}

TEST_F(Tutorials, IgnoreClicksOnPreviousTarget) {
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    firstButton.Get<host::Button>()->Clicked();
    EXPECT_EQ(tutorial.GetCurrentStep(), 2);
    firstButton.Get<host::Button>()->Clicked();
    EXPECT_EQ(tutorial.GetCurrentStep(), 2);
}

TEST_F(Tutorials, LockAllControlsUntilTargetAppears) {
    SignIn(1);
    tutorial.PushSpecificUi(stepWithMissingTarget);
    EXPECT_EQ(tutorialGate.GetCurrentTargetObject(), nullptr);
    EXPECT_THAT(GetUsableButtons(), testing::IsEmpty());
}

TEST_F(Tutorials, ReportEachStepToServer) {
    SignIn(1);
    tutorial.NextStep();
    tutorial.NextStep();
    EXPECT_EQ(requestCount, 2);
    EXPECT_EQ(Me().TutorialStep(), 3);
}

TEST_F(Tutorials, DisplayStepOnceAtEndOfFrame) {
    int displayCount = 0;
    const Subscription subscription = tutorialGate.OnPushUi.Subscribe([&] { ++displayCount; });
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    tutorial.ShowCurrentTutorialUi();
    EXPECT_EQ(displayCount, 0);
    app.AdvanceFrame();
    EXPECT_EQ(displayCount, 1);
    app.AdvanceFrame();
    EXPECT_EQ(displayCount, 1) << "the step should be displayed only once";
}

TEST_F(Tutorials, UnlockControlsIfTargetDisappears) {
    ShowStepAndRemoveTarget();
    EXPECT_THAT(GetUsableButtons(), ElementsAre("Other", "Second"));
}

TEST_F(Tutorials, DoNotLockControlsAgainWithoutTarget) {
    ShowStepAndRemoveTarget();
    tutorial.ShowCurrentTutorialUi();
    EXPECT_THAT(GetUsableButtons(), ElementsAre("Other", "Second"));
    host::Finger().Tap("Canvas/Other");
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);
}

TEST_F(Tutorials, ContinueWhenTargetReappears) {
    ShowStepAndRemoveTarget();
    secondButton.SetName("First");
    app.AdvanceFrame();
    EXPECT_THAT(GetUsableButtons(), ElementsAre("First"));
    host::Finger().Tap("Canvas/First");
    EXPECT_EQ(tutorial.GetCurrentStep(), 2);
}

TEST_F(Tutorials, DoNotContinueInNextScene) {
    SignIn(1);
    // A screen that finishes sliding in may still request the tutorial.
    ReplaceScene("Title", [this] { tutorial.ShowCurrentTutorialUi(); });
    EXPECT_EQ(Service<host::Scenes>().FindComponent<TutorialUi>(), nullptr);
    const host::Node& playButton = host::CreateNode("Play");
    EXPECT_TRUE(tutorialGate.CanPress(playButton));
}

TEST_F(Tutorials, PauseUntilBattleHasLoaded) {
    SignIn(battle, interruptedLevel);
    tutorial.ShowCurrentTutorialUi();
    EXPECT_TRUE(tutorial.IsPause());
    tutorial.ResumeTutorial(battle);
    EXPECT_TRUE(tutorial.IsPause()) << "the battle hasn't loaded yet";

    LoadBattle();
    tutorial.ResumeTutorial(battle);
    EXPECT_FALSE(tutorial.IsPause());
}

TEST_F(Tutorials, CanOnlyBeResumedAtCurrentStep) {
    SignIn(battle, interruptedLevel);
    tutorial.ShowCurrentTutorialUi();
    LoadBattle();
    tutorial.ResumeTutorial(battle + 1);
    EXPECT_TRUE(tutorial.IsPause());
    tutorial.ResumeTutorial(battle);
    EXPECT_FALSE(tutorial.IsPause());
}

TEST_F(Tutorials, ShowEachStepBeforeBattle) {
    SignIn(1);
    std::vector<int32_t> shownSteps;
    const Subscription subscription =
        tutorial.OnShowStep.Subscribe([&] { shownSteps.push_back(tutorial.GetCurrentStep()); });
    while (tutorial.GetCurrentStep() < battle) tutorial.NextStep();
    EXPECT_THAT(shownSteps, ElementsAre(2, 3, 4, 5, 6, 7));
    EXPECT_TRUE(tutorial.IsPause());
}

TEST_F(Tutorials, AreNoLongerPausedAfterLogin) {
    SignIn(1);
    tutorial.PauseTutorial();
    ASSERT_TRUE(tutorial.IsPause());
    SignIn(1);
    EXPECT_FALSE(tutorial.IsPause());
}

TEST_F(Tutorials, IgnoreUnknownStepsOutOfSequence) {
    SignIn(1);
    tutorial.SetSpecialHandleData({});
    tutorial.PushSpecialUi(TutorialMgr::SpecialDataSet::ResumeDungeon);
    EXPECT_THAT(GetUsableButtons(), ElementsAre("First", "Second"));
}

TEST_F(Tutorials, CanShowStepsOutOfSequence) {
    SignIn(1);
    TutorialData row;
    row.type = Def::TutorialType::ButtonTap;
    row.objectPath = "Canvas/Second";
    tutorial.SetSpecialHandleData({row});
    tutorial.PushSpecialUi(TutorialMgr::SpecialDataSet::ResumeDungeon);
    EXPECT_THAT(GetUsableButtons(), ElementsAre("Second"));

    host::Finger().Tap("Canvas/Second");
    EXPECT_THAT(GetUsableButtons(), ElementsAre("First", "Second"));
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);
    EXPECT_EQ(requestCount, 0);
}

TEST_F(Tutorials, ReportTheirEndOnce) {
    int endCount = 0;
    const Subscription subscription = tutorial.OnTutorialEnd.Subscribe([&] { ++endCount; });
    SignIn(1);
    tutorial.PushSpecificUi(lastStep - 1);
    for (int i = 0; i < 5; ++i) tutorial.NextStep();
    EXPECT_EQ(endCount, 1);
}

TEST_F(Tutorials, UnlockHiddenControlsAtEnd) {
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    secondButton.SetActive(false);
    tutorial.PushSpecificUi(lastStep);
    tutorial.NextStep();
    secondButton.SetActive(true);
    EXPECT_THAT(GetUsableButtons(), ElementsAre("First", "Second"));
}

/// A fixture with the game's real tutorial steps.
struct FirstSteps : GameWithData {
    FirstSteps() {
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType type,
                                                   const MessageBody& body) {
            sentRequests.push_back(
                Format("{0} {1}", FindCatalogueEntry(type)->name, FormatBodyText(body)));
        };
        Service<ServerLink>().showLoadingIndicator = [this] { ++loadingIndicatorCount; };
    }

    TutorialMgr& tutorial = Service<TutorialMgr>();
    static constexpr int32_t firstLevel = 101;
    std::vector<std::string> sentRequests;
    int loadingIndicatorCount = 0;
};

TEST_F(FirstSteps, ResumeBattleOnlyIfServerHasKeptIt) {
    constexpr int32_t stepInBattle = 12;
    EXPECT_EQ(SignIn(stepInBattle, firstLevel), TutorialMgr::StartBattle);
    EXPECT_EQ(SignIn(stepInBattle), TutorialMgr::introduceHatch);
}

TEST_F(FirstSteps, RepeatHatcheryUntilEggIsTapped) {
    EXPECT_EQ(SignIn(TutorialMgr::FinishBattleResult), TutorialMgr::introduceHatch);
    EXPECT_EQ(SignIn(TutorialMgr::DragEgg), TutorialMgr::introduceHatch);
    EXPECT_EQ(SignIn(TutorialMgr::ClickEgg), TutorialMgr::FinishGetEgg);
}

TEST_F(FirstSteps, EndAfterStep39) {
    EXPECT_EQ(SignIn(39), TutorialMgr::FinishGetEgg);
    EXPECT_FALSE(tutorial.IsFinish());
    SignIn(40);
    EXPECT_TRUE(tutorial.IsFinish());
    EXPECT_THAT(sentRequests, testing::IsEmpty());
}

TEST_F(FirstSteps, IgnoreTapsUntilPlayerHadTimeToRead) {
    SignIn(TutorialMgr::introduceHatch);
    tutorial.ShowCurrentTutorialUi();
    constexpr double readingSeconds = 1;
    app.RunFor(readingSeconds / 2);
    host::Finger().Tap("TutorialUi/TextBubble/imgRuvo/Bubble");
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::introduceHatch);

    app.RunFor(readingSeconds / 2 + 0.1);
    host::Finger().Tap("TutorialUi/TextBubble/imgRuvo/Bubble");
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::EnterHatchery);
}

TEST_F(FirstSteps, AdvanceByTapAnywhere) {
    SignIn(TutorialMgr::introduceHatch);
    tutorial.ShowCurrentTutorialUi();
    app.RunFor(2);
    const Vector2 anywhere(60, 60);
    host::Finger().Tap(anywhere);
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::EnterHatchery);
}

TEST_F(FirstSteps, AreReportedWithoutLoadingIndicator) {
    SignIn(TutorialMgr::introduceHatch);
    tutorial.NextStep();
    const std::string step = std::to_string(TutorialMgr::EnterHatchery);
    EXPECT_THAT(sentRequests, ElementsAre(AllOf(HasSubstr("kAccountTutorialUpdateRequest"),
                                                HasSubstr("\"id\":" + step))));
    EXPECT_EQ(loadingIndicatorCount, 0);
}

struct TutorialBalls : FirstSteps {
    TutorialBalls() { SignIn(TutorialMgr::StartBattle, firstLevel); }
    bool IsAccepted(int32_t uid, Def::Command command = Def::Command::Fire) {
        return battleHandler.IsClickCorrectBall({uid, static_cast<int32_t>(command)});
    }

    TutorialBattleHandler battleHandler;
};

TEST_F(TutorialBalls, FirstFourMustBeTappedInOrder) {
    tutorial.PushSpecificUi(TutorialMgr::BattleStartTapBall);
    EXPECT_FALSE(IsAccepted(3));
    for (const int32_t uid : {1, 2, 3, 4}) EXPECT_TRUE(IsAccepted(uid)) << uid;
    EXPECT_THAT(sentRequests, testing::SizeIs(4));
}

TEST_F(TutorialBalls, AnyBallCanBeTappedAfterTheFirstFour) {
    tutorial.PushSpecificUi(TutorialMgr::BattleStartTapBall);
    for (const int32_t uid : {1, 2, 3, 4}) IsAccepted(uid);
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::BattleSelectIntro);
    EXPECT_TRUE(tutorial.IsPause());
    EXPECT_TRUE(IsAccepted(9));
}

TEST_F(TutorialBalls, FeverStepAcceptsOnlyFeverBall) {
    tutorial.PushSpecificUi(TutorialMgr::BattleClickFeverBall);
    EXPECT_FALSE(IsAccepted(10, Def::Command::Fire));
    EXPECT_TRUE(IsAccepted(10, Def::Command::Fever));
}

TEST_F(FirstSteps, DoNotBlockMessagePopups) {
    SignIn(TutorialMgr::introduceHatch);
    tutorial.ShowCurrentTutorialUi();
    app.RunFor(0.2);
    HUDController::createHUD("The line is gone", "", HUD::HUDType::kConfirm)->push(true);
    app.RunFor(1);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::introduceHatch);
}

}  // namespace
}  // namespace ruvo
