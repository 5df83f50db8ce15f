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
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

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
    EXPECT_THAT(shownSteps, IsEmpty());
}

TEST_F(PopupTutorials, BreedingHasItsOwnHandler) {
    tutorials.StartLesson(CoupleTutorial);
    EXPECT_NE(dynamic_cast<TutorialCoupleHandler*>(tutorials.CurrentHandler()), nullptr);
}

TEST_F(PopupTutorials, BreedingIsReportedAfterEggTutorial) {
    Play(CoupleTutorial);
    EXPECT_TRUE(tutorials.IsStartingTutorial()) << "the tutorial about the egg should follow";
    EXPECT_THAT(sentRequests, IsEmpty());

    Play(RerollTutorail);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    const std::string eggTutorial = std::to_string(static_cast<int32_t>(RerollTutorail));
    EXPECT_THAT(sentRequests, ElementsAre(AllOf(HasSubstr("kPetAdvCoupleTutorialRequest"),
                                                HasSubstr("\"advId\":" + eggTutorial))));
}

TEST_F(PopupTutorials, AreFinishedIfTheyHaveNoSteps) {
    EXPECT_TRUE(tutorials.IsFinish(UseLpPotion));
    tutorials.StartLesson(UseLpPotion);
    EXPECT_FALSE(tutorials.IsStartingTutorial());
    EXPECT_THAT(shownSteps, IsEmpty());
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

TEST_F(GameWithData, FirstMissingPartOfTargetPathIsFound) {
    EXPECT_EQ(FindMissingPathPart("UIHolder/GameCoupleLayer/Container/Nobody/Label"), "Nobody");
    EXPECT_EQ(FindMissingPathPart("NoHUD/Bg"), "NoHUD");
}

TEST_F(GameWithData, EachPopupTutorialStepHasTargetOrText) {
    const auto& steps = Service<StaticDataContainer>().PopupTutorialData();
    ASSERT_NE(steps.begin(), steps.end());
    for (const TutorialData& step : steps) {
        SCOPED_TRACE(step.id);
        const std::string textKey = "popuptutorial/text/" + std::to_string(step.id);
        if (step.objectPath.empty()) {
            EXPECT_NE(LanguageMgr::getText(textKey), textKey);
        } else {
            EXPECT_EQ(FindMissingPathPart(step.objectPath), "") << step.objectPath;
        }
    }
}

/// A fixture that plays popup tutorials in the whole game. It only touches the target of each step.
struct PopupTutorialPlayer : GameWithServer {
    static void PrepareAccount(practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.finishPopupTutorial->clear();
    }
    void StartGame(const PracticeGame::Prepare& prepareAccount = {}) {
        StartGameWithoutTown([&](practice::Account& account) {
            PrepareAccount(account);
            if (prepareAccount) prepareAccount(account);
        });
    }
    /// Starts with a creature that has no life points, and without potions. Returns the creature.
    std::shared_ptr<Ruvo> StartWithTiredCreature() {
        StartGame([](practice::Account& account) {
            account.profile.ruvos->front()->lifePoint = 0;
            account.profile.inventory->clear();
        });
        return Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) { return ruvo.LP() == 0; }).at(0);
    }
    /// Starts with one potion. None of the creatures has life points.
    void StartWithTiredCreaturesAndPotion() {
        StartGame([](practice::Account& account) {
            for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = 0;
            account.profile.inventory->clear();
            account.AddItem(practice::MakeItem(Def::LpPotion, 1, account.Id()));
        });
    }
    /// Uses a potion in the popup that opens before a battle, which has no tutorial.
    void UsePotionBeforeBattle(const Ruvo& ruvo) {
        Def::PushUseLpPotionHUD(ruvo);
        app.RunFor(0.5);
        finger.Tap("UseLpPotionHUD/Bg/Content/ItemList/Item/Btn");
        RunUntil([&] { return ruvo.LP() > 0; });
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
    /// Completes all steps with lower IDs.
    void CompleteStepsBefore(int32_t id) {
        while (tutorials.GetCurrentTutorialData().id < id && !HasFailure()) CompleteStep();
        app.RunFor(0.5);
    }
    /// Breeds a creature as the tutorial shows it. After the cutscene, the egg appears on another
    /// screen, which has a tutorial of its own.
    void CompleteBreedingAndEggTutorial() {
        const auto& breedingScreen = Open<CoupleUILayer>(Def::GameCoupleLayer);
        ASSERT_TRUE(tutorials.IsStartingTutorial());
        CompleteAllSteps();
        RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });
        RunUntil([&] { return !tutorials.IsFinish(); });
        EXPECT_FALSE(breedingScreen.GetNode().IsActiveInHierarchy());
        CompleteAllSteps();
        EXPECT_FALSE(tutorials.IsStartingTutorial());
        RunUntil([&] { return game.ServerAccount().profile.finishPopupTutorial->size() == 2; });
    }

    PopupTutorialMgr& tutorials = Service<PopupTutorialMgr>();
};

