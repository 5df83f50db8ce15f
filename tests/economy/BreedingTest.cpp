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
    void StartGame() {
        GameWithServer::StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            // Just enough resources for one egg.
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

    static std::string GetTextAt(std::string_view path) {
        return Service<host::Scenes>().FindNodeByPath(path)->Get<host::Text>()->GetText();
    }
    static std::string GetPopupText() {
        return GetTextAt("TroviHUD/Bg/ContentContainer/Container/Text");
    }
    static const UIText& GetLabel(std::string_view path) {
        return *GetScreenHolder().Current()->GetNode().Find(path)->Get<UIText>();
    }
    static UIHolder& GetScreenHolder() {
        return SceneManager::Instance().getScene()->GetUIHolder();
    }
    static bool IsScreenShown(std::string_view screen) {
        return !GetScreenHolder().IsAnimating() &&
               GetScreenHolder().Current()->GetNode().Name() == screen;
    }
    void TapInScreen(std::string_view path) {
        finger.Tap(*GetScreenHolder().Current()->GetNode().Find(path));
        app.RunFor(0.5);
    }
    void TapPopupButton(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.RunFor(0.3);
    }

    void SelectParent(CoupleUILayer& screen, std::string_view slotName,
                      const std::shared_ptr<Ruvo>& ruvo) {
        TapInScreen(Format("Container/{0}/UIButton", slotName));
        SaveScreenshot("couple-picker");
        finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
        app.RunFor(0.3);
        screen.OnRuvoSelectChanged(ruvo);
    }
    /// Selects two parents of different species, gives priority to the left one, and locks a skill.
    void SelectParentsAndSkill(CoupleUILayer& screen) {
        const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
        SelectParent(screen, "ParentL", ruvos.at(0));
        SelectParent(screen, "ParentR", ruvos.at(5));
        app.RunFor(0.5);
        SaveScreenshot("couple-parents");
        TapInScreen("Container/PetChooseType/UIButton");
        TapInScreen("Container/SkillGroup/1");
    }
    void BreedEgg() {
        TapInScreen("Container/CostGroup/btnConfirm");
        SaveScreenshot("couple-confirm");
        TapPopupButton("BtnYes");
        RunUntil([] { return IsScreenShown(Def::GameRerollEggLayer); });
    }
    void WaitForCutscene() {
        RunUntil([] { return !SceneManager::Instance().IsCutSceneOpen(); });
        app.RunFor(0.5);
    }
};

