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
#include "tests/screens/AtHome.h"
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
struct PopupTutorials : host::Interface {
    PopupTutorials() {
        const auto row = [](int id, int chapter) { return Json{{"id", id}, {"chapter", chapter}}; };
        Service<StaticDataContainer>().Load(
            {{"kxp", {0}}, {"popupTutorialData", {row(5, 2), row(11, 3), row(2, 2), row(9, 2)}}});
        Service<ServerLink>().deliver = [this](InnerGamePacketType, const MessageBody& body) {
            sent.push_back(body);
        };
        SignIn();
        showing = tutorials.OnShowStep.Subscribe(
            [this] { shown.push_back(tutorials.GetCurrentTutorialData().id); });
        releasing = tutorials.OnRelease.Subscribe([this] { ++releases; });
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
    std::vector<int32_t> shown;
    std::vector<MessageBody> sent;
    int releases = 0;
    Subscription showing, releasing;
};

TEST_F(PopupTutorials, ShowTheirStepsOnceInOrder) {
    tutorials.StartLesson(CoupleTutorial);
    EXPECT_NE(dynamic_cast<TutorialCoupleHandler*>(tutorials.CurrentHandler()), nullptr);
    Play();
    EXPECT_THAT(shown, ElementsAre(2, 5, 9));
    EXPECT_TRUE(tutorials.IsFinish(CoupleTutorial) && tutorials.IsStartingTutorial())
        << "the tutorial continues with the egg";
    EXPECT_TRUE(sent.empty());
    tutorials.StartLesson(CoupleTutorial);
    tutorials.ShowCurrentTutorialUi(CoupleTutorial);

    tutorials.StartLesson(RerollTutorail);
    Play();
    EXPECT_THAT(shown, ElementsAre(2, 5, 9, 11));
    EXPECT_EQ(releases, 2);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    const std::string request =
        "\x82\xa5"
        "advId\x03\xa4type\xcd\x05\xdd";
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(std::string(sent[0].begin(), sent[0].end()), request);
}

TEST_F(PopupTutorials, LockNothingWithoutSteps) {
    EXPECT_TRUE(tutorials.IsFinish(UseLpPotion))
        << "a tutorial without steps is finished immediately";
    tutorials.StartLesson(UseLpPotion);
    showing = {};
    tutorials.StartLesson(CoupleTutorial);
    EXPECT_TRUE(shown.empty());
    EXPECT_FALSE(tutorials.IsStartingTutorial());
}

TEST_F(PopupTutorials, RestartAfterLogin) {
    tutorials.StartLesson(CoupleTutorial);
    tutorials.NextStep();
    SignIn({2});
    EXPECT_EQ(releases, 1);
    EXPECT_TRUE(tutorials.IsFinish() && !tutorials.IsStartingTutorial());
    tutorials.StartLesson(CoupleTutorial);
    tutorials.StartLesson(RerollTutorail);
    EXPECT_THAT(shown, ElementsAre(2, 5, 11));
    EXPECT_EQ(tutorials.GetCurrentStep(), 1);
}

TEST_F(GameWithData, TutorialTargetsExist) {
    EXPECT_EQ(FindMissingPart("UIHolder/GameCoupleLayer/Container/Nobody"), "Nobody");
    EXPECT_EQ(FindMissingPart("NoHUD/Bg"), "NoHUD");
    int targets = 0;
    for (const TutorialData& row : Service<StaticDataContainer>().PopupTutorialData()) {
        EXPECT_EQ(FindMissingPart(row.objectPath), "") << row.id << " " << row.objectPath;
        targets += !row.objectPath.empty();
        const std::string key = "popuptutorial/text/" + std::to_string(row.id);
        if (row.objectPath.empty()) EXPECT_NE(LanguageMgr::getText(key), key);
    }
    EXPECT_GT(targets, 0);
}

/// A fixture that plays popup tutorials in the whole game. It only touches the target of each step.
struct PopupTutorialPlayer : AtHome {
    void Enter(const PracticeGame::Prepare& prepare = {}) {
        AtHome::Enter([&](practice::Account& account) {
            AddWeeksOfProgress(account);
            account.profile.finishPopupTutorial->clear();
            if (prepare) prepare(account);
        });
    }
    void DoStep() {
        const std::string path = tutorials.GetCurrentTutorialData().objectPath;
        SCOPED_TRACE(std::to_string(tutorials.GetCurrentTutorialData().id) + " " + path);
        const int32_t before = tutorials.GetCurrentStep();
        const std::string shown = "lesson" + std::to_string(tutorials.GetCurrentTutorialData().id);
        if (path.empty()) {
            SaveScreenshot(shown);
            tutorials.NextStep();
        } else {
            RunUntil([&] { return tutorials.FindTargetObj(); });
            app.RunFor(0.5);
            SaveScreenshot(shown);
            finger.Tap(path);
        }
        app.RunFor(0.5);
        EXPECT_EQ(tutorials.GetCurrentStep(), before + 1);
    }
    void DoAllSteps() {
        while (!tutorials.IsFinish() && !HasFailure()) DoStep();
    }

