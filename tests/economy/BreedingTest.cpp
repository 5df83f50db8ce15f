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
#include "tests/screens/AtHome.h"
#include "tutorial/model/TutorialMgr.h"
#include "ui/adverts/GlobalAdsManager.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {
namespace {

struct Breeding : AtHome {
    void Enter() {
        AtHome::Enter([](practice::Account& account) {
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

    static std::string TextAt(std::string_view path) {
        return Service<host::Scenes>().FindNodeByPath(path)->Get<host::Text>()->GetText();
    }
    static std::string Message() { return TextAt("TroviHUD/Bg/ContentContainer/Container/Text"); }
    static const UIText& LabelIn(std::string_view path) {
        return *Screens().Current()->GetNode().Find(path)->Get<UIText>();
    }
    static UIHolder& Screens() { return SceneManager::Instance().getScene()->GetUIHolder(); }
    static bool IsShown(std::string_view screen) {
        return !Screens().IsAnimating() && Screens().Current()->GetNode().Name() == screen;
    }
    void TapIn(std::string_view path) {
        finger.Tap(*Screens().Current()->GetNode().Find(path));
        app.RunFor(0.5);
    }
    void Answer(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.RunFor(0.3);
    }

    void ChooseParent(CoupleUILayer& screen, std::string_view place,
                      const std::shared_ptr<Ruvo>& ruvo) {
        TapIn(Format("Container/{0}/UIButton", place));
        SaveScreenshot("couple-picker");
        finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
        app.RunFor(0.3);
        screen.OnRuvoSelectChanged(ruvo);
    }
    /// Chooses two parents of different species, gives priority to the left one, and keeps a skill.
    void Choose(CoupleUILayer& screen) {
        const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
        ChooseParent(screen, "ParentL", ruvos.at(0));
        ChooseParent(screen, "ParentR", ruvos.at(5));
        app.RunFor(0.5);
        SaveScreenshot("couple-parents");
        TapIn("Container/PetChooseType/UIButton");
        TapIn("Container/SkillGroup/1");
    }
    void Breed() {
        TapIn("Container/CostGroup/btnConfirm");
        SaveScreenshot("couple-confirm");
        Answer("BtnYes");
        RunUntil([] { return IsShown(Def::GameRerollEggLayer); });
    }
    void WatchCutscene() {
        RunUntil([] { return !SceneManager::Instance().HasCutScene(); });
        app.RunFor(0.5);
    }
};

TEST_F(Breeding, EggCanBeBredRerolledAndHatched) {
    Service<StaticDataContainer>().Replace(WithGemsForLocks());
    Enter();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    SaveScreenshot("couple-empty");
    for (const char* const place : {"ParentL", "ParentR"}) {
        ChooseParent(couple, place, Me().Ruvos().GetAllRuvo().front());
    }
    EXPECT_FALSE(Screens()
                     .Current()
                     ->GetNode()
                     .Find("Container/CostGroup/btnConfirm")
                     ->Get<UIButton>()
                     ->IsInteractable())
        << "a creature can't be both parents";
    Choose(couple);
    SaveScreenshot("couple-full");
    EXPECT_EQ(LabelIn("Container/ParentL/LP/txtValue").GetText(), "1 / 2");
    EXPECT_EQ(LabelIn("Container/CostGroup/btnConfirm/Label").GetColor(), host::white)
        << "the player can afford it";
    // Three quick taps cycle back to the first option and release the kept skill.
    const UIText& locks = LabelIn("Container/CostGroup/SkillLock/txtCurrency");
    ChooseParent(couple, "ParentL", Me().Ruvos().GetAllRuvo().front());
    EXPECT_EQ(locks.GetText(), "1") << "choosing the same parent again keeps the lock";
    const UIText& decider = LabelIn("Container/PetChooseType/Meaning/Text");
    const std::string chosen = decider.GetText();
    const Vector2 dial = host::Finger::GetCenter(
        *Screens().Current()->GetNode().Find("Container/PetChooseType/UIButton"));
    for (int i = 0; i < 3; ++i) finger.TapImmediately(dial);
    EXPECT_EQ(decider.GetText(), chosen);
    EXPECT_EQ(locks.GetText(), "0");
    TapIn("Container/SkillGroup/1");
    TapIn("Container/EggGroup/RuvoDetail/Basic/Attribute/DEF");
    Me().Ruvos().SetMax(Me().Ruvos().GetCount());
    TapIn("Container/CostGroup/btnConfirm");
    EXPECT_EQ(Message(), LanguageMgr::getText("common/inventoryFull"));
    Answer("BtnNo");
    Me().Ruvos().SetMax(Me().Ruvos().GetCount() + 1);
    const int32_t coins = Me().Money(), gems = Me().Gems(), ruvos = Me().Ruvos().GetCount();
    Breed();
    EXPECT_EQ(Me().Money(), coins - 1250);
    EXPECT_EQ(Me().Gems(), gems - 10);
    EXPECT_EQ(Me().Ruvos().GetCount(), ruvos + 1);
    constexpr int32_t defence = 2;
    EXPECT_EQ(game.ServerAccount().profile.lastCoupleRecord->keepUVs, std::vector{defence})
        << "the locked attribute is kept";
    EXPECT_TRUE(SceneManager::Instance().HasCutScene());
    WatchCutscene();
    SaveScreenshot("reroll");
    // The response to a breeding tutorial may contain the same egg again.
    NotificationHelper::Instance().notice(NotificationDef::kEventOnCoupleSuccess,
                                          Me().LastCoupleRecord()->uid);
    app.RunFor(0.5);
    EXPECT_FALSE(SceneManager::Instance().IsLoading() || SceneManager::Instance().HasCutScene());
    TapIn("Container/FunctionGroup/ADS/btnConfirm");
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().pendingRequests.IsPlayerWaiting())
        << "nothing is requested if the advert is skipped";
    HUDController::DismissLoadingHUD();
    app.RunFor(0.5);

    const int32_t before = Me().Gems();
    EXPECT_EQ(LabelIn("Container/FunctionGroup/Reroll/txtCost").GetText(), "7")
        << "each reroll charges for the locks again";
    TapIn("Container/FunctionGroup/Reroll/btnConfirm");
    Answer("BtnYes");
    const auto* const label =
        Screens().Current()->GetNode().Find("Container/FunctionGroup/Reroll/RerollLabel");
    RunUntil([&] { return label->Get<UIText>()->GetText().ends_with("2/3"); });
    EXPECT_EQ(Me().Gems(), before - 7);
    app.RunFor(0.2);
    SaveScreenshot("reroll-again");
    const UIText& price = LabelIn("Container/FunctionGroup/Reroll/txtCost");
    EXPECT_EQ(price.GetColor(), host::white);
    Me().SetGems(6);
    Screens().Current()->Show();
    SaveScreenshot("reroll-poor");
    EXPECT_NE(price.GetColor(), host::white);
    EXPECT_TRUE(Screens().Current()->OnBackPressed());

    TapIn("Container/btnConfirm");
    RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
    app.RunFor(0.6);
    SaveScreenshot("reroll-accepted");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    RunUntil([] { return IsShown(Def::GameHatchLayer); });
    EXPECT_EQ(game.ServerAccount().profile.lastCoupleRecord, std::nullopt);

    const auto egg = Me().Ruvos().GetAllRuvo().back();
    auto& hatchery = dynamic_cast<HatchUILayer&>(*Screens().Current());
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    SaveScreenshot("hatch-picker");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.RunFor(0.3);
    hatchery.OnRuvoSelectChanged(egg);
    RunUntil([&] { return egg->Status() == RuvoStatus::kLocateHatch; });
    app.RunFor(0.2);
    SaveScreenshot("hatch-waiting");
    EXPECT_EQ(LabelIn("Container/Locator1/EggSlotCell/TitleBG/Text").GetText(),
              Def::GetEggName(egg->FindEggRate()));
    const int32_t left = Me().Gems();
    Me().SetGems(1);
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 1900);
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    app.RunFor(0.3);
    EXPECT_EQ(Message(), Format(LanguageMgr::getText("common/notEnough/gem"), 2));
    Answer("BtnNo");
    Me().SetGems(left);
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 700);
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    SaveScreenshot("hatch-boost");
    EXPECT_EQ(TextAt("HatchBoostHUD/Bg/Buttons/Gems/txtCost"), "1");
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    RunUntil([&] { return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks(); });
    app.RunFor(1.2);
    SaveScreenshot("hatch-ready");
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    RunUntil([&] { return egg->Status() == RuvoStatus::kLocateUnknown; });
    RunUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
    app.RunFor(4);
    finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
    app.RunFor(0.5);
    EXPECT_TRUE(IsShown(Def::GameHatchLayer));
    SaveScreenshot("hatch-empty");

