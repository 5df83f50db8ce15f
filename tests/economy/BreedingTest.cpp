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
            HasPlayedForWeeks(account);
            // All of this is enough for one egg.
            account.profile.money = 1250;
            account.profile.ruvoCapacity = static_cast<int32_t>(account.profile.ruvos->size()) + 1;
            for (auto& ruvo : *account.profile.ruvos) {
                ruvo->maxLifePoint = 2;
                ruvo->lifePoint = 1;
            }
            for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
                account.Take(practice::MakeItem(stone, 1, account.Id()));
            }
        });
    }

    static std::string TextAt(std::string_view path) {
        return Service<host::Scenes>().FindPath(path)->Get<host::Text>()->GetText();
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
        app.PlayFor(0.5);
    }
    void Answer(std::string_view button) {
        finger.Tap("TroviHUD/Bg/Buttons/" + std::string(button));
        app.PlayFor(0.3);
    }

    void ChooseParent(CoupleUILayer& screen, std::string_view place,
                      const std::shared_ptr<Ruvo>& ruvo) {
        TapIn(Format("Container/{0}/UIButton", place));
        Shoot("couple-picker");
        finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
        app.PlayFor(0.3);
        screen.OnRuvoSelectChanged(ruvo);
    }
    /// Two parents of different species, of whom the left one decides, and a kept skill.
    void Choose(CoupleUILayer& screen) {
        const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
        ChooseParent(screen, "ParentL", ruvos.at(0));
        ChooseParent(screen, "ParentR", ruvos.at(5));
        app.PlayFor(0.5);
        Shoot("couple-parents");
        TapIn("Container/PetChooseType/UIButton");
        TapIn("Container/SkillGroup/1");
    }
    void Breed() {
        TapIn("Container/CostGroup/btnConfirm");
        Shoot("couple-confirm");
        Answer("BtnYes");
        PlayUntil([] { return IsShown(Def::GameRerollEggLayer); });
    }
    void WatchFilm() {
        PlayUntil([] { return !SceneManager::Instance().HasCutScene(); });
        app.PlayFor(0.5);
    }
};

