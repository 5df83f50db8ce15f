#include <gmock/gmock.h>

#include <random>

#include "app/MainApplication.h"
#include "app/waiting/Components.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "economy/breeding/CoupleUILayer.h"
#include "economy/breeding/RerollEggUILayer.h"
#include "economy/breeding/waiting/CoupleReplaceEnv.h"
#include "economy/hatching/HatchUILayer.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/OfflineGame.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::SizeIs;

// Paths within the current screen
const std::string leftParentButton = "Container/ParentL/UIButton",
                  rightParentButton = "Container/ParentR/UIButton",
                  dial = "Container/PetChooseType/UIButton",
                  dialText = "Container/PetChooseType/Meaning/Text",
                  secondSkill = "Container/SkillGroup/1",
                  defence = "Container/EggGroup/RuvoDetail/Basic/Attribute/DEF",
                  breedButton = "Container/CostGroup/btnConfirm",
                  cancelButton = "Container/CostGroup/btnCancel",
                  rerollButton = "Container/FunctionGroup/Reroll/btnConfirm",
                  rerollPrice = "Container/FunctionGroup/Reroll/txtCost",
                  rerollsLeft = "Container/FunctionGroup/Reroll/RerollLabel",
                  revealButton = "Container/FunctionGroup/ADS/btnConfirm",
                  acceptButton = "Container/btnConfirm",
                  firstNest = "Container/Locator0/EggSlotCell/UIButton",
                  secondNest = "Container/Locator1/EggSlotCell/UIButton";

UIHolder& GetScreenHolder() {
    return SceneManager::Instance().getScene()->GetUIHolder();
}
bool IsScreenShown(std::string_view screen) {
    const UIHolder& screens = GetScreenHolder();
    return screens.Current() && screens.Current()->GetNode().Name() == screen &&
           !screens.IsAnimating();
}
const UIText& GetLabel(const std::string& path) {
    return *FindInScreen(path).Get<UIText>();
}

/// Opens the creature picker with the given button, and reports `ruvo` as the selected creature
/// without tapping it.
void SelectWith(const std::string& button, const std::shared_ptr<Ruvo>& ruvo) {
    TapInScreen(button);
    TapAndWait("RuvoSelectHUD/Bg/Content/BtnCancel");
    dynamic_cast<IRuvoSelect&>(*GetScreenHolder().Current()).OnRuvoSelectChanged(ruvo);
}
/// Selects two parents of different species.
void SelectParents() {
    const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
    SelectWith(leftParentButton, ruvos.at(0));
    SelectWith(rightParentButton, ruvos.at(5));
}
/// Selects two parents, gives priority to the left one, and locks one of its skills.
void SelectParentsAndSkill() {
    SelectParents();
    TapInScreen(dial);
    TapInScreen(secondSkill);
}
void Breed() {
    TapInScreen(breedButton);
    TapPopupButton("BtnYes");
}

/// Lets each reroll cost 100 gems for a preferred parent, 20 for a locked skill, and 3 for a locked
/// attribute.
void SetRerollPrices() {
    Service<StaticDataContainer>().Replace(ReadStaticData({{"RerollGemFee_factor", 1},
                                                           {"CoupleGemFee_ruvokeep", 100},
                                                           {"CoupleGemFee_skillkeep_each", 20},
                                                           {"CoupleGemFee_statkeep_each", 3}}));
}

