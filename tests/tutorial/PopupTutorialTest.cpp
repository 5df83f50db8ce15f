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

/// What the player is taught, without pictures.
struct Lessons : host::Interface {
    Lessons() {
        const auto row = [](int id, int chapter) { return Json{{"id", id}, {"chapter", chapter}}; };
        Service<StaticDataContainer>().Load(
            {{"kxp", {0}}, {"popupTutorialData", {row(5, 2), row(11, 3), row(2, 2), row(9, 2)}}});
        Service<ServerLink>().deliver = [this](InnerGamePacketType, const MessageBody& body) {
            sent.push_back(body);
        };
        SignIn();
        showing = lessons.OnShowStep.Subscribe(
            [this] { shown.push_back(lessons.GetCurrentTutorialData().id); });
        releasing = lessons.OnRelease.Subscribe([this] { ++releases; });
    }
    void SignIn(std::vector<int32_t> finished = {}) {
        NetProfile profile;
        profile.uuid = "me";
        profile.finishPopupTutorial = std::move(finished);
        Service<ProfileManager>().createMe(profile);
    }
    void Play() {
        while (!lessons.IsFinish()) lessons.NextStep();
    }

    PopupTutorialMgr& lessons = Service<PopupTutorialMgr>();
    std::vector<int32_t> shown;
    std::vector<MessageBody> sent;
    int releases = 0;
    Subscription showing, releasing;
};

TEST_F(Lessons, AreTaughtOnceInTheOrderOfTheirSteps) {
    lessons.Teach(CoupleTutorial);
    EXPECT_NE(dynamic_cast<TutorialCoupleHandler*>(lessons.CurrentHandler()), nullptr);
    Play();
    EXPECT_THAT(shown, ElementsAre(2, 5, 9));
    EXPECT_TRUE(lessons.IsFinish(CoupleTutorial) && lessons.IsStartingTutorial())
        << "the egg belongs to it";
    EXPECT_TRUE(sent.empty());
    lessons.Teach(CoupleTutorial);
    lessons.ShowCurrentTutorialUi(CoupleTutorial);

    lessons.Teach(RerollTutorail);
    Play();
    EXPECT_THAT(shown, ElementsAre(2, 5, 9, 11));
    EXPECT_EQ(releases, 2);
    EXPECT_FALSE(lessons.IsStartingTutorial());
    const std::string request =
        "\x82\xa5"
        "advId\x03\xa4type\xcd\x05\xdd";
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(std::string(sent[0].begin(), sent[0].end()), request);
}

TEST_F(Lessons, LockNothingWithoutSteps) {
    EXPECT_TRUE(lessons.IsFinish(UseLpPotion)) << "it has no rows";
    lessons.Teach(UseLpPotion);
    showing = {};
    lessons.Teach(CoupleTutorial);
    EXPECT_TRUE(shown.empty());
    EXPECT_FALSE(lessons.IsStartingTutorial());
}

TEST_F(Lessons, BeginAfreshWithALogin) {
    lessons.Teach(CoupleTutorial);
    lessons.NextStep();
    SignIn({2});
    EXPECT_EQ(releases, 1);
    EXPECT_TRUE(lessons.IsFinish() && !lessons.IsStartingTutorial());
    lessons.Teach(CoupleTutorial);
    lessons.Teach(RerollTutorail);
    EXPECT_THAT(shown, ElementsAre(2, 5, 11));
    EXPECT_EQ(lessons.GetCurrentStep(), 1);
}

