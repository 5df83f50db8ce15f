#include <gmock/gmock.h>

#include <random>

#include "app/MainApplication.h"
#include "app/waiting/Components.h"
#include "connection/model/ServerLink.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "economy/breeding/CoupleUILayer.h"
#include "economy/breeding/RerollEggUILayer.h"
#include "economy/breeding/waiting/CoupleReplaceEnv.h"
#include "economy/hatching/HatchUILayer.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {
namespace {

struct Breeding : GameWithServer {
    // Paths within the current screen
    static constexpr std::string_view leftParentButton = "Container/ParentL/UIButton";
    static constexpr std::string_view rightParentButton = "Container/ParentR/UIButton";
    static constexpr std::string_view dial = "Container/PetChooseType/UIButton";
    static constexpr std::string_view lockedSkills = "Container/CostGroup/SkillLock/txtCurrency";
    static constexpr std::string_view breedButton = "Container/CostGroup/btnConfirm";
    static constexpr std::string_view rerollButton = "Container/FunctionGroup/Reroll/btnConfirm";
    static constexpr std::string_view rerollPrice = "Container/FunctionGroup/Reroll/txtCost";
    static constexpr std::string_view rerollsLeft = "Container/FunctionGroup/Reroll/RerollLabel";
    static constexpr std::string_view acceptButton = "Container/btnConfirm";
    static constexpr std::string_view firstNest = "Container/Locator0/EggSlotCell/UIButton";

    /// Starts the game with just enough resources for one egg. Each creature can only breed once.
    void StartGame() {
        GameWithServer::StartGame([](practice::Account& account) {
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
        });
    }
    /// Adds an egg of the best grade, which becomes the player's last creature.
    static MPRuvoStruct& AddEgg(practice::Account& account, RuvoStatus status) {
        constexpr int32_t anySpecies = 2;
        auto& egg = account.profile.ruvos->emplace_back(
            practice::MakeRuvo(anySpecies, account.Id(), status));
        practice::SetAttributeShifts(*egg, practice::GetScaledMaxShifts(anySpecies, 1));
        return *egg;
    }
    /// Adds an egg that the player has bred, but not accepted yet. It can be rerolled once more.
    static void AddUnfinishedEgg(practice::Account& account) {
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
    }
    /// Starts the game with an egg that has taken the last free place in the castle.
    std::shared_ptr<Ruvo> StartWithEgg(RuvoStatus status) {
        GameWithServer::StartGame([=](practice::Account& account) {
            AddWeeksOfProgress(account);
            AddEgg(account, status);
            account.profile.ruvoCapacity = static_cast<int32_t>(account.profile.ruvos->size());
        });
        return Me().Ruvos().GetAllRuvo().back();
    }

