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
#include "wire/BodyText.h"
#include "wire/messages/Catalogue.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {
namespace {

using enum PopupTutorialMgr::PopupTutorialType;
using testing::ElementsAre;

/// A fixture for popup tutorials without a user interface. The steps 2, 5 and 9 explain breeding,
/// and step 11 the new egg.
struct PopupTutorials : host::UiTest {
    PopupTutorials() {
        const auto step = [](int id, PopupTutorialMgr::PopupTutorialType tutorial) {
            return Json{{"id", id}, {"chapter", static_cast<int32_t>(tutorial)}};
        };
        Service<StaticDataContainer>().Load({{"kxp", {0}},
                                             {"popupTutorialData",
                                              {step(5, CoupleTutorial), step(11, RerollTutorail),
                                               step(2, CoupleTutorial), step(9, CoupleTutorial)}}});
        Service<ServerLink>().sendMessage = [this](InnerGamePacketType type,
                                                   const MessageBody& body) {
            sentRequests.push_back(
                Format("{0} {1}", FindCatalogueEntry(type)->name, FormatBodyText(body)));
        };
        SignIn();
        stepSubscription = tutorials.OnShowStep.Subscribe(
            [this] { shownSteps.push_back(tutorials.GetCurrentTutorialData().id); });
        unlockSubscription = tutorials.OnUnlockControls.Subscribe([this] { ++unlockCount; });
    }
    void SignIn(std::vector<int32_t> finished = {}) {
        NetProfile profile;
        profile.uuid = "me";
        profile.finishPopupTutorial = std::move(finished);
        Service<ProfileManager>().createMe(profile);
    }
    void Play(PopupTutorialMgr::PopupTutorialType tutorial) {
        tutorials.StartLesson(tutorial);
        while (!tutorials.IsFinish()) tutorials.NextStep();
    }