TEST_F(GameWithData, LessonsPointAtWhatIsThere) {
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

/// The same in the game. Only what a step points at is touched.
struct Pupil : AtHome {
    void Enter(const PracticeGame::Prepare& prepare = {}) {
        AtHome::Enter([&](practice::Account& account) {
            HasPlayedForWeeks(account);
            account.profile.finishPopupTutorial->clear();
            if (prepare) prepare(account);
        });
    }
    void DoStep() {
        const std::string path = lessons.GetCurrentTutorialData().objectPath;
        SCOPED_TRACE(std::to_string(lessons.GetCurrentTutorialData().id) + " " + path);
        const int32_t before = lessons.GetCurrentStep();
        const std::string shown = "lesson" + std::to_string(lessons.GetCurrentTutorialData().id);
        if (path.empty()) {
            Shoot(shown);
            lessons.NextStep();
        } else {
            PlayUntil([&] { return lessons.FindTargetObj(); });
            app.PlayFor(0.5);
            Shoot(shown);
            finger.Tap(path);
        }
        app.PlayFor(0.5);
        EXPECT_EQ(lessons.GetCurrentStep(), before + 1);
    }
    void Learn() {
        while (!lessons.IsFinish() && !HasFailure()) DoStep();
    }

    PopupTutorialMgr& lessons = Service<PopupTutorialMgr>();
};

TEST_F(Pupil, BreedsTheFirstEggForNothing) {
    Enter();
    const int32_t coins = Me().Money(), gems = Me().Gems(), ruvos = Me().Ruvos().GetCount();
    const auto missions = Me().Quests().getDailyQuests();
    const auto mission = std::ranges::find(missions, QuestType::couple, &Quest::Type);
    ASSERT_NE(mission, missions.end());
    const int32_t bred = (*mission)->Current();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    EXPECT_TRUE(lessons.IsStartingTutorial());
    int unguided = 0;
    const auto watching = app.During(host::FramePhase::Drawing, [&] {
        const host::Node* const guide = Service<host::Scenes>().FindPath("TutorialUi");
        unguided += IsThere("RuvoSelectHUD") && guide->Get<host::CanvasGroup>()->Alpha() == 0;
    });
    while (lessons.GetCurrentTutorialData().id < 13) DoStep();
    app.PlayFor(0.5);
    finger.Tap("RuvoSelectHUD/Bg/Content/Container/UI_GridView/Content/1");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.PlayFor(0.5);
    EXPECT_EQ(lessons.GetCurrentTutorialData().id, 13) << "nothing else can be used";
    Learn();
    EXPECT_EQ(unguided, 0) << "the list comes with the light on its first creature";
    PlayUntil([] { return SceneManager::Instance().HasCutScene(); });
    EXPECT_EQ(Me().Ruvos().GetCount(), ruvos + 1);
    PlayUntil([&] { return !lessons.IsFinish(); });
    EXPECT_FALSE(couple.GetNode().IsActiveInHierarchy());
    Learn();
    EXPECT_FALSE(lessons.IsStartingTutorial());
    PlayUntil([&] { return game.OnServer().profile.finishPopupTutorial->size() == 2; });
    EXPECT_EQ(Me().Money(), coins);
    EXPECT_EQ(Me().Gems(), gems);
    EXPECT_EQ((*mission)->Current(), bred + 1);
}

TEST_F(Pupil, WakesATiredCreatureWithAPresent) {
    Enter([](practice::Account& account) {
        account.profile.ruvos->front()->lifePoint = 0;
        account.profile.inventory->clear();
    });
    RuvoList tired = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) { return ruvo.LP() == 0; });
    ASSERT_EQ(tired.size(), 1);
    Def::PushCharacterInfoLayer(SceneManager::Instance().getScene()->GetUIHolder(), tired[0], {},
                                false);
    app.PlayFor(2);
    EXPECT_TRUE(lessons.IsStartingTutorial());
    Learn();
    PlayUntil([&] { return tired[0]->LP() > 0; });
    EXPECT_FALSE(lessons.IsStartingTutorial());
    PlayUntil([&] { return !game.OnServer().profile.finishPopupTutorial->empty(); });
    EXPECT_THAT(*game.OnServer().profile.finishPopupTutorial, ElementsAre(1));
}

TEST_F(Pupil, IsPromisedNoSecondPresent) {
    Enter([](practice::Account& account) {
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 0;
        account.profile.inventory->clear();
        account.Take({Def::LpPotion, 1, {}, {}});
    });
    const RuvoList tired = Me().Ruvos().GetAllRuvo();
    // As before a battle, where nobody is taught.
    Def::PushUseLpPotionHUD(*tired[0]);
    app.PlayFor(0.5);
    finger.Tap("UseLpPotionHUD/Bg/Content/ItemList/Item/Btn");
    PlayUntil([&] { return tired[0]->LP() > 0; });
    EXPECT_EQ(Me().QuantityOf(Def::LpPotion), 1) << "it was the present";
    Def::PushCharacterInfoLayer(SceneManager::Instance().getScene()->GetUIHolder(), tired[1], {},
                                false);
    app.PlayFor(2);
    EXPECT_FALSE(lessons.IsStartingTutorial());
}