TEST_F(Breeding, AnEggIsBredDrawnAnewAcceptedAndHatched) {
    Service<StaticDataContainer>().Replace(WithGemsForLocks());
    Enter();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    Shoot("couple-empty");
    for (const char* const place : {"ParentL", "ParentR"}) {
        ChooseParent(couple, place, Me().Ruvos().GetAllRuvo().front());
    }
    EXPECT_FALSE(Screens()
                     .Current()
                     ->GetNode()
                     .Find("Container/CostGroup/btnConfirm")
                     ->Get<UIButton>()
                     ->IsInteractable())
        << "nobody is both parents";
    Choose(couple);
    Shoot("couple-full");
    EXPECT_EQ(LabelIn("Container/ParentL/LP/txtValue").GetText(), "1 / 2");
    EXPECT_EQ(LabelIn("Container/CostGroup/btnConfirm/Label").GetColor(), host::white)
        << "it can be paid";
    // Once round, however quickly, and nobody pays for a lock of the choice before.
    const UIText& locks = LabelIn("Container/CostGroup/SkillLock/txtCurrency");
    ChooseParent(couple, "ParentL", Me().Ruvos().GetAllRuvo().front());
    EXPECT_EQ(locks.GetText(), "1") << "who has only looked keeps it";
    const UIText& decider = LabelIn("Container/PetChooseType/Meaning/Text");
    const std::string chosen = decider.GetText();
    const Vector2 dial = host::Finger::MiddleOf(
        *Screens().Current()->GetNode().Find("Container/PetChooseType/UIButton"));
    for (int i = 0; i < 3; ++i) finger.TapAtOnce(dial);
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
    EXPECT_EQ(game.OnServer().profile.lastCoupleRecord->keepUVs, std::vector{defence})
        << "what was locked is kept";
    EXPECT_TRUE(SceneManager::Instance().HasCutScene());
    WatchFilm();
    Shoot("reroll");
    // The answer to the lesson about the egg may name it, too.
    NotificationHelper::Instance().notice(NotificationDef::kEventOnCoupleSuccess,
                                          Me().LastCoupleRecord()->uid);
    app.PlayFor(0.5);
    EXPECT_FALSE(SceneManager::Instance().IsLoading() || SceneManager::Instance().HasCutScene());
    TapIn("Container/FunctionGroup/ADS/btnConfirm");
    NotificationHelper::Instance().notice(NotificationDef::kEventOnAdsEnd, AdsResult::Skipped);
    EXPECT_FALSE(Service<ServerLink>().underWay.IsAwaited()) << "who skips an advert sees nothing";
    HUDController::DismissLoadingHUD();
    app.PlayFor(0.5);

    const int32_t before = Me().Gems();
    EXPECT_EQ(LabelIn("Container/FunctionGroup/Reroll/txtCost").GetText(), "7")
        << "each lock costs anew";
    TapIn("Container/FunctionGroup/Reroll/btnConfirm");
    Answer("BtnYes");
    const auto* const label =
        Screens().Current()->GetNode().Find("Container/FunctionGroup/Reroll/RerollLabel");
    PlayUntil([&] { return label->Get<UIText>()->GetText().ends_with("2/3"); });
    EXPECT_EQ(Me().Gems(), before - 7);
    app.PlayFor(0.2);
    Shoot("reroll-again");
    const UIText& price = LabelIn("Container/FunctionGroup/Reroll/txtCost");
    EXPECT_EQ(price.GetColor(), host::white);
    Me().SetGems(6);
    Screens().Current()->Show();
    Shoot("reroll-poor");
    EXPECT_NE(price.GetColor(), host::white);
    EXPECT_TRUE(Screens().Current()->OnBackPressed());

    TapIn("Container/btnConfirm");
    PlayUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
    app.PlayFor(0.6);
    Shoot("reroll-accepted");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnLeft");
    PlayUntil([] { return IsShown(Def::GameHatchLayer); });
    EXPECT_EQ(game.OnServer().profile.lastCoupleRecord, std::nullopt);

    const auto egg = Me().Ruvos().GetAllRuvo().back();
    auto& hatchery = dynamic_cast<HatchUILayer&>(*Screens().Current());
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    Shoot("hatch-picker");
    finger.Tap("RuvoSelectHUD/Bg/Content/BtnCancel");
    app.PlayFor(0.3);
    hatchery.OnRuvoSelectChanged(egg);
    PlayUntil([&] { return egg->Status() == RuvoStatus::kLocateHatch; });
    app.PlayFor(0.2);
    Shoot("hatch-waiting");
    EXPECT_EQ(LabelIn("Container/Locator1/EggSlotCell/TitleBG/Text").GetText(),
              Def::GetEggName(egg->FindEggRate()));
    const int32_t left = Me().Gems();
    Me().SetGems(1);
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 1900);
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    app.PlayFor(0.3);
    EXPECT_EQ(Message(), Format(LanguageMgr::getText("common/notEnough/gem"), 2));
    Answer("BtnNo");
    Me().SetGems(left);
    egg->SetHatchTimeStamp(Service<ServerTime>().NowTicks() + 700);
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    Shoot("hatch-boost");
    EXPECT_EQ(TextAt("HatchBoostHUD/Bg/Buttons/Gems/txtCost"), "1");
    finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
    PlayUntil([&] { return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks(); });
    app.PlayFor(1.2);
    Shoot("hatch-ready");
    TapIn("Container/Locator1/EggSlotCell/UIButton");
    PlayUntil([&] { return egg->Status() == RuvoStatus::kLocateUnknown; });
    PlayUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
    app.PlayFor(4);
    finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
    app.PlayFor(0.5);
    EXPECT_TRUE(IsShown(Def::GameHatchLayer));
    Shoot("hatch-empty");

    Choose(Open<CoupleUILayer>(Def::GameCoupleLayer));
    TapIn("Container/CostGroup/btnConfirm");
    EXPECT_EQ(Message(), LanguageMgr::getText("popup/couple/LP/zero"))
        << "the parents have one life point left";
}

