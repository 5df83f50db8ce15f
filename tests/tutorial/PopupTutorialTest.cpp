#include <gmock/gmock.h>

#include "connection/answers/Handlers.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/CreatureAnswers.h"
#include "creatures/UseLpPotionHUD.h"
#include "creatures/info/GameCharacterInfoLayer.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Social.h"
#include "dungeons/model/QuestManager.h"
#include "economy/breeding/CoupleUILayer.h"
#include "economy/breeding/RerollEggUILayer.h"
#include "home/news/NewsManager.h"
#include "home/town/MenuScene3D.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/Newcomer.h"
#include "tests/tutorial/Refusals.h"
#include "tests/tutorial/Targets.h"
#include "tutorial/model/PopupTutorialMgr.h"
#include "tutorial/model/TutorialCoupleHandler.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {
namespace {

using enum PopupTutorialMgr::PopupTutorialType;
using testing::ElementsAre;

/// A fixture for popup tutorials without a user interface.
struct PopupTutorials : host::UiTest {
    PopupTutorials() {
        const auto row = [](int id, int chapter) { return Json{{"id", id}, {"chapter", chapter}}; };
        Service<StaticDataContainer>().Load(
            {{"kxp", {0}}, {"popupTutorialData", {row(5, 2), row(11, 3), row(2, 2), row(9, 2)}}});
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType, const MessageBody& body) {
            sent.push_back(body);
        };
        SignIn();
        stepSubscription = tutorials.OnShowStep.Subscribe(
            [this] { shownSteps.push_back(tutorials.GetCurrentTutorialData().id); });
        releaseSubscription = tutorials.OnUnlockControls.Subscribe([this] { ++releaseCount; });
    }
    void SignIn(std::vector<int32_t> finished = {}) {
        NetProfile profile;
        profile.uuid = "me";
        profile.finishPopupTutorial = std::move(finished);
        Service<ProfileManager>().createMe(profile);
    }
    void Play() {
        while (!tutorials.IsFinish()) tutorials.NextStep();
    }

    PopupTutorialMgr& tutorials = Service<PopupTutorialMgr>();
    std::vector<int32_t> shownSteps;
    std::vector<MessageBody> sent;
    int releaseCount = 0;
    Subscription stepSubscription, releaseSubscription;
};

TEST_F(PopupTutorials, ShowEachStepOnceInOrder) {
    tutorials.StartLesson(CoupleTutorial);
    EXPECT_NE(dynamic_cast<TutorialCoupleHandler*>(tutorials.CurrentHandler()), nullptr);
    Play();
    EXPECT_THAT(shownSteps, ElementsAre(2, 5, 9));
    EXPECT_TRUE(tutorials.IsFinish(CoupleTutorial) && tutorials.IsStartingTutorial())
        << "the tutorial continues with the egg";
    EXPECT_TRUE(sent.empty());
    tutorials.StartLesson(CoupleTutorial);
    tutorials.ShowCurrentTutorialUi(CoupleTutorial);

    tutorials.StartLesson(RerollTutorail);
    Play();
    EXPECT_THAT(shownSteps, ElementsAre(2, 5, 9, 11));
    EXPECT_EQ(releaseCount, 2);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    const std::string request =
        "\x82\xa5"
        "advId\x03\xa4type\xcd\x05\xdd";
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(std::string(sent[0].begin(), sent[0].end()), request);
}

TEST_F(PopupTutorials, LockNoControlsWithoutSteps) {
    EXPECT_TRUE(tutorials.IsFinish(UseLpPotion))
        << "a tutorial without steps is finished immediately";
    tutorials.StartLesson(UseLpPotion);
    stepSubscription = {};
    tutorials.StartLesson(CoupleTutorial);
    EXPECT_TRUE(shownSteps.empty());
    EXPECT_FALSE(tutorials.IsStartingTutorial());
}

