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
#include "tests/wire/Hex.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUi.h"
#include "tutorial/model/TutorialMgr.h"
#include "tutorial/waiting/TutorialObjectTarget.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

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
/// hatchery).
struct Tutorials : Game {
    Tutorials() {
        Json rows = Json::array({Json::object()});
        for (int id = 1; id < 40; ++id) {
            rows.push_back({{"id", id}, {"chapter", id < 8 ? 1 : id < 28 ? 2 : 3}, {"type", 1}});
        }
        rows[1]["objectPath"] = "Canvas/First";
        rows[2]["objectPath"] = "Canvas/Second";
        rows[3]["objectPath"] = "Canvas/Missing";
        rows[39]["skipChapter"] = true;
        Service<StaticDataContainer>().Load({{"kxp", {0}}, {"tutorialData", rows}});
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody&) {
            ++sent;
        };
        tutorial.SetSkipTutorial(false);
        tutorialGate.Observe(tutorial);
    }

    bool CanUse(const host::Node& node) const { return node.Get<host::Button>()->IsInteractable(); }

    host::Node& firstButton = MakeNode<host::Image, host::Button>("First", &canvas, {100, 50});
    host::Node& secondButton =
        MakeNode<host::Image, host::Button>("Second", &canvas, {100, 50}, {0, 200});
    TutorialMgr& tutorial = Service<TutorialMgr>();
    TutorialGate& tutorialGate = host::CreateNode("Gate").Add<TutorialGate>();
    int sent = 0;
};

TEST_F(Tutorials, ResumeAtStartOfChapter) {
    struct Case {
        int32_t savedStep, resumeDungeon, step;
    };
    for (const auto& [savedStep, resumeDungeon, step] :
         {Case{1, 0, 1}, Case{6, 0, 1}, Case{12, 0, 28}, Case{12, 5, 8}, Case{33, 0, 28},
          Case{39, 0, 40}, Case{40, 0, 40}, Case{-3, 0, 1}, Case{999, 0, 40}}) {
        SignIn(savedStep, resumeDungeon);
        EXPECT_EQ(tutorial.GetCurrentStep(), step) << savedStep;
        EXPECT_EQ(tutorial.IsFinish(), step == 40);
    }
    Service<Settings>().shouldRestartTutorial = true;
    EXPECT_EQ(SignIn(40), 1);
    tutorial.SetSkipTutorial(true);
    SignIn(1);
    EXPECT_TRUE(tutorial.IsFinish());
    EXPECT_EQ(sent, 0);
}

TEST_F(Tutorials, FindTargetOfEachStep) {
    RegisterWaitingComponents();
    Load(R"({"/A": {"TutorialObjectTarget": {"TutorialIDs": [2]}},
             "/B": {"TutorialObjectTarget": {"TutorialIDs": [3, 1]}}})");
    SignIn(1);
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj()->Name(), "B");
    tutorial.NextStep();
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj()->Name(), "A");
    for (int i = 0; i < 2; ++i) tutorial.NextStep();
    EXPECT_EQ(TutorialObjectTarget::FindTargetObj(), nullptr);
}

TEST_F(Tutorials, UnlockOnlyTargetControl) {
    int pushCount = 0;
    const Subscription subscription = tutorialGate.OnPushUi.Subscribe([&] { ++pushCount; });
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    tutorial.ShowCurrentTutorialUi();
    EXPECT_TRUE(CanUse(firstButton) && !CanUse(secondButton));
    EXPECT_EQ(pushCount, 0);
    host::Finger().Tap("Canvas/Second");
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);
    EXPECT_EQ(pushCount, 1);
    host::Finger().Tap("Canvas/First");
    EXPECT_EQ(tutorial.GetCurrentStep(), 2);
    EXPECT_TRUE(!CanUse(firstButton) && CanUse(secondButton));
    firstButton.Get<host::Button>()->Clicked();
    EXPECT_EQ(tutorial.GetCurrentStep(), 2) << "the previous step no longer listens for clicks";

    host::Finger().Tap("Canvas/Second");
    EXPECT_EQ(tutorialGate.GetCurrentTargetObject(), nullptr);
    EXPECT_TRUE(!CanUse(firstButton) && !CanUse(secondButton));
    EXPECT_EQ(sent, 2);
    EXPECT_EQ(Me().TutorialStep(), 3);
}

TEST_F(Tutorials, UnlockControlsWhileTargetIsMissing) {
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    app.RunFor(1);
    // Lists rename a cell when they reuse it for another row.
    firstButton.SetName("Other");
    app.RunFor(3);
    tutorial.ShowCurrentTutorialUi();
    EXPECT_TRUE(CanUse(firstButton) && CanUse(secondButton));
    host::Finger().Tap("Canvas/Other");
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);

    secondButton.SetName("First");
    app.AdvanceFrame();
    EXPECT_TRUE(!CanUse(firstButton) && CanUse(secondButton));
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
    int shownCount = 0;
    const Subscription subscription = tutorial.OnShowStep.Subscribe([&] { ++shownCount; });
    while (tutorial.GetCurrentStep() < TutorialMgr::StartBattle) tutorial.NextStep();
    EXPECT_EQ(shownCount, 6);
    tutorial.ShowCurrentTutorialUi();
    tutorial.ResumeTutorial(9);
    tutorial.ResumeTutorial(8);
    EXPECT_TRUE(tutorial.IsPause()) << "the tutorial waits for a battle";
    Service<host::Scenes>().Register("MainGame2", [](host::Scene&) {});
    Service<host::Scenes>().LoadAdditive("MainGame2");
    app.AdvanceFrame();
    tutorial.ResumeTutorial(8);
    EXPECT_EQ(shownCount, 7);
    tutorial.PauseTutorial();
    SignIn(1);
    EXPECT_FALSE(tutorial.IsPause());
}