/// A fixture that shows the breeding screen without a server.
struct BreedingScreen : OfflineGame {
    BreedingScreen() {
        using enum Def::ItemCategory;
        Me().UpdateItems({{Def::DNAStone, DNAStone, 1},
                          {Def::SkillStone, SkillStone, 1},
                          {Def::AttrStone, AttrStone, 1}});
        Open(Def::GameCoupleLayer);
    }
    static std::string CountLockedSkills() {
        return GetLabel("Container/CostGroup/SkillLock/txtCurrency").GetText();
    }
    static void SetMaxLifePoints(Ruvo& ruvo, int32_t count) {
        RuvoValues values = ruvo.Values();
        values.maxLifePoint = count;
        ruvo.UpdateRuvo(values);
    }
    /// Simulates the server's response to a breeding request.
    static void ReceiveEgg() {
        constexpr int32_t anySpecies = 2;
        const std::string uid = "egg";
        Me().Ruvos().updateRuvos({CreateRuvo(uid, anySpecies, RuvoStatus::kLocateEgg)});
        Service<ServerLink>().pendingRequests = {};
        NotificationHelper::Instance().notice(NotificationDef::kEventOnCoupleSuccess, uid);
    }
    void BreedAndReceiveEgg() {
        SelectParents();
        Breed();
        ReceiveEgg();
    }
    /// Breeds an egg, and waits for the end of the cutscene that introduces it.
    void BreedAndWatchCutscene() {
        bool hasEnded = false;
        const Subscription subscription = NotificationHelper::Instance().On(
            NotificationDef::kEventOnCoupleCutSceneEnd, [&] { hasEnded = true; });
        BreedAndReceiveEgg();
        RunUntil([&] { return hasEnded; });
    }
    /// Tries to breed another egg, and to select another parent.
    void ExpectTapsIgnored() {
        for (const std::string& button : {breedButton, leftParentButton}) {
            finger.TapImmediately(host::Finger::GetCenter(FindInScreen(button)));
        }
        EXPECT_FALSE(ObjectExists("TroviHUD")) << "the player should not breed another egg";
        EXPECT_FALSE(ObjectExists("RuvoSelectHUD")) << "the parents should not change";
    }
    void TapRepeatedly(Vector2 position, double seconds) {
        const double end = clock.Time() + seconds;
        while (clock.Time() < end) {
            finger.TapImmediately(position);
            app.RunFor(0.2);
        }
    }
    bool IsAccepted() const {
        return std::ranges::count(sentRequests, "C2SCoupleAttributeConfirmRequest") > 0;
    }

    const host::Clock& clock = Service<host::Clock>();
};

TEST_F(BreedingScreen, CreatureCannotBeBothParents) {
    const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
    const auto& button = *FindInScreen(breedButton).Get<UIButton>();
    SelectWith(leftParentButton, ruvos.at(0));
    SelectWith(rightParentButton, ruvos.at(0));
    EXPECT_FALSE(button.IsInteractable());

    SelectWith(leftParentButton, ruvos.at(1));
    EXPECT_TRUE(button.IsInteractable());
}

TEST_F(BreedingScreen, ShowsLifePointsOfSelectedParent) {
    const auto parent = Me().Ruvos().GetAllRuvo().at(0);
    SetMaxLifePoints(*parent, 2);
    parent->ChangeLP(1);
    SelectWith(leftParentButton, parent);
    EXPECT_EQ(GetLabel("Container/ParentL/LP/txtValue").GetText(), "1 / 2");
}

TEST_F(BreedingScreen, SelectingSameParentAgainKeepsLockedSkill) {
    SelectParentsAndSkill();
    EXPECT_EQ(CountLockedSkills(), "1");

    SelectWith(leftParentButton, Me().Ruvos().GetAllRuvo().at(0));
    EXPECT_EQ(CountLockedSkills(), "1");
}

TEST_F(BreedingScreen, TurningDialUnlocksSkill) {
    SelectParentsAndSkill();
    EXPECT_EQ(CountLockedSkills(), "1");

    TapInScreen(dial);
    EXPECT_EQ(CountLockedSkills(), "0");
}

TEST_F(BreedingScreen, DialTurnsWithEachQuickTap) {
    SelectParents();
    EXPECT_EQ(GetLabel(dialText).GetText(), LanguageMgr::getText("couple/luck"));

    // The first tap gives priority to the left parent.
    const Vector2 dialCenter = host::Finger::GetCenter(FindInScreen(dial));
    finger.TapImmediately(dialCenter);
    finger.TapImmediately(dialCenter);
    EXPECT_EQ(GetLabel(dialText).GetText(), LanguageMgr::getText("couple/rightParent"));
}

TEST_F(BreedingScreen, ParentsNeedTwoLifePoints) {
    SelectParents();
    Ruvo& parent = *Me().Ruvos().GetAllRuvo().at(0);
    // Each egg permanently costs its parents a life point.
    SetMaxLifePoints(parent, 1);
    TapInScreen(breedButton);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("popup/couple/LP/zero"));
    TapPopupButton("BtnConfirm");

    SetMaxLifePoints(parent, 2);
    TapInScreen(breedButton);
    EXPECT_THAT(GetPopupText(), testing::StartsWith(LanguageMgr::getText("couple/confirm")));
}