    PopupTutorialMgr& tutorials = Service<PopupTutorialMgr>();
    std::vector<int32_t> shownSteps;
    std::vector<std::string> sentRequests;
    int unlockCount = 0;
    Subscription stepSubscription, unlockSubscription;
};

TEST_F(PopupTutorials, ShowTheirStepsInOrder) {
    Play(CoupleTutorial);
    Play(RerollTutorail);
    EXPECT_THAT(shownSteps, ElementsAre(2, 5, 9, 11));
    EXPECT_EQ(unlockCount, 2) << "each tutorial unlocks the controls at its end";
}

TEST_F(PopupTutorials, CanNotBeRepeated) {
    Play(CoupleTutorial);
    EXPECT_TRUE(tutorials.IsFinish(CoupleTutorial));
    shownSteps.clear();
    tutorials.StartLesson(CoupleTutorial);
    tutorials.ShowCurrentTutorialUi(CoupleTutorial);
    EXPECT_THAT(shownSteps, testing::IsEmpty());
}

TEST_F(PopupTutorials, BreedingHasItsOwnHandler) {
    tutorials.StartLesson(CoupleTutorial);
    EXPECT_NE(dynamic_cast<TutorialCoupleHandler*>(tutorials.CurrentHandler()), nullptr);
}

TEST_F(PopupTutorials, BreedingContinuesWithTheEgg) {
    Play(CoupleTutorial);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    EXPECT_THAT(sentRequests, testing::IsEmpty());

    Play(RerollTutorail);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    EXPECT_THAT(sentRequests,
                ElementsAre(R"(kPetAdvCoupleTutorialRequest {"advId":3,"type":1501})"));
}

TEST_F(PopupTutorials, AreFinishedIfTheyHaveNoSteps) {
    EXPECT_TRUE(tutorials.IsFinish(UseLpPotion));
    tutorials.StartLesson(UseLpPotion);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    EXPECT_THAT(shownSteps, testing::IsEmpty());
}

TEST_F(PopupTutorials, DoNotStartWithoutUserInterface) {
    stepSubscription = {};
    tutorials.StartLesson(CoupleTutorial);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
}

TEST_F(PopupTutorials, EndAtLogin) {
    tutorials.StartLesson(CoupleTutorial);
    tutorials.NextStep();
    SignIn();
    EXPECT_EQ(unlockCount, 1);
    EXPECT_TRUE(tutorials.IsFinish());
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    EXPECT_EQ(tutorials.GetCurrentStep(), 1);
}

TEST_F(PopupTutorials, AreNotRepeatedAfterLogin) {
    SignIn({static_cast<int32_t>(CoupleTutorial)});
    tutorials.StartLesson(CoupleTutorial);
    tutorials.StartLesson(RerollTutorail);
    EXPECT_THAT(shownSteps, ElementsAre(11));
}

TEST_F(GameWithData, EachPopupTutorialStepHasTargetOrText) {
    // Missing targets are found.
    EXPECT_EQ(FindMissingPathPart("UIHolder/GameCoupleLayer/Container/Nobody"), "Nobody");
    EXPECT_EQ(FindMissingPathPart("NoHUD/Bg"), "NoHUD");

    int targetCount = 0;
    for (const TutorialData& row : Service<StaticDataContainer>().PopupTutorialData()) {
        SCOPED_TRACE(row.id);
        if (row.objectPath.empty()) {
            const std::string key = "popuptutorial/text/" + std::to_string(row.id);
            EXPECT_NE(LanguageMgr::getText(key), key);
        } else {
            EXPECT_EQ(FindMissingPathPart(row.objectPath), "") << row.objectPath;
            ++targetCount;
        }
    }
    EXPECT_GT(targetCount, 0);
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
    /// Opens the screen with the creature's details, and waits for its tutorial.
    void ShowCreature(const std::shared_ptr<Ruvo>& ruvo) {
        constexpr bool isPreview = false;
        Def::PushCharacterInfoLayer(SceneManager::Instance().getScene()->GetUIHolder(), ruvo, {},
                                    isPreview);
        app.RunFor(2);
    }
    void CompleteStep() {
        const TutorialData step = tutorials.GetCurrentTutorialData();
        const std::string& path = step.objectPath;
        SCOPED_TRACE(std::to_string(step.id) + " " + path);
        const int32_t previousStep = tutorials.GetCurrentStep();
        if (!path.empty()) {
            RunUntil([&] { return tutorials.FindTargetObj(); });
            app.RunFor(0.5);
        }
        path.empty() ? tutorials.NextStep() : finger.Tap(path);
        app.RunFor(0.5);
        EXPECT_EQ(tutorials.GetCurrentStep(), previousStep + 1);
    }
    void CompleteAllSteps() {
        while (!tutorials.IsFinish() && !HasFailure()) CompleteStep();
    }

    PopupTutorialMgr& tutorials = Service<PopupTutorialMgr>();
};

TEST_F(PopupTutorialPlayer, FirstBreedingIsGuidedAndFree) {
    StartGame();
    const int32_t coins = Me().Money();
    const int32_t gems = Me().Gems();
    const int32_t ruvoCount = Me().Ruvos().GetCount();
    const auto missions = Me().Quests().getDailyQuests();
    const auto mission = std::ranges::find(missions, QuestType::couple, &Quest::Type);
    ASSERT_NE(mission, missions.end());
    const int32_t initialProgress = (*mission)->Current();
    const auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    int framesWithoutHighlight = 0;
    const auto subscription = app.Subscribe(host::FramePhase::Drawing, [&] {
        const host::Node* const tutorialUi = Service<host::Scenes>().FindNodeByPath("TutorialUi");
        if (ObjectExists("RuvoSelectHUD") && tutorialUi->Get<host::CanvasGroup>()->Alpha() == 0) {
            ++framesWithoutHighlight;
        }
    });

    // When the player selects the first parent, only the highlighted creature can be tapped.
    constexpr int32_t selectFirstParent = 13;
    while (tutorials.GetCurrentTutorialData().id < selectFirstParent && !HasFailure())
        CompleteStep();
    app.RunFor(0.5);
    finger.Tap("RuvoSelectHUD/Bg/Content/Container/UI_GridView/Content/1");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.RunFor(0.5);
    EXPECT_EQ(tutorials.GetCurrentTutorialData().id, selectFirstParent);

    CompleteAllSteps();
    EXPECT_EQ(framesWithoutHighlight, 0) << "the highlight appears together with the list";
    RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });
    EXPECT_EQ(Me().Ruvos().GetCount(), ruvoCount + 1);

    // After the cutscene, another tutorial explains what to do with the egg.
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
    const RuvoList tiredRuvos =
        Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) { return ruvo.LP() == 0; });
    ASSERT_EQ(tiredRuvos.size(), 1);
    ShowCreature(tiredRuvos[0]);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    CompleteAllSteps();
    RunUntil([&] { return tiredRuvos[0]->LP() > 0; });
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    RunUntil([&] { return !game.ServerAccount().profile.finishPopupTutorial->empty(); });
    EXPECT_THAT(*game.ServerAccount().profile.finishPopupTutorial,
                ElementsAre(static_cast<int32_t>(UseLpPotion)));
}