TEST_F(PopupTutorials, RestartAfterLogin) {
    tutorials.StartLesson(CoupleTutorial);
    tutorials.NextStep();
    SignIn({2});
    EXPECT_EQ(releaseCount, 1);
    EXPECT_TRUE(tutorials.IsFinish() && !tutorials.IsStartingTutorial());
    tutorials.StartLesson(CoupleTutorial);
    tutorials.StartLesson(RerollTutorail);
    EXPECT_THAT(shownSteps, ElementsAre(2, 5, 11));
    EXPECT_EQ(tutorials.GetCurrentStep(), 1);
}

TEST_F(GameWithData, TutorialTargetsExist) {
    EXPECT_EQ(FindMissingPathPart("UIHolder/GameCoupleLayer/Container/Nobody"), "Nobody");
    EXPECT_EQ(FindMissingPathPart("NoHUD/Bg"), "NoHUD");
    int targets = 0;
    for (const TutorialData& row : Service<StaticDataContainer>().PopupTutorialData()) {
        EXPECT_EQ(FindMissingPathPart(row.objectPath), "") << row.id << " " << row.objectPath;
        targets += !row.objectPath.empty();
        const std::string key = "popuptutorial/text/" + std::to_string(row.id);
        if (row.objectPath.empty()) EXPECT_NE(LanguageMgr::getText(key), key);
    }
    EXPECT_GT(targets, 0);
}

/// A fixture that plays popup tutorials in the whole game. It only touches the target of each step.
struct PopupTutorialPlayer : GameWithServer {
    void StartGame(const PracticeGame::Prepare& prepareAccount = {}) {
        GameWithServer::StartGame([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            account.profile.finishPopupTutorial->clear();
            if (prepareAccount) prepareAccount(account);
        });
    }
    void CompleteStep() {
        const std::string path = tutorials.GetCurrentTutorialData().objectPath;
        SCOPED_TRACE(std::to_string(tutorials.GetCurrentTutorialData().id) + " " + path);
        const int32_t previousStep = tutorials.GetCurrentStep();
        const std::string screenshotName =
            "lesson" + std::to_string(tutorials.GetCurrentTutorialData().id);
        if (path.empty()) {
            SaveScreenshot(screenshotName);
            tutorials.NextStep();
        } else {
            RunUntil([&] { return tutorials.FindTargetObj(); });
            app.RunFor(0.5);
            SaveScreenshot(screenshotName);
            finger.Tap(path);
        }
        app.RunFor(0.5);
        EXPECT_EQ(tutorials.GetCurrentStep(), previousStep + 1);
    }
    void CompleteAllSteps() {
        while (!tutorials.IsFinish() && !HasFailure()) CompleteStep();
    }

    PopupTutorialMgr& tutorials = Service<PopupTutorialMgr>();
};

TEST_F(PopupTutorialPlayer, FirstBreedingIsFree) {
    StartGame();
    const int32_t coins = Me().Money(), gems = Me().Gems(), ruvos = Me().Ruvos().GetCount();
    const auto missions = Me().Quests().getDailyQuests();
    const auto mission = std::ranges::find(missions, QuestType::couple, &Quest::Type);
    ASSERT_NE(mission, missions.end());
    const int32_t initialProgress = (*mission)->Current();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    int unguidedFrames = 0;
    const auto subscription = app.Subscribe(host::FramePhase::Drawing, [&] {
        const host::Node* const tutorialUi = Service<host::Scenes>().FindNodeByPath("TutorialUi");
        unguidedFrames +=
            ObjectExists("RuvoSelectHUD") && tutorialUi->Get<host::CanvasGroup>()->Alpha() == 0;
    });
    while (tutorials.GetCurrentTutorialData().id < 13) CompleteStep();
    app.RunFor(0.5);
    finger.Tap("RuvoSelectHUD/Bg/Content/Container/UI_GridView/Content/1");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.RunFor(0.5);
    EXPECT_EQ(tutorials.GetCurrentTutorialData().id, 13)
        << "only the highlighted object can be used";
    CompleteAllSteps();
    EXPECT_EQ(unguidedFrames, 0) << "the highlight appears together with the list";
    RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });
    EXPECT_EQ(Me().Ruvos().GetCount(), ruvos + 1);
    RunUntil([&] { return !tutorials.IsFinish(); });
    EXPECT_FALSE(couple.GetNode().IsActiveInHierarchy());
    CompleteAllSteps();
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    RunUntil([&] { return game.ServerAccount().profile.finishPopupTutorial->size() == 2; });
    EXPECT_EQ(Me().Money(), coins);
    EXPECT_EQ(Me().Gems(), gems);
    EXPECT_EQ((*mission)->Current(), initialProgress + 1);
}