TEST_F(BreedingScreen, EggNeedsFreePlaceInCastle) {
    SelectParents();
    Me().Ruvos().SetCapacity(Me().Ruvos().GetCount());
    TapInScreen(breedButton);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("common/inventoryFull"));
}

TEST_F(BreedingScreen, PriceIsRedIfCoinsAreMissing) {
    const UIText& price = GetLabel(breedButton + "/Label");
    Me().SetMoney(500);
    SelectParents();
    EXPECT_EQ(price.GetText(), "500");
    EXPECT_EQ(price.GetColor(), host::white);

    TapInScreen(cancelButton);
    Me().SetMoney(499);
    SelectParents();
    EXPECT_EQ(price.GetColor(), Def::warningColor);
}

TEST_F(BreedingScreen, IgnoresTapsWhileRequestIsPending) {
    SelectParents();
    Breed();
    ExpectTapsIgnored();
}

TEST_F(BreedingScreen, IgnoresTapsWhileCutsceneLoads) {
    BreedAndReceiveEgg();
    RunUntil([] { return SceneManager::Instance().IsLoading(); });
    ExpectTapsIgnored();
}

TEST_F(BreedingScreen, RepeatedResponseDoesNotRepeatCutscene) {
    BreedAndWatchCutscene();
    RunUntil([] { return !SceneManager::Instance().IsCutSceneOpen(); });
    // The response to a breeding tutorial may contain the same egg again.
    ReceiveEgg();
    app.RunFor(0.5);
    EXPECT_FALSE(SceneManager::Instance().IsLoading());
    EXPECT_FALSE(SceneManager::Instance().IsCutSceneOpen());
}

TEST_F(BreedingScreen, ContinuedTappingAfterCutsceneIsIgnoredForOneSecond) {
    BreedAndWatchCutscene();
    const Vector2 button = host::Finger::GetCenter(FindInScreen(acceptButton));
    TapRepeatedly(button, 0.8);
    EXPECT_FALSE(IsAccepted());
    TapRepeatedly(button, 0.5);
    EXPECT_TRUE(IsAccepted());
}

TEST_F(BreedingScreen, RestingFingerDoesNotCountAsTapping) {
    BreedAndWatchCutscene();
    const Vector2 screenEdge(2, 600);
    host::Finger(2).Press(screenEdge);
    // Without taps, the screen ignores input for only half a second.
    app.RunFor(0.6);
    finger.TapImmediately(host::Finger::GetCenter(FindInScreen(acceptButton)));
    EXPECT_TRUE(IsAccepted());
}

TEST_F(BreedingScreen, RerollPriceIncludesEachChoiceForEgg) {
    SetRerollPrices();
    SelectParentsAndSkill();
    TapInScreen(defence);
    Breed();
    ReceiveEgg();
    RunUntil([] { return IsScreenShown(Def::GameRerollEggLayer); });
    EXPECT_EQ(GetLabel(rerollPrice).GetText(), "123")
        << "100 for the preferred parent, 20 for the skill, and 3 for the attribute";
}

/// A fixture with the screen on which the player rerolls and accepts an egg, without a server.
struct UnfinishedEggScreen : OfflineGame {
    UnfinishedEggScreen() {
        constexpr int32_t anySpecies = 2;
        egg.uid = "egg";
        Me().Ruvos().updateRuvos({CreateRuvo(egg.uid, anySpecies, RuvoStatus::kLocateEgg)});
    }
    void OpenEgg(bool isCutscenePlaying = false) {
        Me().SetLastCoupleRecord(egg);
        RerollEggUILayer::OpenForUnfinishedEgg(GetScreenHolder(), !isCutscenePlaying);
        app.RunFor(1);
    }
    /// Chooses to watch an advert that reveals the egg's attributes.
    void WatchAdvert(AdsResult result) {
        TapInScreen(revealButton);
        NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, result);
        // Closes the loading popup, which would otherwise wait for an advert network.
        HUDController::DismissLoadingHUD();
        app.RunFor(0.5);
    }

    UnfinishedEgg egg;
};