TEST_F(PopupTutorialPlayer, FreePotionIsOfferedOnlyOnce) {
    StartGame([](practice::Account& account) {
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 0;
        account.profile.inventory->clear();
        account.AddItem(practice::MakeItem(Def::LpPotion, 1, account.Id()));
    });
    const RuvoList tiredRuvos = Me().Ruvos().GetAllRuvo();
    // This popup also opens before a battle, where there are no tutorials.
    Def::PushUseLpPotionHUD(*tiredRuvos[0]);
    app.RunFor(0.5);
    finger.Tap("UseLpPotionHUD/Bg/Content/ItemList/Item/Btn");
    RunUntil([&] { return tiredRuvos[0]->LP() > 0; });
    EXPECT_EQ(Me().GetQuantity(Def::LpPotion), 1)
        << "a free potion was used instead of the player's own";

    ShowCreature(tiredRuvos[1]);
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
    void ConfirmMessage() { Tap("TroviHUD/Bg/Buttons/BtnConfirm", 2); }
    /// Leaves the breeding screen, and checks that the town reacts to taps.
    void ExpectResponsiveTown() {
        EXPECT_FALSE(IsInTutorial());
        Tap(closeButton, 4);
        ASSERT_EQ(Current(), Def::HomeDefaultLayer);
        const auto& castle = *Service<host::Scenes>()
                                  .FindNodeByPath("Home/Town/Buildings/castle")
                                  ->Get<SceneHitObject>();
        const auto& camera = MenuScene3D::Instance().Raycaster().GetCamera();
        finger.Tap(Vector2(camera.WorldToScreen(castle.AimPoint())));
        app.RunFor(4);
        EXPECT_NE(Current(), Def::HomeDefaultLayer);
    }

    /// The button that closes the breeding screen.
    static constexpr const char* closeButton = "UIHolder/GameCoupleLayer/AnimatedTitle/BtnClose";
};

TEST_F(PopupTutorialPlayerAtHome, TutorialUnlocksAllControlsAtEnd) {
    StartGame();
    OpenBreedingScreen();
    // The breeding tutorial, and the one about the new egg.
    FollowTutorialHand();
    FollowTutorialHand();
    // A server may send the egg again when its tutorial ends.
    onSocketCouplePopupTutorialResponse({Me().Ruvos().GetAllRuvo(), {}});
    KeepEgg();
    ExpectResponsiveTown();
}

TEST_F(PopupTutorialPlayerAtHome, RejectedRequestUnlocksAllControls) {
    StartGame();
    std::set remainingTypes{C2SPetAdvCoupleTutorialRequest::TYPE};
    RejectOnce(remainingTypes);
    OpenBreedingScreen();
    FollowTutorialHand();
    RunUntil([] { return ObjectExists("TroviHUD/Bg/Buttons/BtnConfirm"); });
    app.RunFor(1);
    ConfirmMessage();
    ExpectResponsiveTown();
}

TEST_F(PopupTutorialPlayerAtHome, CoveringPopupsCanBeClosed) {
    StartGame();
    const struct {
        std::function<void()> open;
        std::string popupCloseButton;
    } popups[] = {
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/BtnChating"); },
         "Home/TopUIHolder/ChatingCanvas/Bg/BtnHide"},
        {[&] { finger.Tap("UIHolder/HomeDefaultLayer/Shield"); }, "ShieldHUD/Bg/BtnCloseHUD"},
        {onSocketBroadcastInvitation, "RealtimeInviteHUD/Bg/Buttons/BtnNo"}};
    for (const auto& [open, popupCloseButton] : popups) {
        SCOPED_TRACE(popupCloseButton);
        // The popup opens while the camera is still moving towards the breeding screen.
        OpenBreedingScreen();
        open();
        app.RunFor(4);
        ASSERT_TRUE(tutorials.IsStartingTutorial());
        EXPECT_FALSE(Newcomer::GetHandPosition()) << "the tutorial waits until the popup is closed";
        Tap(popupCloseButton);
        EXPECT_FALSE(ObjectExists(popupCloseButton));

        Tap(closeButton);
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
    EXPECT_FALSE(IsInTutorial());
    EXPECT_FALSE(ObjectExists("TutorialUi"));

    Tap("UIHolder/ShopLayer/AnimatedTitle/BtnClose", 2);
    EXPECT_TRUE(IsInTutorial());

    // A duel changes the scene in the same way.
    SceneManager::Instance().replaceScene(Def::SceneMainGame2);
    RunUntil([] { return !SceneManager::Instance().IsLoading(); });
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

    // A message about the unfinished egg leads to its tutorial.
    ConfirmMessage();
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "the news must not cover the tutorial";
    FollowTutorialHand();
    KeepEgg();

    Tap(closeButton, 3);
    EXPECT_TRUE(ObjectExists("GameNewsHUD"));
}

}  // namespace
}  // namespace ruvo