    Choose(Open<CoupleUILayer>(Def::GameCoupleLayer));
    TapIn("Container/CostGroup/btnConfirm");
    EXPECT_EQ(Message(), LanguageMgr::getText("popup/couple/LP/zero"))
        << "the parents have only one life point left";
}

TEST_F(Breeding, UnreadyEggCanBeTappedAgain) {
    AtHome::Enter([](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.ruvos->push_back(
            practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateHatch));
    });
    constexpr std::string_view nest = "Container/Locator0/EggSlotCell/UIButton";
    const auto egg = Me().Ruvos().GetAllRuvo().back();
    auto& link = Service<ServerLink>();
    const auto deliver = std::exchange(link.deliver, [](auto, const MessageBody&) {});
    Open<HatchUILayer>(Def::GameHatchLayer);
    TapIn(nest);
    link.deliver = deliver;
    HUDController::DismissLoadingHUD();
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 1000);
    Me().Ruvos().updateRuvos({egg});
    TapIn(nest);
    EXPECT_FALSE(ObjectExists("HatchBoostHUD")) << "the server hasn't responded yet";
    // The server sends the egg again instead of the creature.
    link.pendingRequests = {};
    Me().Ruvos().updateRuvos({egg});
    TapIn(nest);
    EXPECT_TRUE(ObjectExists("HatchBoostHUD"));
}