TEST_F(Breeding, EggCanBeBredRerolledAndHatched) {
    Service<StaticDataContainer>().Replace(ReadStaticDataWithLockCosts());
    StartGame();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    SaveScreenshot("couple-empty");
    for (const char* const place : {"ParentL", "ParentR"}) {
        SelectParent(couple, place, Me().Ruvos().GetAllRuvo().front());
    }
    EXPECT_FALSE(GetScreenHolder()
                     .Current()
                     ->GetNode()
                     .Find("Container/CostGroup/btnConfirm")
                     ->Get<UIButton>()
                     ->IsInteractable())
        << "a creature can't be both parents";
    SelectParentsAndSkill(couple);
    SaveScreenshot("couple-full");
    EXPECT_EQ(GetLabel("Container/ParentL/LP/txtValue").GetText(), "1 / 2");
    EXPECT_EQ(GetLabel("Container/CostGroup/btnConfirm/Label").GetColor(), host::white)
        << "the player can afford it";
    // Three quick taps cycle back to the first option and unlock the skill.
    const UIText& lockCountText = GetLabel("Container/CostGroup/SkillLock/txtCurrency");
    SelectParent(couple, "ParentL", Me().Ruvos().GetAllRuvo().front());
    EXPECT_EQ(lockCountText.GetText(), "1") << "choosing the same parent again keeps the lock";
    const UIText& traitOriginText = GetLabel("Container/PetChooseType/Meaning/Text");
    const std::string initialOption = traitOriginText.GetText();
    const Vector2 dialPosition = host::Finger::GetCenter(
        *GetScreenHolder().Current()->GetNode().Find("Container/PetChooseType/UIButton"));
    for (int i = 0; i < 3; ++i) finger.TapImmediately(dialPosition);
    EXPECT_EQ(traitOriginText.GetText(), initialOption);
    EXPECT_EQ(lockCountText.GetText(), "0");
    TapInScreen("Container/SkillGroup/1");
    TapInScreen("Container/EggGroup/RuvoDetail/Basic/Attribute/DEF");
    Me().Ruvos().SetCapacity(Me().Ruvos().GetCount());
    TapInScreen("Container/CostGroup/btnConfirm");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("common/inventoryFull"));
    TapPopupButton("BtnNo");
    Me().Ruvos().SetCapacity(Me().Ruvos().GetCount() + 1);
    const int32_t coins = Me().Money(), gems = Me().Gems(), ruvos = Me().Ruvos().GetCount();
    BreedEgg();
    EXPECT_EQ(Me().Money(), coins - 1250);
    EXPECT_EQ(Me().Gems(), gems - 10);
    EXPECT_EQ(Me().Ruvos().GetCount(), ruvos + 1);
    constexpr int32_t defence = 2;
    EXPECT_EQ(game.ServerAccount().profile.lastCoupleRecord->keepUVs, std::vector{defence})
        << "the locked attribute is kept";
    EXPECT_TRUE(SceneManager::Instance().IsCutSceneOpen());
    WaitForCutscene();
    SaveScreenshot("reroll");
    // The response to a breeding tutorial may contain the same egg again.
    NotificationHelper::Instance().notice(NotificationDef::kEventOnCoupleSuccess,
                                          Me().LastCoupleRecord()->uid);
    app.RunFor(0.5);
    EXPECT_FALSE(SceneManager::Instance().IsLoading() || SceneManager::Instance().IsCutSceneOpen());
    TapInScreen("Container/FunctionGroup/ADS/btnConfirm");
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting())
        << "nothing is requested if the advert is skipped";
    HUDController::DismissLoadingHUD();
    app.RunFor(0.5);

    const int32_t previousGems = Me().Gems();
    EXPECT_EQ(GetLabel("Container/FunctionGroup/Reroll/txtCost").GetText(), "7")
        << "each reroll charges for the locks again";
    TapInScreen("Container/FunctionGroup/Reroll/btnConfirm");
    TapPopupButton("BtnYes");
    const auto* const rerollLabel =
        GetScreenHolder().Current()->GetNode().Find("Container/FunctionGroup/Reroll/RerollLabel");
    RunUntil([&] { return rerollLabel->Get<UIText>()->GetText().ends_with("2/3"); });
    EXPECT_EQ(Me().Gems(), previousGems - 7);
    app.RunFor(0.2);
    SaveScreenshot("reroll-again");
    const UIText& price = GetLabel("Container/FunctionGroup/Reroll/txtCost");
    EXPECT_EQ(price.GetColor(), host::white);
    Me().SetGems(6);
    GetScreenHolder().Current()->Show();
    SaveScreenshot("reroll-poor");
    EXPECT_NE(price.GetColor(), host::white);
    EXPECT_TRUE(GetScreenHolder().Current()->OnBackPressed());

    TapInScreen("Container/btnConfirm");
    RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
    app.RunFor(0.6);
    SaveScreenshot("reroll-accepted");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    RunUntil([] { return IsScreenShown(Def::GameHatchLayer); });
    EXPECT_EQ(game.ServerAccount().profile.lastCoupleRecord, std::nullopt);

    const auto egg = Me().Ruvos().GetAllRuvo().back();
    auto& hatchery = dynamic_cast<HatchUILayer&>(*GetScreenHolder().Current());
    TapInScreen("Container/Locator1/EggSlotCell/UIButton");
    SaveScreenshot("hatch-picker");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.RunFor(0.3);
    hatchery.OnRuvoSelectChanged(egg);
    RunUntil([&] { return egg->Status() == RuvoStatus::kLocateHatch; });
    app.RunFor(0.2);
    SaveScreenshot("hatch-waiting");
    EXPECT_EQ(GetLabel("Container/Locator1/EggSlotCell/TitleBG/Text").GetText(),
              Def::GetEggName(egg->FindEggRate()));
    const int32_t left = Me().Gems();
    Me().SetGems(1);
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 1900);
    TapInScreen("Container/Locator1/EggSlotCell/UIButton");
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    app.RunFor(0.3);
    EXPECT_EQ(GetPopupText(), Format(LanguageMgr::getText("common/notEnough/gem"), 2));
    TapPopupButton("BtnNo");
    Me().SetGems(left);
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 700);
    TapInScreen("Container/Locator1/EggSlotCell/UIButton");
    SaveScreenshot("hatch-boost");
    EXPECT_EQ(GetTextAt("HatchBoostHUD/Bg/Buttons/Gems/txtCost"), "1");
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    RunUntil([&] { return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks(); });
    app.RunFor(1.2);
    SaveScreenshot("hatch-ready");
    TapInScreen("Container/Locator1/EggSlotCell/UIButton");
    RunUntil([&] { return egg->Status() == RuvoStatus::kLocateUnknown; });
    RunUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
    app.RunFor(4);
    finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_TRUE(IsScreenShown(Def::GameHatchLayer));
    SaveScreenshot("hatch-empty");

    SelectParentsAndSkill(Open<CoupleUILayer>(Def::GameCoupleLayer));
    TapInScreen("Container/CostGroup/btnConfirm");
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("popup/couple/LP/zero"))
        << "the parents have only one life point left";
}

