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

using testing::ElementsAre;

/// Signs in and returns the step at which the tutorial continues.
int32_t SignIn(int32_t step, int32_t resumeDungeon = 0) {
    NetProfile profile;
    profile.uuid = "me";
    profile.tutorialStep = step;
    profile.resumeDungeonid = resumeDungeon;
    Service<ProfileManager>().createMe(profile);
    return Service<TutorialMgr>().GetCurrentStep();
}

/// A fixture with three chapters: steps 1 to 7, steps 8 to 27 (the battle), and steps 28 to 39 (the
/// hatchery). The first three steps have targets, but the third target doesn't exist.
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
        rows[3]["objectPath"] = "Canvas/Missing";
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

    static constexpr int32_t battle = TutorialMgr::StartBattle,
                             hatchery = TutorialMgr::introduceHatch, lastStep = 39,
                             end = lastStep + 1;
    host::Node& firstButton = MakeNode<host::Image, host::Button>("First", &canvas, {100, 50});
    host::Node& secondButton =
        MakeNode<host::Image, host::Button>("Second", &canvas, {100, 50}, {0, 200});
    TutorialMgr& tutorial = Service<TutorialMgr>();
    TutorialGate& tutorialGate = host::CreateNode("Gate").Add<TutorialGate>();
    int requestCount = 0;
};

TEST_F(Tutorials, ResumeAtStartOfChapter) {
    constexpr int32_t noBattle = 0, interruptedLevel = 5;
    const struct {
        int32_t savedStep, resumeDungeon, step;
    } cases[] = {
        {1, noBattle, 1},
        {6, noBattle, 1},
        // A battle can only be resumed while the server keeps it.
        {12, noBattle, hatchery},
        {12, interruptedLevel, battle},
        {33, noBattle, hatchery},
        {lastStep, noBattle, end},
        {end, noBattle, end},
        // The server has sent an invalid step.
        {-3, noBattle, 1},
        {999, noBattle, end},
    };
    for (const auto& [savedStep, resumeDungeon, step] : cases) {
        EXPECT_EQ(SignIn(savedStep, resumeDungeon), step) << savedStep;
        EXPECT_EQ(tutorial.IsFinish(), step == end) << savedStep;
    }
    EXPECT_EQ(requestCount, 0);
}

TEST_F(Tutorials, CanBeRestartedOrSkipped) {
    Service<Settings>().shouldRestartTutorial = true;
    EXPECT_EQ(SignIn(end), 1);
    tutorial.SetSkipTutorial(true);
    SignIn(1);
    EXPECT_TRUE(tutorial.IsFinish()) << "skipping takes precedence";
    EXPECT_EQ(requestCount, 0);
}

TEST_F(Tutorials, FindTargetOfEachStep) {
    RegisterWaitingComponents();
    Load(R"({"/A": {"TutorialObjectTarget": {"TutorialIDs": [2]}},
             "/B": {"TutorialObjectTarget": {"TutorialIDs": [3, 1]}}})");
    SignIn(1);
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj()->Name(), "B");
    tutorial.NextStep();
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj()->Name(), "A");
    tutorial.NextStep();
    tutorial.NextStep();
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj(), nullptr) << "the fourth step has no target";
}

TEST_F(Tutorials, UnlockOnlyTargetControl) {
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    EXPECT_THAT(GetUsableButtons(), ElementsAre("First"));
    host::Finger().Tap("Canvas/Second");
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);

    host::Finger().Tap("Canvas/First");
    EXPECT_EQ(tutorial.GetCurrentStep(), 2);
    EXPECT_THAT(GetUsableButtons(), ElementsAre("Second"));
    firstButton.Get<host::Button>()->Clicked();
    EXPECT_EQ(tutorial.GetCurrentStep(), 2) << "the previous step no longer listens for clicks";

    // The third step's target doesn't exist.
    host::Finger().Tap("Canvas/Second");
    EXPECT_EQ(tutorialGate.GetCurrentTargetObject(), nullptr);
    EXPECT_THAT(GetUsableButtons(), testing::IsEmpty());
    EXPECT_EQ(requestCount, 2) << "each step is reported to the server";
    EXPECT_EQ(Me().TutorialStep(), 3);
}

TEST_F(Tutorials, DisplayEachStepOnce) {
    int displayCount = 0;
    const Subscription subscription = tutorialGate.OnPushUi.Subscribe([&] { ++displayCount; });
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    tutorial.ShowCurrentTutorialUi();
    EXPECT_EQ(displayCount, 0) << "the step is displayed at the end of the frame";
    app.RunFor(0.5);
    EXPECT_EQ(displayCount, 1);
}

TEST_F(Tutorials, UnlockControlsWhileTargetIsMissing) {
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    app.RunFor(1);
    // Lists rename a cell when they reuse it for another row.
    firstButton.SetName("Other");
    app.RunFor(3);
    tutorial.ShowCurrentTutorialUi();
    EXPECT_THAT(GetUsableButtons(), ElementsAre("Other", "Second"));
    host::Finger().Tap("Canvas/Other");
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);

    // The target appears again in another cell.
    secondButton.SetName("First");
    app.AdvanceFrame();
    EXPECT_THAT(GetUsableButtons(), ElementsAre("First"));
    host::Finger().Tap("Canvas/First");
    EXPECT_EQ(tutorial.GetCurrentStep(), 2);
}