TEST_F(UnfinishedEggScreen, RejectsRerollsBeyondLimit) {
    egg.rerollCount = 0;
    OpenEgg();
    TapInScreen(rerollButton);
    EXPECT_FALSE(HUDController::Instance().AnyAlert()) << "the game should not offer a reroll";
}

TEST_F(UnfinishedEggScreen, RerollPriceIsRedIfGemsAreMissing) {
    OpenEgg();
    const UIText& price = GetLabel(rerollPrice);
    EXPECT_EQ(price.GetText(), "5");
    Me().SetGems(5);
    EXPECT_EQ(price.GetColor(), host::white);
    Me().SetGems(4);
    EXPECT_EQ(price.GetColor(), Def::warningColor);
}

TEST_F(UnfinishedEggScreen, OnlyWatchedAdvertRevealsAttributes) {
    OpenEgg();
    WatchAdvert(AdsResult::Skipped);
    EXPECT_THAT(sentRequests, IsEmpty());
    WatchAdvert(AdsResult::Finish);
    EXPECT_THAT(sentRequests, ElementsAre("C2SCoupleViewAttribueRequest"));
}

TEST_F(UnfinishedEggScreen, BackButtonDoesNotLeaveEgg) {
    OpenEgg();
    EXPECT_TRUE(GetScreenHolder().Current()->OnBackPressed())
        << "the screen should handle the button itself";
}

TEST_F(UnfinishedEggScreen, EggCanBeAcceptedIfCutsceneFails) {
    // The screen expects a cutscene, but none is open.
    constexpr bool hasCutscene = true;
    OpenEgg(hasCutscene);
    TapInScreen(acceptButton);
    EXPECT_THAT(sentRequests, ElementsAre("C2SCoupleAttributeConfirmRequest"));
}

/// A fixture for breeding and hatching with a server.
struct Breeding : GameWithServer {
    /// Adds just enough resources for one egg. Each creature can only breed once.
    static void AddResourcesForOneEgg(practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.money = 1250;
        account.profile.ruvoCapacity = static_cast<int32_t>(account.profile.ruvos->size()) + 1;
        for (auto& ruvo : *account.profile.ruvos) {
            ruvo->maxLifePoint = 2;
            ruvo->lifePoint = 1;
        }
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
            account.AddItem(practice::MakeItem(stone, 1, account.Id()));
        }
    }
    /// Adds an egg of the best grade, which becomes the player's last creature.
    static MPRuvoStruct& AddEgg(practice::Account& account, RuvoStatus status) {
        constexpr int32_t anySpecies = 2;
        auto& egg = account.profile.ruvos->emplace_back(
            practice::MakeRuvo(anySpecies, account.Id(), status));
        practice::SetAttributeShifts(*egg, practice::GetScaledMaxShifts(anySpecies, 1));
        return *egg;
    }
    /// Starts the game with an egg that has taken the last free place in the castle.
    std::shared_ptr<Ruvo> StartWithEgg(RuvoStatus status, int64_t secondsUntilHatching = 0) {
        StartGameWithoutTown([=](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddEgg(account, status).hatchTime = practice::Now() + secondsUntilHatching;
            account.profile.ruvoCapacity = static_cast<int32_t>(account.profile.ruvos->size());
        });
        return Me().Ruvos().GetAllRuvo().back();
    }
    /// Starts the game with an egg that the player has bred, but not accepted yet. It can be
    /// rerolled once more. The player preferred a parent, and locked an attribute.
    void StartWithUnfinishedEgg() {
        StartGameWithoutTown([](practice::Account& account) {
            AddWeeksOfProgress(account);
            constexpr int32_t hp = 0, attack = 1, defence = 2, shift = 31;
            constexpr int32_t leftParent = 0, rightParent = 1, preferLeftParent = -50;
            MPLastCoupleRecord record;
            record.ruvoUID = AddEgg(account, RuvoStatus::kLocateEgg).uid;
            record.rerollCount = 1;
            record.inheritUV = {{MPLastCoupleRecordInheritUV{hp, shift, leftParent},
                                 MPLastCoupleRecordInheritUV{attack, shift, rightParent}}};
            record.keepSkills.emplace();
            record.keepUVs = std::vector{defence};
            record.trend = preferLeftParent;
            account.profile.lastCoupleRecord = record;
        });
        RerollEggUILayer::OpenForUnfinishedEgg(GetScreenHolder(), true);
        WaitForScreen(Def::GameRerollEggLayer);
        app.RunFor(0.5);
    }

    void WaitForScreen(std::string_view screen,
                       std::source_location location = std::source_location::current()) {
        RunUntil([&] { return IsScreenShown(screen); }, location);
    }
    template <class Popup>
    void WaitForPopup(std::source_location location = std::source_location::current()) {
        RunUntil([] { return HUDController::Instance().findHUD<Popup>() != nullptr; }, location);
        app.RunFor(0.5);
    }
    /// Opens the breeding screen, and makes the choices of `SelectParentsAndSkill`.
    void PrepareBreeding() {
        Open<CoupleUILayer>(Def::GameCoupleLayer);
        SelectParentsAndSkill();
    }
    /// Leaves the breeding screen for a battle, and returns home.
    void VisitBattle() {
        for (const auto scene : {Def::SceneMainGame2, Def::SceneHome}) {
            SceneManager::Instance().replaceScene(scene);
            RunUntil([] { return !SceneManager::Instance().IsLoading(); });
        }
    }
    void WaitForCutscene() {
        RunUntil([] { return !SceneManager::Instance().IsCutSceneOpen(); });
        app.RunFor(0.5);
    }
    void TapGemBoost() { finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem"); }
    void WaitForStatus(const Ruvo& egg, RuvoStatus status) {
        RunUntil([&] { return egg.Status() == status; });
        app.RunFor(0.2);
    }
    static bool IsReady(const Ruvo& egg) {
        return egg.HatchTimeStamp() <= Service<ServerTime>().NowTicks();
    }
    void WaitUntilReady(const Ruvo& egg) {
        RunUntil([&] { return IsReady(egg); });
        app.RunFor(0.2);
    }
    /// Waits for the screen that introduces the hatched creature, and closes it.
    void MeetNewCreature() {
        RunUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
        app.RunFor(4);
        finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
        app.RunFor(0.5);
    }
};