TEST_F(Breeding, UnreadyEggCanBeTappedAgain) {
    GameWithServer::StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.ruvos->push_back(
            practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateHatch));
    });
    constexpr std::string_view nest = "Container/Locator0/EggSlotCell/UIButton";
    const auto egg = Me().Ruvos().GetAllRuvo().back();
    auto& link = Service<ServerLink>();
    const auto deliver = std::exchange(link.sendMessage, [](auto, const MessageBody&) {});
    Open<HatchUILayer>(Def::GameHatchLayer);
    TapInScreen(nest);
    link.sendMessage = deliver;
    HUDController::DismissLoadingHUD();
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 1000);
    Me().Ruvos().updateRuvos({egg});
    TapInScreen(nest);
    EXPECT_FALSE(ObjectExists("HatchBoostHUD")) << "the server hasn't responded yet";
    // The server sends the egg again instead of the creature.
    link.pendingRequests = {};
    Me().Ruvos().updateRuvos({egg});
    TapInScreen(nest);
    EXPECT_TRUE(ObjectExists("HatchBoostHUD"));
}

TEST_F(Breeding, OnlyFirstTutorialEggHatchesImmediately) {
    const std::string nest = "UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton";
    auto& data = Service<StaticDataContainer>();
    const int32_t newStepId = data.GetTutorialData().Count();
    Json tables = ReadStaticData();
    tables["tutorialData"].push_back(
        {{"id", newStepId}, {"chapter", 7}, {"type", 1}, {"objectPath", nest}});
    data.Replace(tables);
    GameWithServer::StartGame([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.tutorialStep = newStepId;
        auto egg = practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateHatch);
        egg.hatchTime = practice::Now() + 5000;
        account.profile.ruvos->push_back(egg);
    });
    EXPECT_EQ(Service<TutorialMgr>().GetCurrentStep(), newStepId);
    Open<HatchUILayer>(Def::GameHatchLayer);
    finger.Tap(nest);
    app.RunFor(0.5);
    EXPECT_TRUE(ObjectExists("HatchBoostHUD")) << "the egg isn't ready yet";
}

TEST_F(Breeding, NestIsFreeAfterRejectedEgg) {
    StartGame();
    auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
    // The server rejects this creature, since it isn't an egg.
    hatchery.OnRuvoSelectChanged(Me().Ruvos().GetAllRuvo().front());
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>(); });
    app.RunFor(0.5);
    TapPopupButton("BtnConfirm");
    const auto& title = *hatchery.GetNode().Find("Container/Locator0/EggSlotCell/TitleBG/Text");
    EXPECT_EQ(title.Get<UIText>()->GetText(), LanguageMgr::getText("hatch/item/title"));
    // The nest can be used again.
    TapInScreen("Container/Locator0/EggSlotCell/UIButton");
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
}

TEST_F(Breeding, EggScreenOpensEvenIfCutsceneFails) {
    using enum Def::RuvoAttributeType;
    StartGame();
    const auto egg = Me().Ruvos().GetAllRuvo().front();
    for (const int32_t rerollsLeft : {0, 1}) {
        RerollEggUILayer::PushRerollEggUILayer(false, 0, {AD, AP}, egg->UID(), rerollsLeft, {}, {},
                                               GetScreenHolder(), false);
        app.RunFor(0.5);
        RunUntil([] { return IsScreenShown(Def::GameRerollEggLayer); });
        TapInScreen("Container/FunctionGroup/Reroll/btnConfirm");
        EXPECT_EQ(HUDController::Instance().findHUD<CommonHUD>() != nullptr, rerollsLeft == 1);
    }
}

TEST_F(Breeding, InterruptedBreedingResumesAtHome) {
    StartGame();
    SelectParentsAndSkill(Open<CoupleUILayer>(Def::GameCoupleLayer));
    TapInScreen("Container/CostGroup/btnConfirm");
    TapPopupButton("BtnYes");
    RunUntil([] { return SceneManager::Instance().IsCutSceneOpen(); });
    for (const auto scene : {Def::SceneMainGame2, Def::SceneHome}) {
        SceneManager::Instance().replaceScene(scene);
        RunUntil([] { return !SceneManager::Instance().IsLoading(); });
    }
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>(); });
    TapPopupButton("BtnConfirm");
    RunUntil([] { return IsScreenShown(Def::GameRerollEggLayer); });
    TapInScreen("Container/btnConfirm");
    RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
    EXPECT_EQ(Me().LastCoupleRecord(), std::nullopt);
}