    PopupTutorialMgr& tutorials = Service<PopupTutorialMgr>();
};

TEST_F(PopupTutorialPlayer, FirstBreedingIsFree) {
    Enter();
    const int32_t coins = Me().Money(), gems = Me().Gems(), ruvos = Me().Ruvos().GetCount();
    const auto missions = Me().Quests().getDailyQuests();
    const auto mission = std::ranges::find(missions, QuestType::couple, &Quest::Type);
    ASSERT_NE(mission, missions.end());
    const int32_t bred = (*mission)->Current();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    int unguided = 0;
    const auto watching = app.Subscribe(host::FramePhase::Drawing, [&] {
        const host::Node* const guide = Service<host::Scenes>().FindNodeByPath("TutorialUi");
        unguided += ObjectExists("RuvoSelectHUD") && guide->Get<host::CanvasGroup>()->Alpha() == 0;
    });
    while (tutorials.GetCurrentTutorialData().id < 13) DoStep();
    app.RunFor(0.5);
    finger.Tap("RuvoSelectHUD/Bg/Content/Container/UI_GridView/Content/1");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.RunFor(0.5);
    EXPECT_EQ(tutorials.GetCurrentTutorialData().id, 13)
        << "only the highlighted object can be used";
    DoAllSteps();
    EXPECT_EQ(unguided, 0) << "the highlight appears together with the list";
    RunUntil([] { return SceneManager::Instance().HasCutScene(); });
    EXPECT_EQ(Me().Ruvos().GetCount(), ruvos + 1);
    RunUntil([&] { return !tutorials.IsFinish(); });
    EXPECT_FALSE(couple.GetNode().IsActiveInHierarchy());
    DoAllSteps();
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    RunUntil([&] { return game.ServerAccount().profile.finishPopupTutorial->size() == 2; });
    EXPECT_EQ(Me().Money(), coins);
    EXPECT_EQ(Me().Gems(), gems);
    EXPECT_EQ((*mission)->Current(), bred + 1);
}

TEST_F(PopupTutorialPlayer, TiredCreatureGetsFreePotion) {
    Enter([](practice::Account& account) {
        account.profile.ruvos->front()->lifePoint = 0;
        account.profile.inventory->clear();
    });
    RuvoList tired = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) { return ruvo.LP() == 0; });
    ASSERT_EQ(tired.size(), 1);
    Def::PushCharacterInfoLayer(SceneManager::Instance().getScene()->GetUIHolder(), tired[0], {},
                                false);
    app.RunFor(2);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    DoAllSteps();
    RunUntil([&] { return tired[0]->LP() > 0; });
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    RunUntil([&] { return !game.ServerAccount().profile.finishPopupTutorial->empty(); });
    EXPECT_THAT(*game.ServerAccount().profile.finishPopupTutorial, ElementsAre(1));
}

TEST_F(PopupTutorialPlayer, FreePotionIsOfferedOnlyOnce) {
    Enter([](practice::Account& account) {
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 0;
        account.profile.inventory->clear();
        account.AddItem({Def::LpPotion, 1, {}, {}});
    });
    const RuvoList tired = Me().Ruvos().GetAllRuvo();
    // This popup also opens before a battle, where there are no tutorials.
    Def::PushUseLpPotionHUD(*tired[0]);
    app.RunFor(0.5);
    finger.Tap("UseLpPotionHUD/Bg/Content/ItemList/Item/Btn");
    RunUntil([&] { return tired[0]->LP() > 0; });
    EXPECT_EQ(Me().GetQuantity(Def::LpPotion), 1)
        << "a free potion was used instead of the player's own";
    Def::PushCharacterInfoLayer(SceneManager::Instance().getScene()->GetUIHolder(), tired[1], {},
                                false);
    app.RunFor(2);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
}

