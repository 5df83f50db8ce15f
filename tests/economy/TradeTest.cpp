#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "definitions/Names.h"
#include "definitions/ServerTime.h"
#include "definitions/rows/Creatures.h"
#include "economy/market/SearchHUD.h"
#include "economy/market/TradeLayer.h"
#include "economy/model/AuctionSortingManager.h"
#include "player/model/ProfileManager.h"
#include "practice-server/Things.h"
#include "social/model/MailsManager.h"
#include "tests/practice/Peer.h"
#include "tests/screens/AtHome.h"
#include "ui/popups/HUDController.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

/// Ada at home, and Bea with a program of her own and two creatures to sell, the first one weak.
struct Trade : AtHome {
    void Enter() {
        std::string beaId;
        {
            practice::Accounts accounts(folder / "accounts");
            practice::Account& account = accounts.Create("bea", "Bea");
            beaId = account.Id();
            for (int32_t species : {4, 7}) {
                account.profile.ruvos->push_back(
                    practice::MakeRuvo(species, beaId, RuvoStatus::kLocateUnknown));
                goods.push_back(*account.profile.ruvos->back()->uid);
            }
            account.profile.ruvos->back()->exp = 20000;
            accounts.Save(account);
        }
        AtHome::Enter([](practice::Account& account) {
            HasPlayedForWeeks(account);
            account.profile.money = 1400;
            account.profile.coupleRuvoCapacity = 1;
        });
        bea.emplace(game.Port());
        bea->Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
        bea->Await<MPProfile>(kAccountReceived);
    }
    void BeaOffers(const std::string& uid, int32_t price) {
        bea->Send(C2SAuctionSellItem::Build({uid, price}));
        bea->Await(kAuctionSellItemResponse);
    }
    host::Node& At(const std::string& path) const {
        return *Service<host::Scenes>().FindPath("UIHolder/TradeLayer/" + path);
    }
    GridView& Offers(const std::string& page) const {
        return *At("Container/" + page + "/UI_GridView").Get<GridView>();
    }
    void Answer(const std::string& button) {
        app.PlayFor(0.5);
        finger.Tap("TroviHUD/Bg/Buttons/" + button);
        app.PlayFor(0.5);
    }
    static bool IsAsked() { return HUDController::Instance().AnyAlert(); }

    std::optional<Peer> bea;
    std::vector<std::string> goods;
};