TEST_F(Breeding, LaterTutorialEggsTakeTimeToHatch) {
    const std::string nest = "UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton";
    auto& data = Service<StaticDataContainer>();
    const int32_t added = data.GetTutorialData().Count();
    Json tables = ReadStaticData();
    tables["tutorialData"].push_back(
        {{"id", added}, {"chapter", 7}, {"type", 1}, {"objectPath", nest}});
    data.Replace(tables);
    AtHome::Enter([&](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.tutorialStep = added;
        auto egg = practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateHatch);
        egg.hatchTimeStamp = practice::Now() + 5000;
        account.profile.ruvos->push_back(egg);
    });
    EXPECT_EQ(Service<TutorialMgr>().GetCurrentStep(), added);
    Open<HatchUILayer>(Def::GameHatchLayer);
    finger.Tap(nest);
    app.RunFor(0.5);
    EXPECT_TRUE(ObjectExists("HatchBoostHUD")) << "the egg isn't ready yet";
}

TEST_F(Breeding, NestIsFreeAfterRejectedEgg) {
    Enter();
    auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
    // The server rejects this creature, since it isn't an egg.
    hatchery.OnRuvoSelectChanged(Me().Ruvos().GetAllRuvo().front());
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>(); });
    app.RunFor(0.5);
    Answer("BtnConfirm");
    const auto& title = *hatchery.GetNode().Find("Container/Locator0/EggSlotCell/TitleBG/Text");
    EXPECT_EQ(title.Get<UIText>()->GetText(), LanguageMgr::getText("hatch/item/title"));
    // The nest can be used again.
    TapIn("Container/Locator0/EggSlotCell/UIButton");
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
}

TEST_F(Breeding, EggScreenOpensEvenIfCutsceneFails) {
    using enum Def::RuvoAttributeType;
    Enter();
    const auto egg = Me().Ruvos().GetAllRuvo().front();
    for (const int32_t rerollsLeft : {0, 1}) {
        RerollEggUILayer::PushRerollEggUILayer(false, 0, {AD, AP}, egg->UID(), rerollsLeft, {}, {},
                                               Screens(), false);
        app.RunFor(0.5);
        RunUntil([] { return IsShown(Def::GameRerollEggLayer); });
        TapIn("Container/FunctionGroup/Reroll/btnConfirm");
        EXPECT_EQ(HUDController::Instance().findHUD<CommonHUD>() != nullptr, rerollsLeft == 1);
    }
}