/// Comes to a lesson by way of the town, and taps where things are drawn.
struct PupilInTown : Pupil {
    void Tap(const std::string& path, double thenWait = 1) {
        finger.Tap(path);
        app.PlayFor(thenWait);
    }
    /// The camera is still on its way afterwards.
    void SetOutToBreed() {
        Tap(menu + "Buttons/BtnBreeding");
        Tap(menu + "SubBtnPanel/Locator/Buttons/BtnHomeCouple", 0.3);
    }
    /// Until the lesson at hand is over.
    void FollowTheHand() {
        PlayUntil([&] { return !lessons.IsFinish(); });
        while (!lessons.IsFinish()) {
            const int32_t step = lessons.GetCurrentTutorialData().id;
            app.PlayFor(0.5);
            PlayUntil([] { return Newcomer::Hand().has_value(); });
            finger.Tap(*Newcomer::Hand());
            ASSERT_NE(lessons.GetCurrentTutorialData().id, step);
        }
    }
    void KeepTheEgg() {
        PlayUntil([] { return IsThere("GotItemHUD") && !IsThere("LoadingHUD"); });
        app.PlayFor(1);
        Tap("GotItemHUD/Bg/Buttons/BtnRight", 2);
    }
    /// From the screen for breeding.
    void ExpectALivingTown() {
        EXPECT_FALSE(IsInTutorial());
        Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose", 4);
        ASSERT_EQ(Current(), Def::HomeDefaultLayer);
        const auto& town = MenuScene3D::Instance();
        for (const SceneHitObject* const building : town.HitObject()) {
            if (building->GetNode().Name() != "castle") continue;
            finger.Tap(Vector2(town.Raycaster().GetCamera().ToScreen(building->Aim())));
        }
        app.PlayFor(4);
        EXPECT_NE(Current(), Def::HomeDefaultLayer);
    }
};

TEST_F(PupilInTown, HasEverythingBackAfterTheLessons) {
    Enter();
    SetOutToBreed();
    FollowTheHand();
    FollowTheHand();
    // A server may tell the egg again when its lesson ends.
    onSocketCouplePopupTutorialResponse({Me().Ruvos().GetAllRuvo(), {}});
    KeepTheEgg();
    ExpectALivingTown();
}

TEST_F(PupilInTown, HasEverythingBackWhenTheServerRefuses) {
    Enter();
    std::set left{C2SPetAdvCoupleTutorialRequest::TYPE};
    RefuseOnce(left);
    SetOutToBreed();
    FollowTheHand();
    PlayUntil([] { return IsThere("TroviHUD/Bg/Buttons/BtnConfirm"); });
    app.PlayFor(1);
    Tap("TroviHUD/Bg/Buttons/BtnConfirm");
    ExpectALivingTown();
}

TEST_F(PupilInTown, CanCloseWhatLiesOverALesson) {
    const struct {
        std::function<void()> open;
        std::string close;
    } covers[] = {
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/BtnChating"); },
         "Home/TopUIHolder/ChatingCanvas/Bg/BtnHide"},
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/Shield"); }, "ShieldHUD/Bg/BtnCloseHUD"},
        {onSocketBoardcastInvitation, "RealtimeInviteHUD/Bg/Buttons/BtnNo"}};
    Enter();
    for (const auto& [open, close] : covers) {
        SCOPED_TRACE(close);
        SetOutToBreed();
        open();
        app.PlayFor(4);
        ASSERT_TRUE(lessons.IsStartingTutorial());
        EXPECT_FALSE(Newcomer::Hand()) << "the guide waits behind it";
        Tap(close);
        EXPECT_FALSE(IsThere(close));
        Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose");
        EXPECT_TRUE(IsThere("UIHolder/GameCoupleLayer"));
        EXPECT_EQ(lessons.GetCurrentStep(), 2) << "the guide hears it, and the page doesn't";
        game.ComeBack();
    }
}

TEST_F(PupilInTown, IsTaughtAnewAfterHavingBeenLedAway) {
    Enter();
    SetOutToBreed();
    PlayUntil([&] { return !lessons.IsFinish(); });
    app.PlayFor(1);
    // As a page of the news does.
    Open<UIBaseView>(Def::ShopLayer);
    EXPECT_FALSE(IsInTutorial() || IsThere("TutorialUi"));
    Tap("UIHolder/ShopLayer/AnimatedTitle/BtnClose", 2);
    EXPECT_TRUE(IsInTutorial());

    // As a duel does.
    auto& scenes = SceneManager::Instance();
    scenes.replaceScene(Def::SceneMainGame2);
    PlayUntil([&] { return !scenes.IsLoading(); });
    EXPECT_FALSE(IsInTutorial());
}

TEST_F(PupilInTown, WhoLeftDuringTheFilmLearnsAboutTheEggBeforeTheNews) {
    Enter();
    SetOutToBreed();
    FollowTheHand();
    PlayUntil([] { return SceneManager::Instance().HasCutScene(); });
    NewsManager::Instance().IsShowDidToday = false;
    game.LogInAgain();
    app.PlayFor(1);
    Tap("TroviHUD/Bg/Buttons/BtnConfirm", 2);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());
    FollowTheHand();
    KeepTheEgg();
    Tap("UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose", 3);
    EXPECT_TRUE(IsThere("GameNewsHUD"));
}

}  // namespace
}  // namespace ruvo