TEST_F(Trade, BuysWhatIsStillThere) {
    Enter();
    for (const std::string& uid : goods) BeaOffers(uid, 700);
    int denied = 0;
    const auto watching = app.During(host::FramePhase::Drawing, [&] {
        denied += IsThere("UIHolder/TradeLayer/Container/Browse/Tips");
    });
    Open<TradeLayer>("TradeLayer");
    PlayUntil([&] { return Offers("Browse").GetCell(1) != nullptr; });
    app.PlayFor(0.5);
    Shoot("trade-browse");
    EXPECT_EQ(denied, 0) << "something was found, and nothing else was ever said";
    const int32_t coins = Me().Money(), partners = Me().OnceRuvos().Count();
    finger.Tap(*Offers("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    Shoot("trade-buy");
    Answer("BtnYes");
    PlayUntil([&] { return Me().OnceRuvos().Count() == partners + 1; });
    EXPECT_EQ(Me().Money(), coins - 700);
    app.PlayFor(0.5);
    Shoot("trade-bought");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    PlayUntil([&] { return Service<AuctionManager>().Count() == 1; });
    app.PlayFor(0.5);
    finger.Tap(*Offers("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    const auto& text =
        *Service<host::Scenes>().FindPath("TroviHUD/Bg/ContentContainer/Container/Text");
    EXPECT_EQ(text.Get<UIText>()->GetText(), LanguageMgr::getText("pvp/coupleCamp/full"));
    Answer("BtnNo");
    Me().UpdateItems({{44, Def::ItemCategory::RuvoSnapshotCapacity, 2}});

    // Bea changes her mind while Ada looks at the other one.
    const std::string left = Service<AuctionManager>().GetSellerList().front()->snapshot->UID();
    bea->Send(C2SAuctionCancelSellItem::Build(left));
    bea->Await(kAuctionSellItemResponse);
    finger.Tap(*Offers("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    Answer("BtnYes");
    PlayUntil([&] { return Service<AuctionManager>().Count() == 0 && IsAsked(); });
    app.PlayFor(0.5);
    Shoot("trade-sold");
    EXPECT_EQ(Me().Money(), coins - 700);
}

TEST_F(Trade, ShowsTheOffersOfTheMomentWheneverItOpens) {
    Enter();
    BeaOffers(goods[0], 700);
    Open<TradeLayer>("TradeLayer");
    PlayUntil([&] { return Offers("Browse").GetCell(0) != nullptr; });
    bea->Send(C2SAuctionCancelSellItem::Build(goods[0]));
    bea->Await(kAuctionSellItemResponse);
    BeaOffers(goods[1], 700);
    Open<UIBaseView>("ShopLayer");
    app.PlayFor(10);
    Open<TradeLayer>("TradeLayer");
    const auto isShown = [&](const std::string& uid) {
        const auto offers = Service<AuctionManager>().GetSellerList();
        return offers.size() == 1 && offers.front()->snapshot->UID() == uid;
    };
    PlayUntil([&] { return isShown(goods[1]); });
}

TEST_F(Trade, SaysWhenNothingMoreIsOffered) {
    Enter();
    BeaOffers(goods[0], 700);
    Open<TradeLayer>("TradeLayer");
    PlayUntil([&] { return Offers("Browse").GetCell(0) != nullptr; });
    EXPECT_FALSE(IsAsked());
    finger.Tap("UIHolder/TradeLayer/Container/Browse/BtnRefresh");
    app.PlayFor(11);
    PlayUntil(IsAsked);
    Shoot("trade-all");
    Answer("BtnConfirm");

    // Over a question, it would have its button where a finger is about to agree.
    bool isTold = false;
    const auto listening =
        Service<AuctionManager>().OnNothingMore.Subscribe([&] { isTold = true; });
    finger.Tap("UIHolder/TradeLayer/Container/Browse/BtnRefresh");
    finger.Tap(*Offers("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    PlayUntil([&] { return isTold; });
    Answer("BtnNo");
    EXPECT_FALSE(IsAsked());
}

TEST_F(Trade, SaysWhyNobodyCanBeSold) {
    AtHome::Enter();
    Open<TradeLayer>("TradeLayer");
    finger.Tap("UIHolder/TradeLayer/Container/CommonTagGroup/ToggleSell");
    app.PlayFor(0.5);
    finger.Tap("UIHolder/TradeLayer/Container/Sell/TradeSellCurentChar/RuvoGroup/IconMask");
    app.PlayFor(1);
    const auto reason = [] {
        return Service<host::Scenes>()
            .FindPath("RuvoSelectHUD/Bg/Content/Container/Nobody/Text")
            ->Get<UIText>()
            ->GetText();
    };
    Shoot("trade-pick-newcomer");
    EXPECT_EQ(reason(), LanguageMgr::getText("trade/inTeams"));
    // Only creatures of an element that the free one doesn't have.
    const auto free = Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(0));
    Me().Teams().UpdateTeamMember(0, 0, "");
    const auto other =
        free->RuvoData().nature == Def::Nature::Fire ? Def::Nature::Water : Def::Nature::Fire;
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true, {other});
    Shoot("trade-pick-filtered");
    EXPECT_EQ(reason(), LanguageMgr::getText("inventory/ruvo/none"));
}

TEST_F(Trade, SellsToSomebodyElse) {
    Enter();
    Open<TradeLayer>("TradeLayer");
    PlayUntil([] { return !IsAsked(); });
    finger.Tap("UIHolder/TradeLayer/Container/CommonTagGroup/ToggleOnMarket");
    app.PlayFor(0.5);
    Shoot("trade-none");
    finger.Tap("UIHolder/TradeLayer/Container/OnMarket/btnStartSell");
    app.PlayFor(0.5);
    Shoot("trade-sell-empty");
    finger.Tap("UIHolder/TradeLayer/Container/Sell/TradeSellCurentChar/RuvoGroup/IconMask");
    app.PlayFor(1);
    Shoot("trade-pick");
    const RuvoList free =
        Me().Ruvos().GetAllRuvo([](const Ruvo& one) { return !Me().Teams().HasMember(one.UID()); });
    const auto ruvo = free.front();
    // Of the five places four are taken.
    auto& market = Service<AuctionManager>();
    for (std::size_t i = 1; i <= 4; ++i) market.AddRangeMySellList(Me(), {{free[i]->UID(), 1}});
    auto& picker = *HUDController::Instance().findHUD<RuvoSelectHUD>();
    auto& page = *picker.OnRuvoSelectChangedCallback;
    picker.Dismiss();
    app.PlayFor(0.5);
    const int64_t end = Service<ServerTime>().NowTicks() - Def::GetPostingSeconds();
    ruvo->SetLastInteractTimeStamp(end + 1);
    page.OnRuvoSelectChanged(ruvo);
    EXPECT_TRUE(IsAsked()) << "it must rest for another second";
    Answer("BtnConfirm");
    page.OnRuvoSelectChanged(ruvo);
    auto& price = *At("Container/Sell/SetPriceGroup/InputField").Get<host::InputField>();
    finger.Tap("UIHolder/TradeLayer/Container/Sell/SetPriceGroup/btnSell");
    app.PlayFor(0.5);
    EXPECT_TRUE(IsAsked()) << "a price is missing";
    Answer("BtnConfirm");
    price.SetText("1");
    price.EditEnded(price.GetText());
    Shoot("trade-sell");
    finger.Tap("UIHolder/TradeLayer/Container/Sell/SetPriceGroup/btnSell");
    Answer("BtnYes");
    PlayUntil([&] { return market.GetMySellList().Count() == 5u; });
    Answer("BtnConfirm");
    page.OnRuvoSelectChanged(free[5]);
    EXPECT_TRUE(IsAsked()) << "no place is left";
    Answer("BtnConfirm");
    market.ForceUpdateBuyerList();
    finger.Tap("UIHolder/TradeLayer/Container/CommonTagGroup/ToggleOnMarket");
    app.PlayFor(0.5);
    Shoot("trade-mine");

    const int32_t coins = Me().Money();
    bea->Send(C2SAuctionBuyItem::Build(ruvo->UID()));
    bea->Await(kAuctionBuyItemResponse);
    PlayUntil([&] { return ruvo->Status() == RuvoStatus::kLocateUnknown; });
    EXPECT_NE(Service<host::Scenes>().FindPath("UIHolder/TradeLayer/Container/OnMarket/Tips"),
              nullptr);
    const auto earned = []() -> std::shared_ptr<Mail> {
        const MailList mails = Me().Mails().getMails();
        const auto found = std::ranges::find_if(
            mails, [](const auto& mail) { return mail->title == "mail/sold/title"; });
        return found == mails.end() ? nullptr : *found;
    };
    PlayUntil([&] { return earned() != nullptr; });
    Service<ServerLink>().send(C2SMailClaimRequest::Build({earned()->id}));
    PlayUntil([&] { return Me().Money() == coins + 1; });
}

TEST_F(Trade, ANewSearchBeginsAtTheTopAndMoreGoesOnBelow) {
    Enter();
    BeaOffers(goods[0], 700);
    Open<TradeLayer>("TradeLayer");
    auto& market = Service<AuctionManager>();
    PlayUntil([&] { return market.Count() == 1; });
    const AuctionSeller known = *market.GetSellerList().front();
    const auto hear = [&](const std::string& name) {
        std::vector<AuctionSeller> answer(6, known);
        for (std::size_t i = 0; i < answer.size(); ++i) {
            answer[i].snapshot =
                std::make_shared<RuvoSnapshot>(name + std::to_string(i), known.snapshot->Values());
        }
        market.AddRange(answer);
        app.Frame();
        return Offers("Browse").ContentOffset().y;
    };
    hear("a");
    Offers("Browse").containner->SetAnchoredPosition({0, 500});
    EXPECT_EQ(hear("b"), 500);
    market.ForceUpdateSellerList();
    EXPECT_EQ(hear("c"), 0);
}

TEST_F(Trade, ANewSearchWaitsForItsTimeAndKeepsTheOldOffersUntilThen) {
    Enter();
    BeaOffers(goods[0], 700);
    Open<TradeLayer>("TradeLayer");
    PlayUntil([&] { return Service<AuctionManager>().Count() == 1; });
    finger.Tap("UIHolder/TradeLayer/BtnSearch");
    app.PlayFor(1);
    for (const char* nature : {"0", "1", "2", "3"}) {
        const bool isOffered =
            Service<AuctionManager>().GetSellerList().front()->snapshot->RuvoData().nature ==
            static_cast<Def::Nature>(*nature - '0' + 1);
        if (isOffered) finger.Tap(std::string("SearchHUD/bg/NatureFilterGroup/Toggles/") + nature);
    }
    Shoot("trade-search");
    finger.Tap("SearchHUD/bg/btnConfirm");
    app.PlayFor(2);
    EXPECT_EQ(Service<AuctionManager>().Count(), 1);
    const auto waits = [&](const std::string& button) {
        return Service<host::Scenes>()
            .FindPath("UIHolder/TradeLayer/" + button)
            ->Find("Waiting")
            ->IsActiveInHierarchy();
    };
    const std::string search = "BtnSearch", more = "Container/Browse/BtnRefresh";
    EXPECT_TRUE(waits(search) && !waits(more));
    Shoot("trade-waiting");
    app.PlayFor(10);
    PlayUntil([&] { return Service<AuctionManager>().Count() == 0; });
    app.PlayFor(0.5);
    EXPECT_FALSE(waits(search) || waits(more));
    Shoot("trade-not-found");
    finger.Tap("UIHolder/TradeLayer/" + more);
    app.Frame();
    EXPECT_TRUE(waits(more) && !waits(search));

    const auto isSearching = [] {
        return Service<ServerLink>().underWay.Contains(InnerGamePacketType::kAuctionSearchItem);
    };
    app.PlayFor(22);
    Service<AuctionManager>().Search({}, 0);
    EXPECT_TRUE(isSearching());
    const int64_t asked = Service<ServerTime>().NowTicks();
    PlayUntil([&] { return !isSearching() && Service<ServerTime>().NowTicks() >= asked + 10; });
    Service<AuctionManager>().Search({}, 0);
    EXPECT_FALSE(isSearching()) << "the ten seconds are not over";
}

TEST_F(Trade, IsSortedAsThePlayerLastWished) {
    Enter();
    for (const std::string& uid : goods) BeaOffers(uid, 700);
    const auto isFirst = [&](const std::string& uid) {
        const GridViewItem* const cell = Offers("Browse").GetCell(0);
        const auto ruvo = Service<AuctionManager>().Get(uid);
        return cell && ruvo &&
               cell->GetComp<UIText>("RuvoName/Image/TxtRuvoName")->GetText() ==
                   Def::GetRuvoName(ruvo->snapshot->PID());
    };
    Open<TradeLayer>("TradeLayer");
    PlayUntil([&] { return isFirst(goods[0]); });
    app.PlayFor(1);
    const std::string button = "UIHolder/TradeLayer/Container/Browse/BtnSort";
    const auto& label = *Service<host::Scenes>().FindPath(button + "/Text")->Get<UIText>();
    EXPECT_EQ(label.GetText(), "Sort");
    finger.Tap(button);
    app.PlayFor(0.5);
    Shoot("trade-sorting");
    finger.Tap("SortingHUD/bg/Layout/Options/Layout/2/MDEF");
    finger.Tap("SortingHUD/bg/Layout/Order/Descending");
    finger.Tap("SortingHUD/bg/btnApply");
    app.PlayFor(0.5);
    Shoot("trade-sorted");
    EXPECT_EQ(label.GetText(), "Ward");
    EXPECT_TRUE(isFirst(goods[1]));

    app.PlayFor(10);
    finger.Tap("UIHolder/TradeLayer/Container/Browse/BtnRefresh");
    app.PlayFor(1);
    EXPECT_TRUE(isFirst(goods[1]));
    Service<AuctionSortingManager>().load();
    Open<UIBaseView>("ShopLayer");
    Open<TradeLayer>("TradeLayer");
    app.PlayFor(1);
    EXPECT_TRUE(isFirst(goods[1]));
}

TEST_F(Trade, FindsWhatLiesWithinTheChosenRanges) {
    Enter();
    for (const std::string& uid : goods) BeaOffers(uid, 700);
    Open<TradeLayer>("TradeLayer");
    PlayUntil([] { return Service<AuctionManager>().Count() == 2; });
    const auto search = [&](const std::string& button) {
        app.PlayFor(0.5);
        finger.Tap(button);
        app.PlayFor(0.5);
    };
    const std::string hp = "SearchHUD/bg/Attributes/HP/TwoHandleSlider/Container/";
    const auto least = [&] {
        return Service<host::Scenes>().FindPath(hp + "LeftHandle/Text")->Get<UIText>()->GetText();
    };
    search("UIHolder/TradeLayer/BtnSearch");
    Shoot("trade-search-all");
    finger.Press(hp + "LeftHandle");
    finger.MoveBy({40, 0});
    finger.Release();
    Shoot("trade-search-range");
    const std::string chosen = least();
    EXPECT_NE(chosen, "0");
    search("SearchHUD/bg/btnConfirm");
    app.PlayFor(10);
    PlayUntil([] { return Service<AuctionManager>().Count() == 1; });
    EXPECT_NE(Service<AuctionManager>().Get(goods[1]), nullptr);
    const std::string tick = "UIHolder/TradeLayer/BtnSearch/On";
    EXPECT_TRUE(IsThere(tick)) << "others are left out";
    Shoot("trade-narrowed");

    search("UIHolder/TradeLayer/BtnSearch");
    EXPECT_EQ(least(), chosen);
    const std::string natures = "SearchHUD/bg/NatureFilterGroup/Toggles/";
    finger.Tap(natures + "0");
    auto& range = *Service<host::Scenes>()
                       .FindPath("SearchHUD/bg/Attributes/HP")
                       ->Get<SearchHUDAttrElement>();
    range.Init(AuctionFilterType::kAuctionFilterPetHPRange, 1, 500);
    EXPECT_TRUE(range.GetOptionPack()) << "who has none is left out";
    range.Init(AuctionFilterType::kAuctionFilterPetHPRange, 0, 499);
    EXPECT_EQ(range.GetOptionPack().value().max, 499);
    search("SearchHUD/bg/btnReset");
    EXPECT_EQ(least(), "0");
    EXPECT_TRUE(Service<host::Scenes>().FindPath(natures + "0")->Get<host::Toggle>()->IsOn());
    // None of them means any.
    for (const char* const nature : {"0", "1", "2", "3"}) finger.Tap(natures + nature);
    search("SearchHUD/bg/btnConfirm");
    app.PlayFor(10);
    PlayUntil([] { return Service<AuctionManager>().Count() == 2; });
    EXPECT_FALSE(IsThere(tick));
}

}  // namespace
}  // namespace ruvo