TEST_F(Breeding, EggCostsCoinsGemsAndLifePoint) {
    Service<StaticDataContainer>().Replace(ReadStaticDataWithLockCosts());
    StartGameWithoutTown(AddResourcesForOneEgg);
    PrepareBreeding();
    TapInScreen(defence);
    const Ruvo& parent = *Me().Ruvos().GetAllRuvo().front();
    const int32_t coins = Me().Money(), gems = Me().Gems();
    ASSERT_EQ(parent.MaxLP(), 2);

    Breed();
    WaitForScreen(Def::GameRerollEggLayer);
    EXPECT_EQ(Me().Money(), coins - 1250)
        << "500, and 250 each for the preferred parent, the skill and the attribute";
    EXPECT_EQ(Me().Gems(), gems - 10) << "5 each for the skill and the attribute";
    EXPECT_EQ(parent.MaxLP(), 1);
}

TEST_F(Breeding, BackButtonIsIgnoredWhileCutsceneLoads) {
    StartGame(AddResourcesForOneEgg);
    PrepareBreeding();
    Breed();
    RunUntil([] { return SceneManager::Instance().IsLoading(); });
    MainApplication::Instance().OnBackPressed();
    app.AdvanceFrame();
    EXPECT_TRUE(SceneManager::Instance().IsLoading());
    EXPECT_TRUE(IsScreenShown(Def::GameCoupleLayer));
    WaitForScreen(Def::GameRerollEggLayer);
}

TEST_F(Breeding, ServerStoresEggWithLockedAttribute) {
    StartGameWithoutTown(AddResourcesForOneEgg);
    const int32_t ruvoCount = Me().Ruvos().GetCount();
    PrepareBreeding();
    TapInScreen(defence);
    Breed();
    WaitForScreen(Def::GameRerollEggLayer);

    const MPProfile profile = game.ServerAccount().profile;
    EXPECT_EQ(std::ssize(*profile.ruvos), ruvoCount + 1);
    ASSERT_TRUE(profile.lastCoupleRecord);
    constexpr int32_t defenceIndex = 2;
    EXPECT_EQ(profile.lastCoupleRecord->keepUVs, std::vector{defenceIndex});
}