TEST_F(Breeding, InterruptedEggIsOfferedAtHome) {
    Enter();
    Choose(Open<CoupleUILayer>(Def::GameCoupleLayer));
    TapIn("Container/CostGroup/btnConfirm");
    Answer("BtnYes");
    RunUntil([] { return SceneManager::Instance().HasCutScene(); });
    for (const auto scene : {Def::SceneMainGame2, Def::SceneHome}) {
        SceneManager::Instance().replaceScene(scene);
        RunUntil([] { return !SceneManager::Instance().IsLoading(); });
    }
    RunUntil([] { return HUDController::Instance().findHUD<CommonHUD>(); });
    Answer("BtnConfirm");
    RunUntil([] { return IsShown(Def::GameRerollEggLayer); });
    TapIn("Container/btnConfirm");
    RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
    EXPECT_EQ(Me().LastCoupleRecord(), std::nullopt);
}

TEST_F(Breeding, StageShowsBothParentsAndHearts) {
    Enter();
    Screens().GetNode().SetActive(false);
    RegisterWaitingComponents();
    const RuvoList pair = {Me().Ruvos().GetAllRuvo().at(0), Me().Ruvos().GetAllRuvo().at(5)};
    auto& stage = *host::CreateFromTemplate("ReplaceEnv/CoupleStage").Get<CoupleReplaceEnv>();
    stage.Init(pair);
    stage.EnvUI().SetHeartL(6);
    stage.EnvUI().SetHeartR(-1);
    app.RunFor(0.5);
    SaveScreenshot("stage");
    const auto isSeen = [&](std::string_view path) {
        return stage.GetNode().Find("Camera/Canvas/" + std::string(path))->IsActive();
    };
    EXPECT_TRUE(isSeen("CharBgL/HeartGroup/h (6)") && isSeen("CharBgL/HeartGroup/Heart_red"));
    EXPECT_FALSE(isSeen("CharBgL/HeartGroup/h (7)") || isSeen("CharBgR/HeartGroup/h (0)"));
    EXPECT_FALSE(isSeen("CharBgR/HeartGroup/Heart_red"));

    // Models are reused when a creature is shown again.
    const host::Node* const places = stage.GetNode().Find("CharLocatorL");
    const int models = places->ChildCount();
    stage.ChangeRuvo(0, nullptr);
    stage.ChangeRuvo(0, pair[0].get());
    EXPECT_EQ(places->ChildCount(), models);
}

TEST_F(Breeding, IgnoresInputUntilEggIsShown) {
    Enter();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    Choose(couple);
    Me().SetMoney(Me().Money() * 2);
    const auto tryEverything = [&] {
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
        EXPECT_TRUE(scenes.IsLoading() && IsShown(Def::GameCoupleLayer));
    };
    auto& link = Service<ServerLink>();
    std::function<void()> send;
    const auto deliver = std::exchange(link.deliver, [&](auto type, const MessageBody& body) {
        send = [&link, type, body] { link.deliver(type, body); };
    });
    TapIn("Container/CostGroup/btnConfirm");
    Answer("BtnYes");
    tryEverything();
    link.deliver = deliver;
    send();
    RunUntil([] { return SceneManager::Instance().IsLoading(); });
    tryEverything();
    RunUntil([] { return IsShown(Def::GameRerollEggLayer); });
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // After the cutscene, taps are only ignored until the player has seen the egg, even if another
    // finger is on the screen.
    auto& clock = Service<host::Clock>();
    double cutsceneEnd = 0;
    const Subscription hearing = NotificationHelper::Instance().On(
        NotificationDef::kEventOnCoupleCutSceneEnd, [&] { cutsceneEnd = clock.Time(); });
    host::Finger(2).Press({2, 600});
    const Vector2 accept =
        host::Finger::GetCenter(*Screens().Current()->GetNode().Find("Container/btnConfirm"));
    const auto isAccepting = [&] {
        finger.TapImmediately(accept);
        return link.pendingRequests.Contains(C2SCoupleAttributeConfirmRequest::TYPE);
    };
    RunUntil([&] {
        app.RunFor(0.3);
        return isAccepting();
    });
    EXPECT_NEAR(clock.Time() - cutsceneEnd, 1.2, 0.25);
}

/// A fixture that breeds and hatches eggs by touch, with frequent disconnects.
struct BreedingWithDisconnects : Breeding {
    /// Randomly disconnects before the request is sent or before the response arrives, then logs in
    /// again. Returns true if it did.
    bool DisconnectAtRandom() {
        if (random() % 4 != 0) return false;
        for (auto frames = random() % 12; frames > 0; --frames) app.AdvanceFrame();
        ++disconnects;
        game.RestartServerAndReturnHome();
        return true;
    }