/// A fixture that reaches a tutorial through the town, and taps objects where they are drawn.
struct PopupTutorialPlayerAtHome : PopupTutorialPlayer {
    void Tap(const std::string& path, double thenWait = 1) {
        finger.Tap(path);
        app.RunFor(thenWait);
    }
    /// Opens the breeding screen. The camera is still moving when this returns.
    void SetOutToBreed() {
        Tap(menuPath + "Buttons/BtnBreeding");
        Tap(menuPath + "SubBtnPanel/Locator/Buttons/BtnHomeCouple", 0.3);
    }
    /// Waits for the next tutorial, and follows its hand to the end.
    void FollowTheHand() {
        RunUntil([&] { return !tutorials.IsFinish(); });
        while (!tutorials.IsFinish()) {
            const int32_t step = tutorials.GetCurrentTutorialData().id;
            app.RunFor(0.5);
            RunUntil([] { return Newcomer::HandPosition().has_value(); });
            finger.Tap(*Newcomer::HandPosition());
            ASSERT_NE(tutorials.GetCurrentTutorialData().id, step);
        }
    }
    void KeepTheEgg() {
        RunUntil([] { return ObjectExists("GotItemHUD") && !ObjectExists("LoadingHUD"); });
        app.RunFor(1);
        Tap("GotItemHUD/Bg/Buttons/BtnRight", 2);
    }
    /// Leaves the breeding screen, and checks that the town reacts to taps.
    void ExpectResponsiveTown() {
        EXPECT_FALSE(IsInTutorial());
        Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose", 4);
        ASSERT_EQ(Current(), Def::HomeDefaultLayer);
        const auto& town = MenuScene3D::Instance();
        for (const SceneHitObject* const building : town.HitObject()) {
            if (building->GetNode().Name() != "castle") continue;
            finger.Tap(Vector2(town.Raycaster().GetCamera().ToScreen(building->AimPoint())));
        }
        app.RunFor(4);
        EXPECT_NE(Current(), Def::HomeDefaultLayer);
    }
};

TEST_F(PopupTutorialPlayerAtHome, TutorialUnlocksAllControlsAtEnd) {
    Enter();
    SetOutToBreed();
    FollowTheHand();
    FollowTheHand();
    // A server may send the egg again when its tutorial ends.
    onSocketCouplePopupTutorialResponse({Me().Ruvos().GetAllRuvo(), {}});
    KeepTheEgg();
    ExpectResponsiveTown();
}

TEST_F(PopupTutorialPlayerAtHome, RejectedRequestUnlocksAllControls) {
    Enter();
    std::set left{C2SPetAdvCoupleTutorialRequest::TYPE};
    RefuseOnce(left);
    SetOutToBreed();
    FollowTheHand();
    RunUntil([] { return ObjectExists("TroviHUD/Bg/Buttons/BtnConfirm"); });
    app.RunFor(1);
    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ExpectResponsiveTown();
}

TEST_F(PopupTutorialPlayerAtHome, CoveringPopupsCanBeClosed) {
    const struct {
        std::function<void()> open;
        std::string close;
    } covers[] = {
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/BtnChating"); },
         "Home/TopUIHolder/ChatingCanvas/Bg/BtnHide"},
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/Shield"); }, "ShieldHUD/Bg/BtnCloseHUD"},
        {onSocketBroadcastInvitation, "RealtimeInviteHUD/Bg/Buttons/BtnNo"}};
    Enter();
    for (const auto& [open, close] : covers) {
        SCOPED_TRACE(close);
        SetOutToBreed();
        open();
        app.RunFor(4);
        ASSERT_TRUE(tutorials.IsStartingTutorial());
        EXPECT_FALSE(Newcomer::HandPosition()) << "the tutorial waits until the popup is closed";
        Tap(close);
        EXPECT_FALSE(ObjectExists(close));
        Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose");
        EXPECT_TRUE(ObjectExists("UIHolder/GameCoupleLayer"));
        EXPECT_EQ(tutorials.GetCurrentStep(), 2) << "the tap only advances the tutorial";
        game.RestartServerAndReturnHome();
    }
}

TEST_F(PopupTutorialPlayerAtHome, InterruptedTutorialStartsAgain) {
    Enter();
    SetOutToBreed();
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
    Enter();
    SetOutToBreed();
    FollowTheHand();
    RunUntil([] { return SceneManager::Instance().HasCutScene(); });
    NewsManager::Instance().IsShowDidToday = false;
    game.RestartServerAndLogIn();
    app.RunFor(1);
    Tap("TroviHUD/Bg/Buttons/BtnConfirm", 2);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    FollowTheHand();
    KeepTheEgg();
    Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose", 3);
    EXPECT_TRUE(ObjectExists("GameNewsHUD"));
}

}  // namespace
}  // namespace ruvo