TEST_F(Breeding, RerollIsPaidFor) {
    SetRerollPrices();
    StartWithUnfinishedEgg();
    const int32_t gems = Me().Gems();
    EXPECT_THAT(GetLabel(rerollsLeft).GetText(), EndsWith("1/3"));

    TapInScreen(rerollButton);
    TapPopupButton("BtnYes");
    RunUntil([] { return GetLabel(rerollsLeft).GetText().ends_with("0/3"); });
    EXPECT_EQ(Me().Gems(), gems - 103) << "100 for the preferred parent, and 3 for the attribute";
}

TEST_F(Breeding, AcceptedEggCanBeTakenToHatchery) {
    StartWithUnfinishedEgg();
    TapInScreen(acceptButton);
    WaitForPopup<GotItemHUD>();
    EXPECT_EQ(game.ServerAccount().profile.lastCoupleRecord, std::nullopt);

    finger.Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    WaitForScreen(Def::GameHatchLayer);
}

TEST_F(Breeding, EggIsPlacedInTappedNest) {
    const auto egg = StartWithEgg(RuvoStatus::kLocateEgg);
    Open<HatchUILayer>(Def::GameHatchLayer);
    SelectWith(secondNest, egg);
    WaitForStatus(*egg, RuvoStatus::kLocateHatch);
    EXPECT_EQ(GetLabel("Container/Locator1/EggSlotCell/TitleBG/Text").GetText(),
              Def::GetEggName(egg->FindEggRate()));
}

TEST_F(Breeding, PlayerCanPayGemsToMakeEggReady) {
    const auto egg = StartWithEgg(RuvoStatus::kLocateHatch, practice::secondsPerHour);
    Open<HatchUILayer>(Def::GameHatchLayer);
    const int32_t gems = Me().Gems();
    EXPECT_FALSE(IsReady(*egg));
    TapInScreen(firstNest);
    TapGemBoost();
    WaitUntilReady(*egg);
    EXPECT_LT(Me().Gems(), gems);
}

TEST_F(Breeding, TappedEggHatchesIfItIsReady) {
    const auto egg = StartWithEgg(RuvoStatus::kLocateHatch);
    Open<HatchUILayer>(Def::GameHatchLayer);
    TapInScreen(firstNest);
    MeetNewCreature();
    constexpr RuvoStatus atHome = RuvoStatus::kLocateUnknown;
    EXPECT_EQ(egg->Status(), atHome);
    EXPECT_EQ(Current(), Def::GameHatchLayer);
}

/// Adds a seventh chapter to the tutorial, in which the player taps the first nest. Returns its
/// only step.
int32_t AddHatchingLesson() {
    auto& data = Service<StaticDataContainer>();
    const int32_t newStep = data.GetTutorialData().Count();
    Json tables = ReadStaticData();
    tables["tutorialData"].push_back({{"id", newStep},
                                      {"chapter", 7},
                                      {"type", Def::TutorialType::ButtonTap},
                                      {"objectPath", "UIHolder/GameHatchLayer/" + firstNest}});
    data.Replace(tables);
    return newStep;
}

// Only the first egg, in an earlier chapter, hatches immediately.
TEST_F(Breeding, LaterTutorialEggsNeedHatchingTime) {
    const int32_t newStep = AddHatchingLesson();
    StartGameWithoutTown([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.tutorialStep = newStep;
        AddEgg(account, RuvoStatus::kLocateHatch).hatchTime =
            practice::Now() + practice::secondsPerHour;
    });
    ASSERT_EQ(Service<TutorialMgr>().GetCurrentStep(), newStep);

    Open<HatchUILayer>(Def::GameHatchLayer);
    TapInScreen(firstNest);
    EXPECT_TRUE(ObjectExists("HatchBoostHUD")) << "the game should offer to shorten the time";
}

TEST_F(Breeding, NestIsFreeAfterServerRejectsCreature) {
    StartGameWithoutTown(AddResourcesForOneEgg);
    auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
    // The creature isn't an egg, so the player couldn't select it by touch.
    hatchery.OnRuvoSelectChanged(Me().Ruvos().GetAllRuvo().front());
    WaitForPopup<CommonHUD>();
    TapPopupButton("BtnConfirm");

    EXPECT_EQ(GetLabel("Container/Locator0/EggSlotCell/TitleBG/Text").GetText(), "Empty nest");
    TapInScreen(firstNest);
    EXPECT_TRUE(ObjectExists("RuvoSelectHUD")) << "the player should be able to select an egg";
}