TEST_F(Breeding, StageShowsBothParentsAndHearts) {
    StartGame();
    GetScreenHolder().GetNode().SetActive(false);
    RegisterWaitingComponents();
    const RuvoList pair = {Me().Ruvos().GetAllRuvo().at(0), Me().Ruvos().GetAllRuvo().at(5)};
    auto& stage = *host::CreateFromTemplate("ReplaceEnv/CoupleStage").Get<CoupleReplaceEnv>();
    stage.Init(pair);
    stage.EnvUI().SetHeartL(6);
    stage.EnvUI().SetHeartR(-1);
    app.RunFor(0.5);
    SaveScreenshot("stage");
    const auto isVisible = [&](std::string_view path) {
        return stage.GetNode().Find("Camera/Canvas/" + std::string(path))->IsActive();
    };
    EXPECT_TRUE(isVisible("CharBgL/HeartGroup/h (6)") && isVisible("CharBgL/HeartGroup/Heart_red"));
    EXPECT_FALSE(isVisible("CharBgL/HeartGroup/h (7)") || isVisible("CharBgR/HeartGroup/h (0)"));
    EXPECT_FALSE(isVisible("CharBgR/HeartGroup/Heart_red"));

    // Models are reused when a creature is shown again.
    const host::Node* const leftAnchor = stage.GetNode().Find("CharLocatorL");
    const int models = leftAnchor->ChildCount();
    stage.ChangeRuvo(0, nullptr);
    stage.ChangeRuvo(0, pair[0].get());
    EXPECT_EQ(leftAnchor->ChildCount(), models);
}

TEST_F(Breeding, IgnoresInputUntilEggIsShown) {
    StartGame();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    SelectParentsAndSkill(couple);
    Me().SetMoney(Me().Money() * 2);
    const auto expectInputIgnored = [&] {
        SceneManager& scenes = SceneManager::Instance();
        const bool wasLoading = scenes.IsLoading();
        // Every server response closes the loading popup.
        HUDController::DismissLoadingHUD();
        for (const char* const path :
             {"Container/CostGroup/btnConfirm", "Container/ParentL/UIButton"}) {
            finger.TapImmediately(host::Finger::GetCenter(*couple.GetNode().Find(path)));
        }
        EXPECT_FALSE(ObjectExists("TroviHUD") || ObjectExists("RuvoSelectHUD"));
        if (!wasLoading) return;
        MainApplication::Instance().OnBackPressed();
        app.AdvanceFrame();
        EXPECT_TRUE(scenes.IsLoading() && IsScreenShown(Def::GameCoupleLayer));
    };
    auto& link = Service<ServerLink>();
    std::function<void()> send;
    const auto deliver = std::exchange(link.sendMessage, [&](auto type, const MessageBody& body) {
        send = [&link, type, body] { link.sendMessage(type, body); };
    });
    TapInScreen("Container/CostGroup/btnConfirm");
    TapPopupButton("BtnYes");
    expectInputIgnored();
    link.sendMessage = deliver;
    send();
    RunUntil([] { return SceneManager::Instance().IsLoading(); });
    expectInputIgnored();
    RunUntil([] { return IsScreenShown(Def::GameRerollEggLayer); });
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // After the cutscene, taps are only ignored until the player has seen the egg, even if another
    // finger is on the screen.
    auto& clock = Service<host::Clock>();
    double cutsceneEnd = 0;
    const Subscription subscription = NotificationHelper::Instance().On(
        NotificationDef::kEventOnCoupleCutSceneEnd, [&] { cutsceneEnd = clock.Time(); });
    host::Finger(2).Press({2, 600});
    const Vector2 accept = host::Finger::GetCenter(
        *GetScreenHolder().Current()->GetNode().Find("Container/btnConfirm"));
    const auto tryAccept = [&] {
        finger.TapImmediately(accept);
        return link.pendingRequests.Contains(C2SCoupleAttributeConfirmRequest::TYPE);
    };
    RunUntil([&] {
        app.RunFor(0.3);
        return tryAccept();
    });
    EXPECT_NEAR(clock.Time() - cutsceneEnd, 1.2, 0.25);
}