TEST_F(Breeding, AnEggThatIsNotReadyByTheServersClockCanBeTappedAgain) {
    AtHome::Enter([](practice::Account& account) {
        HasPlayedForWeeks(account);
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
    EXPECT_FALSE(IsThere("HatchBoostHUD")) << "the answer is yet to come";
    // Instead of the creature, it tells the egg anew.
    link.underWay = {};
    Me().Ruvos().updateRuvos({egg});
    TapIn(nest);
    EXPECT_TRUE(IsThere("HatchBoostHUD"));
}

TEST_F(Breeding, LaterEggsTakeTheirTimeInALongerGuide) {
    const std::string nest = "UIHolder/GameHatchLayer/Container/Locator0/EggSlotCell/UIButton";
    auto& data = Service<StaticDataContainer>();
    const int32_t added = data.GetTutorialData().Count();
    Json tables = ReadStaticData();
    tables["tutorialData"].push_back(
        {{"id", added}, {"chapter", 7}, {"type", 1}, {"objectPath", nest}});
    data.Replace(tables);
    AtHome::Enter([&](practice::Account& account) {
        HasPlayedForWeeks(account);
        account.profile.tutorialStep = added;
        auto egg = practice::MakeRuvo(2, account.Id(), RuvoStatus::kLocateHatch);
        egg.hatchTimeStamp = practice::Now() + 5000;
        account.profile.ruvos->push_back(egg);
    });
    EXPECT_EQ(Service<TutorialMgr>().GetCurrentStep(), added);
    Open<HatchUILayer>(Def::GameHatchLayer);
    finger.Tap(nest);
    app.PlayFor(0.5);
    EXPECT_TRUE(IsThere("HatchBoostHUD")) << "it isn't ready yet";
}

TEST_F(Breeding, ARefusedNestIsFreeAgain) {
    Enter();
    auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
    // The server knows that this is no egg.
    hatchery.OnRuvoSelectChanged(Me().Ruvos().GetAllRuvo().front());
    PlayUntil([] { return HUDController::Instance().findHUD<CommonHUD>(); });
    app.PlayFor(0.5);
    Answer("BtnConfirm");
    const auto& title = *hatchery.GetNode().Find("Container/Locator0/EggSlotCell/TitleBG/Text");
    EXPECT_EQ(title.Get<UIText>()->GetText(), LanguageMgr::getText("hatch/item/title"));
    // And it can be used again.
    TapIn("Container/Locator0/EggSlotCell/UIButton");
    EXPECT_TRUE(HUDController::Instance().AnyAlert());
}

TEST_F(Breeding, BehindAFilmThatCannotBeShownTheEggIsReady) {
    using enum Def::RuvoAttributeType;
    Enter();
    const auto egg = Me().Ruvos().GetAllRuvo().front();
    for (const int32_t rerollsLeft : {0, 1}) {
        RerollEggUILayer::PushRerollEggUILayer(false, 0, {AD, AP}, egg->UID(), rerollsLeft, {}, {},
                                               Screens(), false);
        app.PlayFor(0.5);
        PlayUntil([] { return IsShown(Def::GameRerollEggLayer); });
        TapIn("Container/FunctionGroup/Reroll/btnConfirm");
        EXPECT_EQ(HUDController::Instance().findHUD<CommonHUD>() != nullptr, rerollsLeft == 1);
    }
}

TEST_F(Breeding, AnEggIsOfferedAtHomeWhenADuelBeginsDuringItsFilm) {
    Enter();
    Choose(Open<CoupleUILayer>(Def::GameCoupleLayer));
    TapIn("Container/CostGroup/btnConfirm");
    Answer("BtnYes");
    PlayUntil([] { return SceneManager::Instance().HasCutScene(); });
    for (const auto scene : {Def::SceneMainGame2, Def::SceneHome}) {
        SceneManager::Instance().replaceScene(scene);
        PlayUntil([] { return !SceneManager::Instance().IsLoading(); });
    }
    PlayUntil([] { return HUDController::Instance().findHUD<CommonHUD>(); });
    Answer("BtnConfirm");
    PlayUntil([] { return IsShown(Def::GameRerollEggLayer); });
    TapIn("Container/btnConfirm");
    PlayUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
    EXPECT_EQ(Me().LastCoupleRecord(), std::nullopt);
}

TEST_F(Breeding, TwoCreaturesStandOnTheirStageWithTheirHearts) {
    Enter();
    Screens().GetNode().SetActive(false);
    RegisterWaitingComponents();
    const RuvoList pair = {Me().Ruvos().GetAllRuvo().at(0), Me().Ruvos().GetAllRuvo().at(5)};
    auto& stage = *host::CreateFromTemplate("ReplaceEnv/CoupleStage").Get<CoupleReplaceEnv>();
    stage.Init(pair);
    stage.EnvUI().SetHeartL(6);
    stage.EnvUI().SetHeartR(-1);
    app.PlayFor(0.5);
    Shoot("stage");
    const auto isSeen = [&](std::string_view path) {
        return stage.GetNode().Find("Camera/Canvas/" + std::string(path))->IsActive();
    };
    EXPECT_TRUE(isSeen("CharBgL/HeartGroup/h (6)") && isSeen("CharBgL/HeartGroup/Heart_red"));
    EXPECT_FALSE(isSeen("CharBgL/HeartGroup/h (7)") || isSeen("CharBgR/HeartGroup/h (0)"));
    EXPECT_FALSE(isSeen("CharBgR/HeartGroup/Heart_red"));

    // A model that is not needed for a while comes back.
    const host::Node* const places = stage.GetNode().Find("CharLocatorL");
    const int models = places->ChildCount();
    stage.ChangeRuvo(0, nullptr);
    stage.ChangeRuvo(0, pair[0].get());
    EXPECT_EQ(places->ChildCount(), models);
}

TEST_F(Breeding, FromTheYesToTheEggThePageHearsNothing) {
    Enter();
    auto& couple = Open<CoupleUILayer>(Def::GameCoupleLayer);
    Choose(couple);
    Me().SetMoney(Me().Money() * 2);
    const auto tryEverything = [&] {
        SceneManager& scenes = SceneManager::Instance();
        const bool wasLoading = scenes.IsLoading();
        // As any message of the server does.
        HUDController::DismissLoadingHUD();
        for (const char* const path :
             {"Container/CostGroup/btnConfirm", "Container/ParentL/UIButton"}) {
            finger.TapAtOnce(host::Finger::MiddleOf(*couple.GetNode().Find(path)));
        }
        EXPECT_FALSE(IsThere("TroviHUD") || IsThere("RuvoSelectHUD"));
        if (!wasLoading) return;
        MainApplication::Instance().OnBackPressed();
        app.Frame();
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
    PlayUntil([] { return SceneManager::Instance().IsLoading(); });
    tryEverything();
    PlayUntil([] { return IsShown(Def::GameRerollEggLayer); });
    EXPECT_FALSE(HUDController::Instance().AnyAlert());

    // Whoever taps on has not seen the egg when the film ends, but doesn't tap for ever in vain,
    // even with a thumb at the edge.
    auto& clock = Service<host::Clock>();
    double filmEnd = 0;
    const Subscription hearing = NotificationHelper::Instance().On(
        NotificationDef::kEventOnCoupleCutSceneEnd, [&] { filmEnd = clock.Time(); });
    host::Finger(2).Press({2, 600});
    const Vector2 accept =
        host::Finger::MiddleOf(*Screens().Current()->GetNode().Find("Container/btnConfirm"));
    const auto isAccepting = [&] {
        finger.TapAtOnce(accept);
        return link.underWay.Contains(C2SCoupleAttributeConfirmRequest::TYPE);
    };
    PlayUntil([&] {
        app.PlayFor(0.3);
        return isAccepting();
    });
    EXPECT_NEAR(clock.Time() - filmEnd, 1.2, 0.25);
}

/// Breeds and hatches by finger, while the line is cut again and again.
struct CutLines : Breeding {
    /// Sometimes the line is cut before the answer comes, or before the request has left. Then the
    /// player starts the game again.
    bool IsCut() {
        if (random() % 4 != 0) return false;
        for (auto frames = random() % 12; frames > 0; --frames) app.Frame();
        ++cuts;
        game.ComeBack();
        return true;
    }

    void Breed() {
        auto& screen = Open<CoupleUILayer>(Def::GameCoupleLayer);
        Choose(screen);
        TapIn("Container/CostGroup/btnConfirm");
        Answer("BtnYes");
        if (IsCut()) return;
        PlayUntil([] { return IsShown(Def::GameRerollEggLayer); });
        WatchFilm();
        Accept();
    }
    void Accept() {
        if (random() % 2 == 0) {
            const int32_t gems = Me().Gems();
            TapIn("Container/FunctionGroup/Reroll/btnConfirm");
            if (HUDController::Instance().AnyAlert()) {
                Answer("BtnYes");
                if (IsCut()) return;
                PlayUntil([&] { return Me().Gems() < gems; });
                app.PlayFor(0.5);
            }
        }
        TapIn("Container/btnConfirm");
        if (IsCut()) return;
        PlayUntil([] { return HUDController::Instance().findHUD<GotItemHUD>(); });
        app.PlayFor(0.5);
        finger.Tap("GotItemHUD/Bg/Buttons/BtnRight");
        PlayUntil([] { return IsShown(Def::GameCoupleLayer); });
    }
    void Hatch(const std::shared_ptr<Ruvo>& egg) {
        constexpr std::string_view nest = "Container/Locator0/EggSlotCell/UIButton";
        auto& hatchery = Open<HatchUILayer>(Def::GameHatchLayer);
        if (egg->Status() == RuvoStatus::kLocateEgg) {
            hatchery.OnRuvoSelectChanged(egg);
            if (IsCut()) return;
            PlayUntil([&] { return egg->Status() == RuvoStatus::kLocateHatch; });
            app.PlayFor(0.2);
        }
        const auto isReady = [&] {
            return egg->HatchTimeStamp() <= Service<ServerTime>().NowTicks();
        };
        if (!isReady()) {
            TapIn(nest);
            finger.Tap("HatchBoostHUD/Bg/Buttons/Gems/BtnGem");
            if (IsCut()) return;
            PlayUntil(isReady);
            app.PlayFor(0.2);
        }
        TapIn(nest);
        if (IsCut()) return;
        PlayUntil([] { return Service<host::Scenes>().Find(Def::GameGetNewCharacterCutScene); });
        app.PlayFor(4);
        finger.Tap("GameGetNewCharacterCutScene/Screens/GameGetNewCharacterLayer/BtnConfirm");
        app.PlayFor(0.5);
    }

    std::mt19937 random{7};
    int cuts = 0;
};

/// `EGGS=200` tries more of them.
TEST_F(CutLines, NothingIsLostOrPaidTwice) {
    const char* const wanted = std::getenv("EGGS");
    const int32_t eggs = wanted ? std::atoi(wanted) : 2;
    AtHome::Enter([](practice::Account& account) {
        HasPlayedForWeeks(account);
        account.profile.money = account.profile.gems = 10'000'000;
        account.profile.ruvoCapacity = 1000;
        for (auto& ruvo : *account.profile.ruvos) ruvo->lifePoint = ruvo->maxLifePoint = 1000;
        for (const int32_t stone : {Def::DNAStone, Def::SkillStone, Def::AttrStone}) {
            account.Take(practice::MakeItem(stone, 1000, account.Id()));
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
            app.PlayFor(0.5);
            Shoot("couple-unfinished");
            Answer("BtnConfirm");
            PlayUntil([] { return IsShown(Def::GameRerollEggLayer); });
            Accept();
        } else if (const auto egg = findEgg()) {
            Hatch(egg);
        } else if (Me().Ruvos().GetCount() < wantedRuvos) {
            Breed();
        } else {
            break;
        }
        const practice::Account server = game.OnServer();
        ASSERT_EQ(Me().Money(), server.profile.money);
        ASSERT_EQ(Me().Gems(), server.profile.gems);
        ASSERT_EQ(Me().Ruvos().GetCount(), std::ssize(*server.profile.ruvos));
    }
    EXPECT_EQ(Me().Ruvos().GetCount(), wantedRuvos);
    // A breeding with a kept skill costs 1000 coins, and that is all that costs any.
    EXPECT_EQ(Me().Money(), 10'000'000 - 1000 * eggs);
    EXPECT_GT(cuts, 0);
}

}  // namespace
}  // namespace ruvo