TEST_F(PopupTutorialPlayer, FirstBreedingIsFree) {
    StartGame();
    const int32_t coins = Me().Money(), gems = Me().Gems();
    const int32_t creatureCount = Me().Ruvos().GetCount();
    CompleteBreedingAndEggTutorial();
    EXPECT_EQ(Me().Ruvos().GetCount(), creatureCount + 1);
    EXPECT_EQ(Me().Money(), coins);
    EXPECT_EQ(Me().Gems(), gems);
}

TEST_F(PopupTutorialPlayer, FirstBreedingCountsForMission) {
    StartGame();
    const auto missions = Me().Quests().getDailyQuests();
    const auto mission = std::ranges::find(missions, QuestType::couple, &Quest::Type);
    ASSERT_NE(mission, missions.end());
    const int32_t previousProgress = (*mission)->Current();
    CompleteBreedingAndEggTutorial();
    EXPECT_EQ((*mission)->Current(), previousProgress + 1);
}

TEST_F(PopupTutorialPlayer, OnlyHighlightedParentCanBeSelected) {
    StartGame();
    Open<CoupleUILayer>(Def::GameCoupleLayer);
    constexpr int32_t selectFirstParent = 13;
    CompleteStepsBefore(selectFirstParent);
    constexpr const char* otherParent = "RuvoSelectHUD/Bg/Content/Container/UI_GridView/Content/1";
    constexpr const char* cancelButton = "RuvoSelectHUD/Bg/Content/BtnCancel";
    for (const char* const lockedControl : {otherParent, cancelButton}) {
        finger.Tap(lockedControl);
        app.RunFor(0.5);
        EXPECT_TRUE(ObjectExists(lockedControl)) << "the list should stay open";
        EXPECT_EQ(tutorials.GetCurrentTutorialData().id, selectFirstParent) << lockedControl;
    }
    CompleteStep();
}

TEST_F(PopupTutorialPlayer, HighlightAppearsTogetherWithListOfParents) {
    StartGame();
    int framesWithList = 0, framesWithHighlight = 0;
    const auto subscription = app.Subscribe(host::FramePhase::Drawing, [&] {
        if (!ObjectExists("RuvoSelectHUD")) return;
        ++framesWithList;
        const host::Node* const highlight = Service<host::Scenes>().FindNodeByPath("TutorialUi");
        if (highlight && EffectiveAlpha(*highlight) > 0) ++framesWithHighlight;
    });
    Open<CoupleUILayer>(Def::GameCoupleLayer);
    CompleteAllSteps();
    EXPECT_GT(framesWithList, 0);
    EXPECT_EQ(framesWithHighlight, framesWithList);
}

TEST_F(PopupTutorialPlayer, TiredCreatureGetsFreePotion) {
    const auto creature = StartWithTiredCreature();
    ShowCreature(creature);
    EXPECT_TRUE(tutorials.IsStartingTutorial());
    CompleteAllSteps();
    RunUntil([&] { return creature->LP() > 0; });
    EXPECT_FALSE(tutorials.IsStartingTutorial());
}

TEST_F(PopupTutorialPlayer, ServerRemembersCompletedTutorial) {
    ShowCreature(StartWithTiredCreature());
    CompleteAllSteps();
    RunUntil([&] { return !game.ServerAccount().profile.finishPopupTutorial->empty(); });
    EXPECT_THAT(*game.ServerAccount().profile.finishPopupTutorial,
                ElementsAre(static_cast<int32_t>(UseLpPotion)));
}

TEST_F(PopupTutorialPlayer, FirstPotionBeforeBattleIsFree) {
    StartWithTiredCreaturesAndPotion();
    UsePotionBeforeBattle(*Me().Ruvos().GetAllRuvo().at(0));
    EXPECT_EQ(Me().GetQuantity(Def::LpPotion), 1) << "the player's own potion should be kept";
}

TEST_F(PopupTutorialPlayer, PotionUsedBeforeBattleReplacesTutorial) {
    StartWithTiredCreaturesAndPotion();
    const RuvoList tiredRuvos = Me().Ruvos().GetAllRuvo();
    UsePotionBeforeBattle(*tiredRuvos.at(0));
    ShowCreature(tiredRuvos.at(1));
    EXPECT_FALSE(tutorials.IsStartingTutorial());
}