    void Breed() {
        auto& screen = Open<CoupleUILayer>(Def::GameCoupleLayer);
        Choose(screen);
        TapIn("Container/CostGroup/btnConfirm");
        Answer("BtnYes");
        if (DisconnectAtRandom()) return;
        RunUntil([] { return IsShown(Def::GameRerollEggLayer); });
        WatchCutscene();
        Accept();
    }
    void Accept() {
        if (random() % 2 == 0) {
            const int32_t gems = Me().Gems();
            TapIn("Container/FunctionGroup/Reroll/btnConfirm");
            if (HUDController::Instance().AnyAlert()) {
                Answer("BtnYes");
                if (DisconnectAtRandom()) return;
                RunUntil([&] { return Me().Gems() < gems; });
                app.RunFor(0.5);
            }
        }
        TapIn("Container/btnConfirm");
        if (DisconnectAtRandom()) return;
        RunUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
        app.RunFor(0.5);
        finger.Tap("GotItemHUD/Bg/Buttons/BtnRight");
        RunUntil([] { return IsShown(Def::GameCoupleLayer); });
    }
    void Hatch(const std::shared_ptr<Ruvo>& egg) {
        constexpr std::string_view nest = "Container/Locator0/EggSlotCell/UIButton";
        auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
        if (egg->Status() == RuvoStatus::kLocateEgg) {
            hatchery.OnRuvoSelectChanged(egg);
            if (DisconnectAtRandom()) return;
            RunUntil([&] { return egg->Status() == RuvoStatus::kLocateHatch; });
            app.RunFor(0.2);
        }
        const auto isReady = [&] {
            return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks();
        };
        if (!isReady()) {
            TapIn(nest);
            finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
            if (DisconnectAtRandom()) return;
            RunUntil(isReady);
            app.RunFor(0.2);
        }
        TapIn(nest);
        if (DisconnectAtRandom()) return;
        RunUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
        app.RunFor(4);
        finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
        app.RunFor(0.5);
    }

    std::mt19937 random{7};
    int disconnects = 0;
};

/// The environment variable EGGS sets the number of eggs.
TEST_F(BreedingWithDisconnects, NothingIsLostOrPaidTwice) {
    const char* const wanted = std::getenv("EGGS");
    const int32_t eggs = wanted ? std::atoi(wanted) : 2;
    AtHome::Enter([](practice::Account& account) {
        AddWeeksOfProgress(account);
        account.profile.money = account.profile.gems = 10'000'000;
        account.profile.ruvoCapacity = 1000;
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = ruvo->maxLifePoint = 1000;
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
            account.AddItem(practice::MakeItem(stone, 1000, account.Id()));
        }
    });
    const int32_t wantedRuvos = Me().Ruvos().GetCount() + eggs;
    const auto findEgg = [] {
        const RuvoList found = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
            return ruvo.Status() == RuvoStatus::kLocateEgg ||
                   ruvo.Status() == RuvoStatus::kLocateHatch;
        });
        return found.empty() ? nullptr : found.front();
    };
    for (;;) {
        if (RerollEggUILayer::OfferUnfinishedEgg(Screens())) {
            app.RunFor(0.5);
            SaveScreenshot("couple-unfinished");
            Answer("BtnConfirm");
            RunUntil([] { return IsShown(Def::GameRerollEggLayer); });
            Accept();
        } else if (const auto egg = findEgg()) {
            Hatch(egg);
        } else if (Me().Ruvos().GetCount() < wantedRuvos) {
            Breed();
        } else {
            break;
        }
        const practice::Account server = game.ServerAccount();
        ASSERT_EQ(Me().Money(), server.profile.money);
        ASSERT_EQ(Me().Gems(), server.profile.gems);
        ASSERT_EQ(Me().Ruvos().GetCount(), std::ssize(*server.profile.ruvos));
    }
    EXPECT_EQ(Me().Ruvos().GetCount(), wantedRuvos);
    // Breeding with a kept skill costs 1000 coins. Nothing else costs coins.
    EXPECT_EQ(Me().Money(), 10'000'000 - 1000 * eggs);
    EXPECT_GT(disconnects, 0);
}

}  // namespace
}  // namespace ruvo