/// A fixture that breeds and hatches eggs by touch, with frequent disconnects.
struct BreedingWithDisconnects : Breeding {
    /// Randomly disconnects before the request is sent or before the response arrives, then logs in
    /// again. Returns true if it disconnected.
    bool DisconnectRandomly() {
        if (random() % 4 != 0) return false;
        for (auto frames = random() % 12; frames > 0; --frames) app.AdvanceFrame();
        ++disconnectCount;
        game.RestartServerAndReturnHome();
        return true;
    }

    void BreedEgg() {
        auto& screen = Open<CoupleUILayer>(Def::GameCoupleLayer);
        SelectParentsAndSkill(screen);
        TapInScreen("Container/CostGroup/btnConfirm");
        TapPopupButton("BtnYes");
        if (DisconnectRandomly()) return;
        RunUntil([] { return IsScreenShown(Def::GameRerollEggLayer); });
        WaitForCutscene();
        Accept();
    }
    void Accept() {
        if (random() % 2 == 0) {
            const int32_t gems = Me().Gems();
            TapInScreen("Container/FunctionGroup/Reroll/btnConfirm");
            if (HUDController::Instance().AnyAlert()) {
                TapPopupButton("BtnYes");
                if (DisconnectRandomly()) return;
                RunUntil([&] { return Me().Gems() < gems; });
                app.RunFor(0.5);
            }
        }
        TapInScreen("Container/btnConfirm");
        if (DisconnectRandomly()) return;
        RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
        app.RunFor(0.5);
        finger.Tap("GotItemHUD/Bg/Buttons/BtnRight");
        RunUntil([] { return IsScreenShown(Def::GameCoupleLayer); });
    }
    void Hatch(const std::shared_ptr<Ruvo>& egg) {
        constexpr std::string_view nest = "Container/Locator0/EggSlotCell/UIButton";
        auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
        if (egg->Status() == RuvoStatus::kLocateEgg) {
            hatchery.OnRuvoSelectChanged(egg);
            if (DisconnectRandomly()) return;
            RunUntil([&] { return egg->Status() == RuvoStatus::kLocateHatch; });
            app.RunFor(0.2);
        }
        const auto isReady = [&] {
            return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks();
        };
        if (!isReady()) {
            TapInScreen(nest);
            finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
            if (DisconnectRandomly()) return;
            RunUntil(isReady);
            app.RunFor(0.2);
        }
        TapInScreen(nest);
        if (DisconnectRandomly()) return;
        RunUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
        app.RunFor(4);
        finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
        app.RunFor(0.5);
    }

    std::mt19937 random{7};
    int disconnectCount = 0;
};

/// The environment variable EGGS sets the number of eggs.
TEST_F(BreedingWithDisconnects, NothingIsLostOrPaidTwice) {
    const char* const eggCountSetting = std::getenv("EGGS");
    const int32_t eggs = eggCountSetting ? std::atoi(eggCountSetting) : 2;
    GameWithServer::StartGame([](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.money = account.profile.gems = 10'000'000;
        account.profile.ruvoCapacity = 1000;
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = ruvo->maxLifePoint = 1000;
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
            account.AddItem(practice::MakeItem(stone, 1000, account.Id()));
        }
    });
    const int32_t expectedRuvoCount = Me().Ruvos().GetCount() + eggs;
    const auto findEgg = [] {
        const RuvoList unhatchedEggs = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
            return ruvo.Status() == RuvoStatus::kLocateEgg ||
                   ruvo.Status() == RuvoStatus::kLocateHatch;
        });
        return unhatchedEggs.empty() ? nullptr : unhatchedEggs.front();
    };
    for (;;) {
        if (RerollEggUILayer::ShowResumePrompt(GetScreenHolder())) {
            app.RunFor(0.5);
            SaveScreenshot("couple-unfinished");
            TapPopupButton("BtnConfirm");
            RunUntil([] { return IsScreenShown(Def::GameRerollEggLayer); });
            Accept();
        } else if (const auto egg = findEgg()) {
            Hatch(egg);
        } else if (Me().Ruvos().GetCount() < expectedRuvoCount) {
            BreedEgg();
        } else {
            break;
        }
        const practice::Account serverAccount = game.ServerAccount();
        ASSERT_EQ(Me().Money(), serverAccount.profile.money);
        ASSERT_EQ(Me().Gems(), serverAccount.profile.gems);
        ASSERT_EQ(Me().Ruvos().GetCount(), std::ssize(*serverAccount.profile.ruvos));
    }
    EXPECT_EQ(Me().Ruvos().GetCount(), expectedRuvoCount);
    // Breeding with a locked skill costs 1000 coins. Nothing else costs coins.
    EXPECT_EQ(Me().Money(), 10'000'000 - 1000 * eggs);
    EXPECT_GT(disconnectCount, 0);
}

}  // namespace
}  // namespace ruvo