/// A fixture that opens tutorials through the home screen, and taps objects at their screen
/// positions.
struct PopupTutorialPlayerAtHome : PopupTutorialPlayer {
    void StartGame() { GameWithServer::StartGame(PrepareAccount); }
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
    /// Breeds a creature, and signs in again before the tutorial about the new egg.
    void ReconnectBeforeEggTutorial() {
        OpenBreedingScreen();
        FollowTutorialHand();
        RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });
        NewsManager::Instance().IsShowDidToday = false;
        game.RestartServerAndLogIn();
    }
    void KeepEgg() {
        RunUntil([] { return ObjectExists("GotItemHUD") && !ObjectExists("LoadingHUD"); });
        app.RunFor(1);
        Tap("GotItemHUD/Bg/Buttons/BtnRight", 2);
    }
    void ConfirmMessage() {
        RunUntil([] { return ObjectExists("TroviHUD/Bg/Buttons/BtnConfirm"); });
        app.RunFor(1);
        Tap("TroviHUD/Bg/Buttons/BtnConfirm", 2);
    }
    /// Checks that the breeding tutorial waits for a popup that has opened in front of it, and
    /// continues when the popup is closed.
    void ExpectWaitingUntilClosed(const std::string& popupCloseButton) {
        app.RunFor(4);
        ASSERT_TRUE(ObjectExists(popupCloseButton));
        EXPECT_TRUE(tutorials.IsStartingTutorial());
        EXPECT_FALSE(Newcomer::GetHandPosition());
        Tap(popupCloseButton);
        EXPECT_FALSE(ObjectExists(popupCloseButton));
        ExpectTapToAdvanceTutorial();
    }
    /// Checks that the tutorial is in front of the breeding screen, and receives its taps.
    void ExpectTapToAdvanceTutorial() {
        const int32_t previousStep = tutorials.GetCurrentStep();
        Tap(closeButton);
        EXPECT_TRUE(ObjectExists("UIHolder/GameCoupleLayer"));
        EXPECT_EQ(tutorials.GetCurrentStep(), previousStep + 1);
    }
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

TEST_F(PopupTutorialPlayerAtHome, RepeatedEggDoesNotLockControls) {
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
    RejectOnce({C2SPetAdvCoupleTutorialRequest::TYPE});
    OpenBreedingScreen();
    FollowTutorialHand();
    ConfirmMessage();
    ExpectResponsiveTown();
}

// In these tests, a popup opens while the camera is still moving towards the breeding screen.

TEST_F(PopupTutorialPlayerAtHome, TutorialWaitsForChat) {
    StartGame();
    OpenBreedingScreen();
    finger.Tap("UIHolder/HomeDefaultLayer/BtnChating");
    ExpectWaitingUntilClosed("Home/TopUIHolder/ChatingCanvas/Bg/BtnHide");
}

TEST_F(PopupTutorialPlayerAtHome, TutorialWaitsForShieldPopup) {
    StartGame();
    OpenBreedingScreen();
    finger.Tap("UIHolder/HomeDefaultLayer/Shield");
    ExpectWaitingUntilClosed("ShieldHUD/Bg/BtnCloseHUD");
}

TEST_F(PopupTutorialPlayerAtHome, TutorialWaitsForInvitation) {
    StartGame();
    OpenBreedingScreen();
    onSocketBroadcastInvitation();
    ExpectWaitingUntilClosed("RealtimeInviteHUD/Bg/Buttons/BtnNo");
}

TEST_F(PopupTutorialPlayerAtHome, InterruptedTutorialStartsAgain) {
    StartGame();
    OpenBreedingScreen();
    RunUntil([&] { return !tutorials.IsFinish(); });
    app.RunFor(1);
    EXPECT_TRUE(ObjectExists("TutorialUi"));
    // A link in the news can open another screen at any time.
    Open<UIBaseView>(Def::ShopLayer);
    EXPECT_FALSE(IsInTutorial());
    EXPECT_FALSE(ObjectExists("TutorialUi"));

    Tap("UIHolder/ShopLayer/AnimatedTitle/BtnClose", 2);
    EXPECT_TRUE(IsInTutorial());
}

TEST_F(PopupTutorialPlayerAtHome, TutorialEndsWhenDuelStarts) {
    StartGame();
    OpenBreedingScreen();
    RunUntil([&] { return !tutorials.IsFinish(); });
    SceneManager::Instance().replaceScene(Def::SceneMainGame2);
    RunUntil([] { return !SceneManager::Instance().IsLoading(); });
    EXPECT_FALSE(IsInTutorial());
}

TEST_F(PopupTutorialPlayerAtHome, UnfinishedEggTutorialComesBeforeNews) {
    StartGame();
    ReconnectBeforeEggTutorial();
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