TEST_F(Breeding, InterruptedBreedingResumesAtHome) {
    StartGame(AddResourcesForOneEgg);
    PrepareBreeding();
    Breed();
    RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });

    VisitBattle();
    WaitForPopup<CommonHUD>();
    TapPopupButton("BtnConfirm");
    WaitForScreen(Def::GameRerollEggLayer);
    TapInScreen(acceptButton);
    WaitForPopup<GotItemHUD>();
    EXPECT_EQ(Me().LastCoupleRecord(), std::nullopt);
}

/// A fixture with the stage on which two parents stand side by side.
struct BreedingStage : OfflineGame {
    BreedingStage() {
        RegisterWaitingComponents();
        stage = host::CreateFromTemplate("ReplaceEnv/CoupleStage").Get<CoupleReplaceEnv>();
        stage->Init(parents);
    }
    std::vector<TeamEditChar3D*> GetModels(std::string_view place) const {
        return stage->GetNode().Find(place)->GetAllInChildren<TeamEditChar3D>();
    }
    bool IsVisible(std::string_view heart) const {
        return stage->GetNode().Find("Camera/Canvas")->Find(heart)->IsActive();
    }

    const RuvoList parents{CreateRuvo("left", 1), CreateRuvo("right", 6)};
    CoupleReplaceEnv* stage = nullptr;
};

TEST_F(BreedingStage, ShowsBothParents) {
    EXPECT_THAT(GetModels("CharLocatorL"), SizeIs(1));
    EXPECT_THAT(GetModels("CharLocatorR"), SizeIs(1));
}

TEST_F(BreedingStage, ReusesModelOfReturningParent) {
    const auto models = GetModels("CharLocatorL");
    constexpr std::size_t left = 0;
    stage->ChangeRuvo(left, nullptr);
    stage->ChangeRuvo(left, parents[left].get());
    EXPECT_EQ(GetModels("CharLocatorL"), models);
}

TEST_F(BreedingStage, FillsHeartsUpToIndex) {
    constexpr int32_t seventhHeart = 6;
    stage->EnvUI().SetHeartL(seventhHeart);
    EXPECT_TRUE(IsVisible("CharBgL/HeartGroup/h (6)"));
    EXPECT_FALSE(IsVisible("CharBgL/HeartGroup/h (7)"));
    EXPECT_TRUE(IsVisible("CharBgL/HeartGroup/Heart_red"))
        << "a red heart should mark the last one";
}

TEST_F(BreedingStage, NegativeIndexEmptiesAllHearts) {
    stage->EnvUI().SetHeartR(0);
    EXPECT_TRUE(IsVisible("CharBgR/HeartGroup/h (0)"));
    stage->EnvUI().SetHeartR(-1);
    EXPECT_FALSE(IsVisible("CharBgR/HeartGroup/h (0)"));
    EXPECT_FALSE(IsVisible("CharBgR/HeartGroup/Heart_red"));
}