TEST_F(PopupTutorialPlayer, TiredCreatureGetsFreePotion) {
    StartGame([](practice::Account& account) {
        account.profile.ruvos->front()->lifePoint = 0;
        account.profile.inventory->clear();
    });
    RuvoList tiredRuvos = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) { return ruvo.LP() == 0; });
    ASSERT_EQ(tiredRuvos.size(), 1);
    Def::PushCharacterInfoLayer(SceneManager::Instance().getScene()->GetUIHolder(), tiredRuvos[0],
                                {}, false);
    app.RunFor(2);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    CompleteAllSteps();
    RunUntil([&] { return tiredRuvos[0]->LP() > 0; });
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    RunUntil([&] { return !game.ServerAccount().profile.finishPopupTutorial->empty(); });
    EXPECT_THAT(*game.ServerAccount().profile.finishPopupTutorial, ElementsAre(1));
}

TEST_F(PopupTutorialPlayer, FreePotionIsOfferedOnlyOnce) {
    StartGame([](practice::Account& account) {
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 0;
        account.profile.inventory->clear();
        account.AddItem({Def::LpPotion, 1, {}, {}});
    });
    const RuvoList tiredRuvos = Me().Ruvos().GetAllRuvo();
    // This popup also opens before a battle, where there are no tutorials.
    Def::PushUseLpPotionHUD(*tiredRuvos[0]);
    app.RunFor(0.5);
    finger.Tap("UseLpPotionHUD/Bg/Content/ItemList/Item/Btn");
    RunUntil([&] { return tiredRuvos[0]->LP() > 0; });
    EXPECT_EQ(Me().GetQuantity(Def::LpPotion), 1)
        << "a free potion was used instead of the player's own";
    Def::PushCharacterInfoLayer(SceneManager::Instance().getScene()->GetUIHolder(), tiredRuvos[1],
                                {}, false);
    app.RunFor(2);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
}

/// A fixture that opens tutorials through the home screen, and taps objects at their screen
/// positions.
struct PopupTutorialPlayerAtHome : PopupTutorialPlayer {
    void Tap(const std::string& path, double delay = 1) {
        finger.Tap(path);
        app.RunFor(delay);
    }
    /// Opens the breeding screen. The camera is still moving when this returns.
    void OpenBreedingScreen() {
        Tap(menuPath + "Buttons/BtnBreeding");
        Tap(menuPath + "SubBtnPanel/Locator/Buttons/BtnHomeCouple", 0.3);
    }
    /// Waits for the next tutorial, and follows its hand to the end.
    void FollowTutorialHand() {
        RunUntil([&] { return !tutorials.IsFinish(); });
        while (!tutorials.IsFinish()) {
            const int32_t step = tutorials.GetCurrentTutorialData().id;
            app.RunFor(0.5);
            RunUntil([] { return Newcomer::GetHandPosition().has_value(); });
            finger.Tap(*Newcomer::GetHandPosition());
            ASSERT_NE(tutorials.GetCurrentTutorialData().id, step);
        }
    }
    void KeepEgg() {
        RunUntil([] { return ObjectExists("GotItemHUD") && !ObjectExists("LoadingHUD"); });
        app.RunFor(1);
        Tap("GotItemHUD/Bg/Buttons/BtnRight", 2);
    }
    /// Leaves the breeding screen, and checks that the town reacts to taps.
    void ExpectResponsiveTown() {
        EXPECT_FALSE(IsInTutorial());
        Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose", 4);
        ASSERT_EQ(Current(), Def::HomeDefaultLayer);
        const auto& townScene = MenuScene3D::Instance();
        for (const SceneHitObject* const building : townScene.HitObject()) {
            if (building->GetNode().Name() != "castle") continue;
            finger.Tap(
                Vector2(townScene.Raycaster().GetCamera().WorldToScreen(building->AimPoint())));
        }
        app.RunFor(4);
        EXPECT_NE(Current(), Def::HomeDefaultLayer);
    }
};