    static std::string GetTextAt(std::string_view path) {
        const host::Node* const node = Service<host::Scenes>().FindNodeByPath(path);
        return node ? node->Get<host::Text>()->GetText() : Format("{0} isn't visible", path);
    }
    static std::string GetPopupText() {
        return GetTextAt("TroviHUD/Bg/ContentContainer/Container/Text");
    }
    static UIHolder& GetScreenHolder() {
        return SceneManager::Instance().getScene()->GetUIHolder();
    }
    static const host::Node& FindInScreen(std::string_view path) {
        return *GetScreenHolder().Current()->GetNode().Find(path);
    }
    static const UIText& GetLabel(std::string_view path) {
        return *FindInScreen(path).Get<UIText>();
    }
    static bool IsScreenShown(std::string_view screen) {
        return !GetScreenHolder().IsAnimating() && Current() == screen;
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
    void TapInScreen(std::string_view path) {
        finger.Tap(FindInScreen(path));
        app.RunFor(0.5);
    }
    void TapPopupButton(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.RunFor(0.3);
    }

    /// Opens the creature picker with the given button, and reports `ruvo` as the selected creature
    /// without tapping it.
    void Select(IRuvoSelect& screen, std::string_view button, const std::shared_ptr<Ruvo>& ruvo) {
        TapInScreen(button);
        finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
        app.RunFor(0.3);
        screen.OnRuvoSelectChanged(ruvo);
    }
    /// Selects two parents of different species, gives priority to the left one, and locks a skill.
    void SelectParentsAndSkill(CoupleUILayer& screen) {
        const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
        Select(screen, leftParentButton, ruvos.at(0));
        Select(screen, rightParentButton, ruvos.at(5));
        app.RunFor(0.5);
        TapInScreen(dial);
        TapInScreen("Container/SkillGroup/1");
    }
    /// Opens the breeding screen, and makes the choices of `SelectParentsAndSkill`.
    void PrepareBreeding() { SelectParentsAndSkill(Open<CoupleUILayer>(Def::GameCoupleLayer)); }
    void Breed() {
        TapInScreen(breedButton);
        TapPopupButton("BtnYes");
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

TEST_F(Breeding, PlayerSelectsParentsAndLocks) {
    StartGame();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);

    // A creature can't be both parents.
    const auto ruvo = Me().Ruvos().GetAllRuvo().front();
    Select(couple, leftParentButton, ruvo);
    Select(couple, rightParentButton, ruvo);
    EXPECT_FALSE(FindInScreen(breedButton).Get<UIButton>()->IsInteractable());

    // Selecting the same parent again keeps the locked skill.
    SelectParentsAndSkill(couple);
    Select(couple, leftParentButton, ruvo);
    EXPECT_EQ(GetLabel(lockedSkills).GetText(), "1");

    // Turning the dial unlocks the skill. The dial has three positions, and turns with each tap,
    // even if the player taps quickly.
    const UIText& dialText = GetLabel("Container/PetChooseType/Meaning/Text");
    const std::string initialText = dialText.GetText();
    const Vector2 dialCenter = host::Finger::GetCenter(FindInScreen(dial));
    for (int i = 0; i < 3; ++i) finger.TapImmediately(dialCenter);
    EXPECT_EQ(dialText.GetText(), initialText);
    EXPECT_EQ(GetLabel(lockedSkills).GetText(), "0");

    // Parents need at least two life points, since each egg permanently costs them one.
    RuvoValues values = ruvo->Values();
    values.maxLifePoint = 1;
    ruvo->UpdateRuvo(values);
    TapInScreen(breedButton);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("popup/couple/LP/zero"));
}

TEST_F(Breeding, EggNeedsFreePlaceAndIsPaidFor) {
    Service<StaticDataContainer>().Replace(ReadStaticDataWithLockCosts());
    StartGame();
    PrepareBreeding();
    TapInScreen("Container/EggGroup/RuvoDetail/Basic/Attribute/DEF");

    RuvoManager& ruvos = Me().Ruvos();
    ruvos.SetCapacity(ruvos.GetCount());
    TapInScreen(breedButton);
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("common/inventoryFull"));
    TapPopupButton("BtnNo");
    ruvos.SetCapacity(ruvos.GetCount() + 1);

    EXPECT_EQ(GetLabel("Container/ParentL/LP/txtValue").GetText(), "1 / 2");
    EXPECT_EQ(GetLabel("Container/CostGroup/btnConfirm/Label").GetColor(), host::white)
        << "the player has just enough coins";
    const int32_t coins = Me().Money();
    const int32_t gems = Me().Gems();
    const int32_t ruvoCount = ruvos.GetCount();
    Breed();
    WaitForScreen(Def::GameRerollEggLayer);
    EXPECT_EQ(Me().Money(), coins - 1250)
        << "500, and 250 each for the preferred parent, the skill and the attribute";
    EXPECT_EQ(Me().Gems(), gems - 10) << "5 each for the skill and the attribute";
    EXPECT_EQ(ruvos.GetAllRuvo().front()->MaxLP(), 1) << "one of two life points is left";
    EXPECT_EQ(ruvos.GetCount(), ruvoCount + 1);
    EXPECT_EQ(GetLabel(rerollPrice).GetText(), "7")
        << "a quarter of 26, rounded up: 10 for the preferred parent, and 8 each for the skill and "
           "the attribute";
    EXPECT_THAT(GetLabel(rerollsLeft).GetText(), testing::EndsWith("3/3"));
    constexpr int32_t defence = 2;
    EXPECT_EQ(game.ServerAccount().profile.lastCoupleRecord->keepUVs, std::vector{defence})
        << "the egg keeps the locked attribute";