/// A fixture that breeds and hatches eggs by touch, with frequent disconnects.
struct BreedingWithDisconnects : Breeding {
    void StartWithPlentyOfResources() {
        StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            account.profile.money = account.profile.gems = 10'000'000;
            account.profile.ruvoCapacity = 1000;
            for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = ruvo->maxLifePoint = 1000;
            for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
                account.AddItem(practice::MakeItem(stone, 1000, account.Id()));
            }
        });
    }
    /// Returns the number of eggs to hatch, which the environment variable EGGS can set.
    static int32_t GetEggCount() {
        const char* const setting = std::getenv("EGGS");
        return setting ? std::atoi(setting) : 2;
    }

    /// Randomly disconnects up to 11 frames after a request, before or after the response arrives,
    /// then logs in again. Returns true if it disconnected.
    bool DisconnectRandomly() {
        if (random() % 4 != 0) return false;
        for (auto frames = random() % 12; frames > 0; --frames) app.AdvanceFrame();
        ++disconnectCount;
        game.RestartServerAndReturnHome();
        return true;
    }

    /// Breeds and hatches eggs. After each step, the server must agree with the game.
    void HatchEggs(int32_t eggCount) {
        const int32_t finalRuvoCount = Me().Ruvos().GetCount() + eggCount;
        const int32_t maxSteps = 20 * eggCount;
        for (int step = 0; FindEgg() || Me().Ruvos().GetCount() < finalRuvoCount; ++step) {
            SCOPED_TRACE(Format("step {0}", step));
            ASSERT_LT(step, maxSteps) << "all eggs should have been bred and hatched";
            BreedOrHatchWithDisconnects();
            const practice::Account serverAccount = game.ServerAccount();
            ASSERT_EQ(Me().Money(), serverAccount.profile.money);
            ASSERT_EQ(Me().Gems(), serverAccount.profile.gems);
            ASSERT_EQ(Me().Ruvos().GetCount(), std::ssize(*serverAccount.profile.ruvos));
        }
    }
    /// Continues where the player left off, or breeds another egg. Randomly disconnects.
    void BreedOrHatchWithDisconnects() {
        if (RerollEggUILayer::ShowResumePrompt(GetScreenHolder())) {
            app.RunFor(0.5);
            TapPopupButton("BtnConfirm");
            WaitForScreen(Def::GameRerollEggLayer);
            Accept();
        } else if (const auto egg = FindEgg()) {
            Hatch(egg);
        } else {
            BreedAndAccept();
        }
    }
    void BreedAndAccept() {
        PrepareBreeding();
        Breed();
        if (DisconnectRandomly()) return;
        WaitForScreen(Def::GameRerollEggLayer);
        WaitForCutscene();
        Accept();
    }
    /// Accepts the egg, in half of the cases after a reroll.
    void Accept() {
        if (random() % 2 == 0) {
            const int32_t gems = Me().Gems();
            TapInScreen(rerollButton);
            // No question appears if there are no rerolls left.
            if (HUDController::Instance().AnyAlert()) {
                TapPopupButton("BtnYes");
                if (DisconnectRandomly()) return;
                RunUntil([&] { return Me().Gems() < gems; });
                app.RunFor(0.5);
            }
        }
        TapInScreen(acceptButton);
        if (DisconnectRandomly()) return;
        WaitForPopup<GotItemHUD>();
        finger.Tap("GotItemHUD/Bg/Buttons/BtnRight");
        WaitForScreen(Def::GameCoupleLayer);
    }
    void Hatch(const std::shared_ptr<Ruvo>& egg) {
        auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
        if (egg->Status() == RuvoStatus::kLocateEgg) {
            hatchery.OnRuvoSelectChanged(egg);
            if (DisconnectRandomly()) return;
            WaitForStatus(*egg, RuvoStatus::kLocateHatch);
        }
        if (!IsReady(*egg)) {
            TapInScreen(firstNest);
            TapGemBoost();
            if (DisconnectRandomly()) return;
            WaitUntilReady(*egg);
        }
        TapInScreen(firstNest);
        if (DisconnectRandomly()) return;
        MeetNewCreature();
    }
    /// Returns an egg that hasn't hatched yet, or null if there is none.
    static std::shared_ptr<Ruvo> FindEgg() {
        const RuvoList eggs = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
            return ruvo.Status() == RuvoStatus::kLocateEgg ||
                   ruvo.Status() == RuvoStatus::kLocateHatch;
        });
        return eggs.empty() ? nullptr : eggs.front();
    }

    std::mt19937 random{7};
    int disconnectCount = 0;
};

TEST_F(BreedingWithDisconnects, NothingIsLostOrPaidTwice) {
    StartWithPlentyOfResources();
    const int32_t eggCount = GetEggCount();
    const int32_t initialRuvoCount = Me().Ruvos().GetCount(), initialCoins = Me().Money();
    ASSERT_NO_FATAL_FAILURE(HatchEggs(eggCount));
    EXPECT_EQ(Me().Ruvos().GetCount(), initialRuvoCount + eggCount);
    constexpr int32_t eggPrice = 500, preferredParent = 250, lockedSkill = 250;
    EXPECT_EQ(Me().Money(), initialCoins - eggCount * (eggPrice + preferredParent + lockedSkill));
    EXPECT_GT(disconnectCount, 0);
}

}  // namespace
}  // namespace ruvo