TEST_F(Tutorials, EndWithTheirScene) {
    SignIn(1);
    auto& scenes = Service<host::Scenes>();
    scenes.MakePersistent(tutorialGate.GetNode());
    scenes.Register("Title", [](host::Scene&) {});
    scenes.Load("Title");
    {
        // A screen may finish sliding in at this moment.
        const Subscription subscription =
            app.Subscribe(host::FramePhase::Tweens, [this] { tutorial.ShowCurrentTutorialUi(); });
        app.AdvanceFrame();
    }
    ASSERT_EQ(scenes.Active().Name(), "Title");
    app.AdvanceFrame();
    EXPECT_EQ(scenes.FindComponent<TutorialUi>(), nullptr);
    EXPECT_TRUE(tutorialGate.CanPress(host::CreateNode("Play")));
}

TEST_F(Tutorials, PauseUntilBattleStarts) {
    SignIn(1);
    std::vector<int32_t> shownSteps;
    const Subscription subscription =
        tutorial.OnShowStep.Subscribe([&] { shownSteps.push_back(tutorial.GetCurrentStep()); });
    while (tutorial.GetCurrentStep() < battle) tutorial.NextStep();
    EXPECT_THAT(shownSteps, ElementsAre(2, 3, 4, 5, 6, 7));
    tutorial.ShowCurrentTutorialUi();
    tutorial.ResumeTutorial(battle + 1);
    tutorial.ResumeTutorial(battle);
    EXPECT_TRUE(tutorial.IsPause()) << "the battle hasn't loaded yet";

    Service<host::Scenes>().Register("MainGame2", [](host::Scene&) {});
    Service<host::Scenes>().LoadAdditive("MainGame2");
    app.AdvanceFrame();
    tutorial.ResumeTutorial(battle);
    EXPECT_THAT(shownSteps, ElementsAre(2, 3, 4, 5, 6, 7, battle));
}

TEST_F(Tutorials, ContinueAfterNextLogin) {
    SignIn(1);
    tutorial.PauseTutorial();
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
        Service<ServerLink>().showLoadingIndicator = [this] { ++waitingCount; };
    }

    TutorialMgr& tutorial = Service<TutorialMgr>();
    static constexpr int32_t firstLevel = 101;
    std::vector<std::string> sentRequests;
    int waitingCount = 0;
};

TEST_F(FirstSteps, ResumeWherePlayerCanContinue) {
    constexpr int32_t battleStep = 12, lastStep = 39;
    EXPECT_EQ(SignIn(battleStep), TutorialMgr::introduceHatch);
    EXPECT_EQ(SignIn(battleStep, firstLevel), TutorialMgr::StartBattle);
    EXPECT_EQ(SignIn(TutorialMgr::FinishBattleResult), TutorialMgr::introduceHatch);
    EXPECT_EQ(SignIn(TutorialMgr::DragEgg), TutorialMgr::introduceHatch);
    EXPECT_EQ(SignIn(TutorialMgr::ClickEgg), TutorialMgr::FinishGetEgg);
    EXPECT_EQ(SignIn(lastStep), TutorialMgr::FinishGetEgg);
    SignIn(lastStep + 1);
    EXPECT_TRUE(tutorial.IsFinish());
    EXPECT_THAT(sentRequests, testing::IsEmpty());
}

TEST_F(FirstSteps, TapAdvancesOnlyAfterReadingTime) {
    SignIn(TutorialMgr::introduceHatch);
    tutorial.ShowCurrentTutorialUi();
    app.RunFor(0.5);
    host::Finger().Tap("TutorialUi/TextBubble/imgRuvo/Bubble");
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::introduceHatch);

    app.RunFor(0.6);
    const Vector2 anywhere(60, 60);
    host::Finger().Tap(anywhere);
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::EnterHatchery);
    EXPECT_THAT(sentRequests, ElementsAre(R"(kAccountTutorialUpdateRequest {"id":29,"type":113})"));
    EXPECT_EQ(waitingCount, 0) << "the player doesn't wait for the server";
}

struct TutorialBalls : FirstSteps {
    TutorialBalls() { SignIn(TutorialMgr::StartBattle, firstLevel); }
    bool IsAccepted(int32_t uid, Def::Command command = Def::Command::Fire) {
        return battleHandler.IsClickCorrectBall({uid, static_cast<int32_t>(command)});
    }

    TutorialBattleHandler battleHandler;
};

TEST_F(TutorialBalls, FirstFourAreTappedInOrder) {
    tutorial.PushSpecificUi(TutorialMgr::BattleStartTapBall);
    EXPECT_FALSE(IsAccepted(3));
    for (const int32_t uid : {1, 2, 3, 4}) EXPECT_TRUE(IsAccepted(uid)) << uid;
    EXPECT_THAT(sentRequests, testing::SizeIs(4));

    // Then, the player can tap any ball until the time runs out.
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