    // The egg's screen opens behind a cutscene. The response to a breeding tutorial may contain the
    // same egg again, but the cutscene isn't repeated.
    EXPECT_TRUE(SceneManager::Instance().IsCutSceneOpen());
    WaitForCutscene();
    NotificationHelper::Instance().notice(NotificationDef::kEventOnCoupleSuccess,
                                          Me().LastCoupleRecord()->uid);
    app.RunFor(0.5);
    EXPECT_FALSE(SceneManager::Instance().IsLoading());
    EXPECT_FALSE(SceneManager::Instance().IsCutSceneOpen());
}

TEST_F(Breeding, EggCanBeRerolledUntilAccepted) {
    GameWithServer::StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        AddUnfinishedEgg(account);
    });
    // The screen would ignore input until the end of the cutscene, but the cutscene has failed.
    constexpr bool isActive = false;
    RerollEggUILayer::OpenForUnfinishedEgg(GetScreenHolder(), isActive);
    WaitForScreen(Def::GameRerollEggLayer);
    app.RunFor(0.5);

    // The price is a quarter of 21 gems, rounded up: 10 for the preferred parent, and 11 for the
    // locked attribute.
    constexpr int32_t rerollCost = 6;
    const int32_t gems = Me().Gems();
    TapInScreen(rerollButton);
    TapPopupButton("BtnYes");
    RunUntil([] { return GetLabel(rerollsLeft).GetText().ends_with("0/3"); });
    EXPECT_EQ(Me().Gems(), gems - rerollCost);
    app.RunFor(0.5);
    TapInScreen(rerollButton);
    EXPECT_FALSE(ObjectExists("TroviHUD")) << "there are no rerolls left";

    // The price is red if the player can't afford it.
    const UIText& price = GetLabel(rerollPrice);
    EXPECT_EQ(price.GetColor(), host::white);
    Me().SetGems(rerollCost - 1);
    EXPECT_NE(price.GetColor(), host::white);

    // Players who skip the advert don't see the egg's attributes.
    TapInScreen("Container/FunctionGroup/ADS/btnConfirm");
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting());
    // Closes the loading popup, which would otherwise wait for an advert network.
    HUDController::DismissLoadingHUD();
    app.RunFor(0.5);

    EXPECT_TRUE(GetScreenHolder().Current()->OnBackPressed())
        << "the player can't leave the screen without accepting the egg";
    TapInScreen(acceptButton);
    WaitForPopup<GotItemHUD>();
    finger.Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    WaitForScreen(Def::GameHatchLayer);
    EXPECT_EQ(game.ServerAccount().profile.lastCoupleRecord, std::nullopt);
}

TEST_F(Breeding, GemsMakeEggHatchImmediately) {
    const auto egg = StartWithEgg(RuvoStatus::kLocateEgg);
    constexpr std::string_view secondNest = "Container/Locator1/EggSlotCell/UIButton";
    Select(Open<HatchUILayer>(Def::GameHatchLayer), secondNest, egg);
    WaitForStatus(*egg, RuvoStatus::kLocateHatch);
    EXPECT_EQ(GetLabel("Container/Locator1/EggSlotCell/TitleBG/Text").GetText(),
              Def::GetEggName(egg->FindEggRate()));

    // Every ten minutes cost a gem. The player needs three, but has only one.
    constexpr int64_t minute = 60;
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 31 * minute);
    const int32_t gems = Me().Gems();
    Me().SetGems(1);
    TapInScreen(secondNest);
    EXPECT_EQ(GetTextAt("HatchBoostHUD/Bg/Buttons/Gems/txtCost"), "3");
    TapGemBoost();
    WaitForPopup<CommonHUD>();
    EXPECT_EQ(GetPopupText(), Format(LanguageMgr::getText("common/notEnough/gem"), 2));
    TapPopupButton("BtnNo");

    Me().SetGems(gems);
    TapInScreen(secondNest);
    TapGemBoost();
    WaitUntilReady(*egg);
    TapInScreen(secondNest);
    WaitForStatus(*egg, RuvoStatus::kLocateUnknown);
    MeetNewCreature();
    EXPECT_TRUE(IsScreenShown(Def::GameHatchLayer));
}

TEST_F(Breeding, UnreadyEggCanBeTappedAgain) {
    const auto egg = StartWithEgg(RuvoStatus::kLocateHatch);
    // The test simulates the server, whose messages also close the loading popup.
    Service<ServerLink>().sendMessage = [](auto, const MessageBody&) {};
    const auto receiveUnreadyEgg = [&] {
        HUDController::DismissLoadingHUD();
        egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 1000);
        Me().Ruvos().updateRuvos({egg});
    };
    Open<HatchUILayer>(Def::GameHatchLayer);

    // The egg seems ready, so the first tap requests the creature.
    TapInScreen(firstNest);
    receiveUnreadyEgg();
    TapInScreen(firstNest);
    EXPECT_FALSE(ObjectExists("HatchBoostHUD")) << "the request is still pending";

    // The server responds with the egg instead of the creature.
    Service<ServerLink>().pendingRequests = {};
    receiveUnreadyEgg();
    TapInScreen(firstNest);
    EXPECT_TRUE(ObjectExists("HatchBoostHUD"));
}