TEST_F(PopupTutorialPlayerAtHome, TutorialUnlocksAllControlsAtEnd) {
    StartGame();
    OpenBreedingScreen();
    FollowTutorialHand();
    FollowTutorialHand();
    // A server may send the egg again when its tutorial ends.
    onSocketCouplePopupTutorialResponse({Me().Ruvos().GetAllRuvo(), {}});
    KeepEgg();
    ExpectResponsiveTown();
}

TEST_F(PopupTutorialPlayerAtHome, RejectedRequestUnlocksAllControls) {
    StartGame();
    std::set left{C2SPetAdvCoupleTutorialRequest::TYPE};
    RejectOnce(left);
    OpenBreedingScreen();
    FollowTutorialHand();
    RunUntil([] { return ObjectExists("TroviHUD/Bg/Buttons/BtnConfirm"); });
    app.RunFor(1);
    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ExpectResponsiveTown();
}

TEST_F(PopupTutorialPlayerAtHome, CoveringPopupsCanBeClosed) {
    const struct {
        std::function<void()> open;
        std::string close;
    } popups[] = {
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/BtnChating"); },
         "Home/TopUIHolder/ChatingCanvas/Bg/BtnHide"},
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/Shield"); }, "ShieldHUD/Bg/BtnCloseHUD"},
        {onSocketBroadcastInvitation, "RealtimeInviteHUD/Bg/Buttons/BtnNo"}};
    StartGame();
    for (const auto& [open, close] : popups) {
        SCOPED_TRACE(close);
        OpenBreedingScreen();
        open();
        app.RunFor(4);
        ASSERT_TRUE(tutorials.IsStartingTutorial());
        EXPECT_FALSE(Newcomer::GetHandPosition()) << "the tutorial waits until the popup is closed";
        Tap(close);
        EXPECT_FALSE(ObjectExists(close));
        Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose");
        EXPECT_TRUE(ObjectExists("UIHolder/GameCoupleLayer"));
        EXPECT_EQ(tutorials.GetCurrentStep(), 2) << "the tap only advances the tutorial";
        game.RestartServerAndReturnHome();
    }
}

TEST_F(PopupTutorialPlayerAtHome, InterruptedTutorialStartsAgain) {
    StartGame();
    OpenBreedingScreen();
    RunUntil([&] { return !tutorials.IsFinish(); });
    app.RunFor(1);
    // Links in the news open screens in the same way.
    Open<UIBaseView>(Def::ShopLayer);
    EXPECT_FALSE(IsInTutorial() || ObjectExists("TutorialUi"));
    Tap("UIHolder/ShopLayer/AnimatedTitle/BtnClose", 2);
    EXPECT_TRUE(IsInTutorial());

    // A duel changes the scene in the same way.
    auto& scenes = SceneManager::Instance();
    scenes.replaceScene(Def::SceneMainGame2);
    RunUntil([&] { return !scenes.IsLoading(); });
    EXPECT_FALSE(IsInTutorial());
}

TEST_F(PopupTutorialPlayerAtHome, UnfinishedEggTutorialComesBeforeNews) {
    StartGame();
    OpenBreedingScreen();
    FollowTutorialHand();
    RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });
    NewsManager::Instance().IsShowDidToday = false;
    game.RestartServerAndLogIn();
    app.RunFor(1);
    Tap("TroviHUD/Bg/Buttons/BtnConfirm", 2);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    FollowTutorialHand();
    KeepEgg();
    Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose", 3);
    EXPECT_TRUE(ObjectExists("GameNewsHUD"));
}

}  // namespace
}  // namespace ruvo