TEST_F(Tutorials, CanShowStepsOutOfSequence) {
    SignIn(1);
    tutorial.SetSpecialHandleData({});
    tutorial.PushSpecialUi(TutorialMgr::SpecialDataSet::ResumeDungeon);
    EXPECT_TRUE(CanUse(firstButton) && CanUse(secondButton)) << "an unknown step locks nothing";
    TutorialData row;
    row.type = Def::TutorialType::ButtonTap;
    row.objectPath = "Canvas/Second";
    tutorial.SetSpecialHandleData({row});
    tutorial.PushSpecialUi(TutorialMgr::SpecialDataSet::ResumeDungeon);
    EXPECT_TRUE(!CanUse(firstButton) && CanUse(secondButton));
    host::Finger().Tap("Canvas/Second");
    EXPECT_TRUE(CanUse(firstButton));
    EXPECT_EQ(tutorial.GetCurrentStep(), 1);
    EXPECT_EQ(sent, 0);
}

TEST_F(Tutorials, ReportTheirEndOnce) {
    int endCount = 0;
    const Subscription subscription = tutorial.OnTutorialEnd.Subscribe([&] { ++endCount; });
    SignIn(1);
    tutorial.ShowCurrentTutorialUi();
    secondButton.SetActive(false);
    tutorial.PushSpecificUi(38);
    for (int i = 0; i < 5; ++i) tutorial.NextStep();
    EXPECT_EQ(endCount, 1);
    secondButton.SetActive(true);
    EXPECT_TRUE(CanUse(firstButton) && CanUse(secondButton));
}

/// A fixture with the game's real tutorial steps.
struct FirstSteps : GameWithData {
    FirstSteps() {
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sent.push_back(ToHex(body));
        };
        Service<ServerLink>().showLoadingIndicator = [this] { ++waitingCount; };
    }

    TutorialMgr& tutorial = Service<TutorialMgr>();
    std::vector<std::string> sent;
    int waitingCount = 0;
};

TEST_F(FirstSteps, ResumeWherePlayerCanContinue) {
    EXPECT_EQ(SignIn(12), 28);
    EXPECT_EQ(SignIn(12, 101), 8);
    EXPECT_EQ(SignIn(27), 28);
    EXPECT_EQ(SignIn(31), 28);
    EXPECT_EQ(SignIn(35), 38);
    EXPECT_EQ(SignIn(39), 38);
    SignIn(40);
    EXPECT_TRUE(tutorial.IsFinish());
    EXPECT_TRUE(sent.empty());
}

TEST_F(FirstSteps, TapAdvancesOnlyAfterReadingTime) {
    SignIn(28);
    tutorial.ShowCurrentTutorialUi();
    app.RunFor(0.5);
    const std::string guidePath = "TutorialUi/TextBubble/imgRuvo";
    host::Finger().Tap(guidePath + "/Bubble");
    EXPECT_EQ(tutorial.GetCurrentStep(), 28);
    app.RunFor(0.6);
    host::Finger().Tap({60, 60});
    EXPECT_EQ(tutorial.GetCurrentStep(), 29);
    EXPECT_THAT(sent, testing::ElementsAre("82a269641da47479706571"));
    EXPECT_EQ(waitingCount, 0);
}

TEST_F(FirstSteps, AcceptOnlyCorrectBalls) {
    SignIn(8, 101);
    tutorial.PushSpecificUi(TutorialMgr::BattleStartTapBall);
    TutorialBattleHandler battleHandler;
    const auto isAccepted = [&](int32_t uid) { return battleHandler.IsClickCorrectBall({uid, 1}); };
    EXPECT_FALSE(isAccepted(3));
    for (int32_t uid = 1; uid < 5; ++uid) EXPECT_TRUE(isAccepted(uid)) << uid;
    EXPECT_EQ(sent.size(), 4u);
    EXPECT_EQ(tutorial.GetCurrentStep(), TutorialMgr::BattleSelectIntro);
    EXPECT_TRUE(tutorial.IsPause());
    EXPECT_TRUE(isAccepted(9)) << "all balls can be tapped again";
    tutorial.PushSpecificUi(TutorialMgr::BattleClickFeverBall);
    EXPECT_FALSE(isAccepted(10));
    EXPECT_TRUE(battleHandler.IsClickCorrectBall({11, static_cast<int32_t>(Def::Command::Fever)}));
}

TEST_F(FirstSteps, DoNotBlockMessagePopups) {
    SignIn(28);
    tutorial.ShowCurrentTutorialUi();
    app.RunFor(0.2);
    HUDController::createHUD("The line is gone", "", HUD::HUDType::kConfirm)->push(true);
    app.RunFor(1);
    host::Finger().Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    EXPECT_EQ(tutorial.GetCurrentStep(), 28);
}

}  // namespace
}  // namespace ruvo