/// Adds a seventh chapter to the tutorial, in which the player taps the first nest. Returns its
/// only step.
int32_t AddHatchingLesson() {
    auto& data = Service<StaticDataContainer>();
    const int32_t newStep = data.GetTutorialData().Count();
    Json tables = ReadStaticData();
    tables["tutorialData"].push_back(
        {{"id", newStep},
         {"chapter", 7},
         {"type", Def::TutorialType::ButtonTap},
         {"objectPath", "UIHolder/GameHatchLayer/" + std::string(Breeding::firstNest)}});
    data.Replace(tables);
    return newStep;
}

TEST_F(Breeding, LaterTutorialEggsNeedHatchingTime) {
    // Only the first egg, in an earlier chapter, hatches immediately.
    const int32_t newStep = AddHatchingLesson();
    GameWithServer::StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.tutorialStep = newStep;
        AddEgg(account, RuvoStatus::kLocateHatch).hatchTime =
            practice::Now() + practice::secondsPerHour;
    });
    ASSERT_EQ(Service<TutorialMgr>().GetCurrentStep(), newStep);

    Open<HatchUILayer>(Def::GameHatchLayer);
    TapInScreen(firstNest);
    EXPECT_TRUE(ObjectExists("HatchBoostHUD")) << "the egg isn't ready yet";
}

TEST_F(Breeding, NestIsFreeAfterRejectedEgg) {
    StartGame();
    auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
    // The server rejects this creature, since it isn't an egg.
    hatchery.OnRuvoSelectChanged(Me().Ruvos().GetAllRuvo().front());
    WaitForPopup<CommonHUD>();
    TapPopupButton("BtnConfirm");

    EXPECT_EQ(GetLabel("Container/Locator0/EggSlotCell/TitleBG/Text").GetText(),
              LanguageMgr::getText("hatch/item/title"));
    TapInScreen(firstNest);
    EXPECT_TRUE(HUDController::Instance().AnyAlert()) << "the player can't choose another egg";
}

TEST_F(Breeding, InterruptedBreedingResumesAtHome) {
    StartGame();
    PrepareBreeding();
    Breed();
    RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });

    // The player fights a battle before accepting the egg.
    for (const auto scene : {Def::SceneMainGame2, Def::SceneHome}) {
        SceneManager::Instance().replaceScene(scene);
        RunUntil([] { return !SceneManager::Instance().IsLoading(); });
    }

    WaitForPopup<CommonHUD>();
    TapPopupButton("BtnConfirm");
    WaitForScreen(Def::GameRerollEggLayer);
    TapInScreen(acceptButton);
    WaitForPopup<GotItemHUD>();
    EXPECT_EQ(Me().LastCoupleRecord(), std::nullopt);
}

TEST_F(Breeding, StageShowsBothParentsAndHearts) {
    StartGame();
    // Otherwise, the home screen would cover the stage in the screenshot.
    GetScreenHolder().GetNode().SetActive(false);
    RegisterWaitingComponents();
    const RuvoList parents = {Me().Ruvos().GetAllRuvo().at(0), Me().Ruvos().GetAllRuvo().at(5)};
    auto& stage = *host::CreateFromTemplate("ReplaceEnv/CoupleStage").Get<CoupleReplaceEnv>();
    stage.Init(parents);
    const auto getModels = [&](std::string_view place) {
        return stage.GetNode().Find(place)->GetAllInChildren<TeamEditChar3D>();
    };
    const auto leftModels = getModels("CharLocatorL");
    EXPECT_EQ(leftModels.size(), 1u);
    EXPECT_EQ(getModels("CharLocatorR").size(), 1u);

    // The hearts are filled up to the given index, and a red one marks the last of them.
    constexpr int32_t seventhHeart = 6;
    constexpr int32_t noHeart = -1;
    stage.EnvUI().SetHeartL(seventhHeart);
    stage.EnvUI().SetHeartR(noHeart);
    app.RunFor(1);
    const auto isVisible = [&](std::string_view path) {
        return stage.GetNode().Find("Camera/Canvas")->Find(path)->IsActive();
    };
    EXPECT_TRUE(isVisible("CharBgL/HeartGroup/h (6)"));
    EXPECT_FALSE(isVisible("CharBgL/HeartGroup/h (7)"));
    EXPECT_TRUE(isVisible("CharBgL/HeartGroup/Heart_red"));
    EXPECT_FALSE(isVisible("CharBgR/HeartGroup/h (0)"));
    EXPECT_FALSE(isVisible("CharBgR/HeartGroup/Heart_red"));

    constexpr std::size_t left = 0;
    stage.ChangeRuvo(left, nullptr);
    stage.ChangeRuvo(left, parents[left].get());
    EXPECT_EQ(getModels("CharLocatorL"), leftModels) << "the model is reused";
}

TEST_F(Breeding, IgnoresInputUntilEggIsShown) {
    StartGame();
    PrepareBreeding();
    // The player could afford another egg.
    Me().SetMoney(Me().Money() * 2);
    const auto expectTapsIgnored = [&] {
        // Every message from the server closes the loading popup, which blocks taps.
        HUDController::DismissLoadingHUD();
        for (const std::string_view button : {breedButton, leftParentButton}) {
            finger.TapImmediately(host::Finger::GetCenter(FindInScreen(button)));
        }
        EXPECT_FALSE(ObjectExists("TroviHUD")) << "the player could breed another egg";
        EXPECT_FALSE(ObjectExists("RuvoSelectHUD")) << "the player could change the parents";
    };

    // The request is on its way.
    auto& link = Service<ServerLink>();
    const auto sendMessage = link.sendMessage;
    MessageBody request;
    link.sendMessage = [&](auto, const MessageBody& body) { request = body; };
    Breed();
    expectTapsIgnored();

    // The cutscene is loading.
    link.sendMessage = sendMessage;
    link.sendMessage(C2SCouple::TYPE, request);
    RunUntil([] { return SceneManager::Instance().IsLoading(); });
    expectTapsIgnored();
    MainApplication::Instance().OnBackPressed();
    app.AdvanceFrame();
    EXPECT_TRUE(SceneManager::Instance().IsLoading());
    EXPECT_TRUE(IsScreenShown(Def::GameCoupleLayer));
    WaitForScreen(Def::GameRerollEggLayer);
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // After the cutscene, players who keep tapping can soon accept the egg, even if another finger
    // stays on the screen.
    const auto& clock = Service<host::Clock>();
    double cutsceneEnd = 0;
    const Subscription subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventOnCoupleCutSceneEnd, [&] { cutsceneEnd = clock.Time(); });
    host::Finger(2).Press({2, 600});
    const Vector2 acceptPosition = host::Finger::GetCenter(FindInScreen(acceptButton));
    RunUntil([&] {
        app.RunFor(0.3);
        finger.TapImmediately(acceptPosition);
        return link.pendingRequests.Contains(C2SCoupleAttributeConfirmRequest::TYPE);
    });
    EXPECT_NEAR(clock.Time() - cutsceneEnd, 1.2, 0.25)
        << "taps are ignored for a second, and the player taps every 0.3 seconds";
}

/// A fixture that breeds and hatches eggs by touch, with frequent disconnects.
struct BreedingWithDisconnects : Breeding {
    /// Randomly disconnects up to 11 frames after a request, before or after the response arrives,
    /// then logs in again. Returns true if it disconnected.
    bool DisconnectRandomly() {
        if (random() % 4 != 0) return false;
        for (auto frames = random() % 12; frames > 0; --frames) app.AdvanceFrame();
        ++disconnectCount;
        game.RestartServerAndReturnHome();
        return true;
    }

    /// Continues where the player left off, or breeds another egg.
    void TakeNextStep() {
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

/// The environment variable EGGS sets the number of eggs.
TEST_F(BreedingWithDisconnects, NothingIsLostOrPaidTwice) {
    constexpr int32_t initialCoins = 10'000'000;
    const char* const eggCountSetting = std::getenv("EGGS");
    const int32_t eggs = eggCountSetting ? std::atoi(eggCountSetting) : 2;
    GameWithServer::StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.money = initialCoins;
        account.profile.gems = 10'000'000;
        account.profile.ruvoCapacity = 1000;
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = ruvo->maxLifePoint = 1000;
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
            account.AddItem(practice::MakeItem(stone, 1000, account.Id()));
        }
    });
    const int32_t expectedRuvoCount = Me().Ruvos().GetCount() + eggs;

    while (FindEgg() || Me().Ruvos().GetCount() < expectedRuvoCount) {
        TakeNextStep();
        const practice::Account serverAccount = game.ServerAccount();
        ASSERT_EQ(Me().Money(), serverAccount.profile.money);
        ASSERT_EQ(Me().Gems(), serverAccount.profile.gems);
        ASSERT_EQ(Me().Ruvos().GetCount(), std::ssize(*serverAccount.profile.ruvos));
    }

    EXPECT_EQ(Me().Ruvos().GetCount(), expectedRuvoCount);
    constexpr int32_t eggCost = 1000;
    EXPECT_EQ(Me().Money(), initialCoins - eggCost * eggs);
    EXPECT_GT(disconnectCount, 0);
}

}  // namespace
}  // namespace ruvo
