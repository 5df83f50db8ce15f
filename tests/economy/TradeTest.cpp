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
#include "practice-server/GameObjects.h"
#include "social/model/MailsManager.h"
#include "tests/practice/Peer.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/HUDController.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

/// A fixture in which Ada plays the game and Bea uses a separate client. Bea has two creatures to
/// sell, the first of which is weak.
struct Trade : GameWithServer {
    void StartGame() {
        std::string beaId;
        {
            practice::Accounts accounts(folder / "accounts");
            practice::Account& account = accounts.Create("bea", "Bea");
            beaId = account.Id();
            for (int32_t species : {4, 7}) {
                account.profile.ruvos->push_back(
                    practice::MakeRuvo(species, beaId, RuvoStatus::kLocateUnknown));
                offeredRuvoIds.push_back(*account.profile.ruvos->back()->uid);
            }
            account.profile.ruvos->back()->exp = 20000;
            accounts.Save(account);
        }
        GameWithServer::StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            account.profile.money = 1400;
            account.profile.coupleRuvoCapacity = 1;
        });
        bea.emplace(game.Port());
        bea->Send(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
        bea->Await<MPProfile>(kAccountReceived);
    }
    void OfferFromBea(const std::string& uid, int32_t price) {
        bea->Send(C2SAuctionSellItem::Build({uid, price}));
        bea->Await(kAuctionSellItemResponse);
    }
    host::Node& FindNode(const std::string& path) const {
        return *Service<host::Scenes>().FindNodeByPath("UIHolder/TradeLayer/" + path);
    }
    GridView& GetOfferGrid(const std::string& page) const {
        return *FindNode("Container/" + page + "/UI_GridView").Get<GridView>();
    }
    void TapPopupButton(const std::string& button) {
        app.RunFor(0.5);
        finger.Tap("TroviHUD/Bg/Buttons/" + button);
        app.RunFor(0.5);
    }
    static bool IsPopupOpen() { return HUDController::Instance().AnyAlert(); }

    std::optional<Peer> bea;
    std::vector<std::string> offeredRuvoIds;
};

TEST_F(Trade, OnlyAvailableOffersCanBeBought) {
    StartGame();
    for (const std::string& uid : offeredRuvoIds) OfferFromBea(uid, 700);
    int emptyMessageFrames = 0;
    const auto subscription = app.Subscribe(host::FramePhase::Drawing, [&] {
        emptyMessageFrames += ObjectExists("UIHolder/TradeLayer/Container/Browse/Tips");
    });
    Open<TradeLayer>("TradeLayer");
    RunUntil([&] { return GetOfferGrid("Browse").GetCell(1) != nullptr; });
    app.RunFor(0.5);
    SaveScreenshot("trade-browse");
    EXPECT_EQ(emptyMessageFrames, 0) << "the message for an empty market was never shown";
    const int32_t coins = Me().Money(), partners = Me().OnceRuvos().Count();
    finger.Tap(*GetOfferGrid("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    SaveScreenshot("trade-buy");
    TapPopupButton("BtnYes");
    RunUntil([&] { return Me().OnceRuvos().Count() == partners + 1; });
    EXPECT_EQ(Me().Money(), coins - 700);
    app.RunFor(0.5);
    SaveScreenshot("trade-bought");
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    RunUntil([&] { return Service<AuctionManager>().Count() == 1; });
    app.RunFor(0.5);
    finger.Tap(*GetOfferGrid("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    const auto& text =
        *Service<host::Scenes>().FindNodeByPath("TroviHUD/Bg/ContentContainer/Container/Text");
    EXPECT_EQ(text.Get<UIText>()->GetText(), LanguageMgr::getText("pvp/coupleCamp/full"));
    TapPopupButton("BtnNo");
    Me().UpdateItems({{44, Def::ItemCategory::RuvoSnapshotCapacity, 2}});

    // Bea withdraws her last offer while Ada still sees it.
    const std::string left = Service<AuctionManager>().GetSellerList().front()->snapshot->UID();
    bea->Send(C2SAuctionCancelSellItem::Build(left));
    bea->Await(kAuctionSellItemResponse);
    finger.Tap(*GetOfferGrid("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    TapPopupButton("BtnYes");
    RunUntil([&] { return Service<AuctionManager>().Count() == 0 && IsPopupOpen(); });
    app.RunFor(0.5);
    SaveScreenshot("trade-sold");
    EXPECT_EQ(Me().Money(), coins - 700);
}

TEST_F(Trade, ReloadsOffersWheneverScreenOpens) {
    StartGame();
    OfferFromBea(offeredRuvoIds[0], 700);
    Open<TradeLayer>("TradeLayer");
    RunUntil([&] { return GetOfferGrid("Browse").GetCell(0) != nullptr; });
    bea->Send(C2SAuctionCancelSellItem::Build(offeredRuvoIds[0]));
    bea->Await(kAuctionSellItemResponse);
    OfferFromBea(offeredRuvoIds[1], 700);
    Open<UIBaseView>("ShopLayer");
    app.RunFor(10);
    Open<TradeLayer>("TradeLayer");
    const auto isShown = [&](const std::string& uid) {
        const auto offers = Service<AuctionManager>().GetSellerList();
        return offers.size() == 1 && offers.front()->snapshot->UID() == uid;
    };
    RunUntil([&] { return isShown(offeredRuvoIds[1]); });
}

TEST_F(Trade, ReportsWhenThereAreNoMoreOffers) {
    StartGame();
    OfferFromBea(offeredRuvoIds[0], 700);
    Open<TradeLayer>("TradeLayer");
    RunUntil([&] { return GetOfferGrid("Browse").GetCell(0) != nullptr; });
    EXPECT_FALSE(IsPopupOpen());
    finger.Tap("UIHolder/TradeLayer/Container/Browse/BtnRefresh");
    app.RunFor(11);
    RunUntil(IsPopupOpen);
    SaveScreenshot("trade-all");
    TapPopupButton("BtnConfirm");

    // The message must not cover an open confirmation popup, since the player may be about to tap
    // there.
    bool hasReportedEnd = false;
    const auto subscription =
        Service<AuctionManager>().OnNoMoreResults.Subscribe([&] { hasReportedEnd = true; });
    finger.Tap("UIHolder/TradeLayer/Container/Browse/BtnRefresh");
    finger.Tap(*GetOfferGrid("Browse").GetCell(0)->GetNode().Find("BtnBuy"));
    RunUntil([&] { return hasReportedEnd; });
    TapPopupButton("BtnNo");
    EXPECT_FALSE(IsPopupOpen());
}

TEST_F(Trade, ExplainsWhyNoCreatureCanBeSold) {
    GameWithServer::StartGame();
    Open<TradeLayer>("TradeLayer");
    finger.Tap("UIHolder/TradeLayer/Container/CommonTagGroup/ToggleSell");
    app.RunFor(0.5);
    finger.Tap("UIHolder/TradeLayer/Container/Sell/TradeSellCurentChar/RuvoGroup/IconMask");
    app.RunFor(1);
    const auto getExplanation = [] {
        return Service<host::Scenes>()
            .FindNodeByPath("RuvoSelectHUD/Bg/Content/Container/Nobody/Text")
            ->Get<UIText>()
            ->GetText();
    };
    SaveScreenshot("trade-pick-newcomer");
    EXPECT_EQ(getExplanation(), LanguageMgr::getText("trade/inTeams"));
    // Filters by an element that the free creature doesn't have.
    const auto freeRuvo = Me().Ruvos().getRuvo(Me().Teams().GetTeam(0)->GetMember(0));
    Me().Teams().UpdateTeamMember(0, 0, "");
    const auto other =
        freeRuvo->RuvoData().nature == Def::Nature::Fire ? Def::Nature::Water : Def::Nature::Fire;
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true, {other});
    SaveScreenshot("trade-pick-filtered");
    EXPECT_EQ(getExplanation(), LanguageMgr::getText("inventory/ruvo/none"));
}

TEST_F(Trade, CreatureCanBeSoldToAnotherPlayer) {
    StartGame();
    Open<TradeLayer>("TradeLayer");
    RunUntil([] { return !IsPopupOpen(); });
    finger.Tap("UIHolder/TradeLayer/Container/CommonTagGroup/ToggleOnMarket");
    app.RunFor(0.5);
    SaveScreenshot("trade-none");
    finger.Tap("UIHolder/TradeLayer/Container/OnMarket/btnStartSell");
    app.RunFor(0.5);
    SaveScreenshot("trade-sell-empty");
    finger.Tap("UIHolder/TradeLayer/Container/Sell/TradeSellCurentChar/RuvoGroup/IconMask");
    app.RunFor(1);
    SaveScreenshot("trade-pick");
    const RuvoList freeRuvos = Me().Ruvos().GetAllRuvo(
        [](const Ruvo& candidate) { return !Me().Teams().HasMember(candidate.UID()); });
    const auto ruvo = freeRuvos.front();
    // Four of the five market slots are taken.
    auto& market = Service<AuctionManager>();
    for (std::size_t i = 1; i <= 4; ++i)
        market.AddRangeMySellList(Me(), {{freeRuvos[i]->UID(), 1}});
    auto& picker = *HUDController::Instance().findHUD<RuvoSelectHUD>();
    auto& page = *picker.OnRuvoSelectChangedCallback;
    picker.Dismiss();
    app.RunFor(0.5);
    const int64_t end = Service<ServerTime>().NowTicks() - Def::GetPostingDuration();
    ruvo->SetLastInteractTimeStamp(end + 1);
    page.OnRuvoSelectChanged(ruvo);
    EXPECT_TRUE(IsPopupOpen()) << "the creature must rest for another second";
    TapPopupButton("BtnConfirm");
    page.OnRuvoSelectChanged(ruvo);
    auto& price = *FindNode("Container/Sell/SetPriceGroup/InputField").Get<host::InputField>();
    finger.Tap("UIHolder/TradeLayer/Container/Sell/SetPriceGroup/btnSell");
    app.RunFor(0.5);
    EXPECT_TRUE(IsPopupOpen()) << "the price is missing";
    TapPopupButton("BtnConfirm");
    price.SetText("1");
    price.EditEnded(price.GetText());
    SaveScreenshot("trade-sell");
    finger.Tap("UIHolder/TradeLayer/Container/Sell/SetPriceGroup/btnSell");
    TapPopupButton("BtnYes");
    RunUntil([&] { return market.GetMySellList().Count() == 5u; });
    TapPopupButton("BtnConfirm");
    page.OnRuvoSelectChanged(freeRuvos[5]);
    EXPECT_TRUE(IsPopupOpen()) << "the player has reached the maximum number of offers";
    TapPopupButton("BtnConfirm");
    market.ForceUpdateBuyerList();
    finger.Tap("UIHolder/TradeLayer/Container/CommonTagGroup/ToggleOnMarket");
    app.RunFor(0.5);
    SaveScreenshot("trade-mine");

    const int32_t coins = Me().Money();
    bea->Send(C2SAuctionBuyItem::Build(ruvo->UID()));
    bea->Await(kAuctionBuyItemResponse);
    RunUntil([&] { return ruvo->Status() == RuvoStatus::kLocateUnknown; });
    EXPECT_NE(Service<host::Scenes>().FindNodeByPath("UIHolder/TradeLayer/Container/OnMarket/Tips"),
              nullptr);
    const auto findSaleMail = []() -> std::shared_ptr<Mail> {
        const MailList mails = Me().Mails().getMails();
        const auto found = std::ranges::find_if(
            mails, [](const auto& mail) { return mail->title == "mail/sold/title"; });
        return found == mails.end() ? nullptr : *found;
    };
    RunUntil([&] { return findSaleMail() != nullptr; });
    Service<ServerLink>().send(C2SMailClaimRequest::Build({findSaleMail()->id}));
    RunUntil([&] { return Me().Money() == coins + 1; });
}

TEST_F(Trade, OnlyNewSearchScrollsToTop) {
    StartGame();
    OfferFromBea(offeredRuvoIds[0], 700);
    Open<TradeLayer>("TradeLayer");
    auto& market = Service<AuctionManager>();
    RunUntil([&] { return market.Count() == 1; });
    const AuctionSeller existingOffer = *market.GetSellerList().front();
    const auto receiveOffers = [&](const std::string& name) {
        std::vector<AuctionSeller> offers(6, existingOffer);
        for (std::size_t i = 0; i < offers.size(); ++i) {
            offers[i].snapshot = std::make_shared<RuvoSnapshot>(name + std::to_string(i),
                                                                existingOffer.snapshot->Values());
        }
        market.AddRange(offers);
        app.AdvanceFrame();
        return GetOfferGrid("Browse").ContentOffset().y;
    };
    receiveOffers("a");
    GetOfferGrid("Browse").containner->SetAnchoredPosition({0, 500});
    EXPECT_EQ(receiveOffers("b"), 500);
    market.ForceUpdateSellerList();
    EXPECT_EQ(receiveOffers("c"), 0);
}

TEST_F(Trade, DelayedSearchKeepsShowingPreviousOffers) {
    StartGame();
    OfferFromBea(offeredRuvoIds[0], 700);
    Open<TradeLayer>("TradeLayer");
    RunUntil([&] { return Service<AuctionManager>().Count() == 1; });
    finger.Tap("UIHolder/TradeLayer/BtnSearch");
    app.RunFor(1);
    for (const char* nature : {"0", "1", "2", "3"}) {
        const bool isOfferedNature =
            Service<AuctionManager>().GetSellerList().front()->snapshot->RuvoData().nature ==
            static_cast<Def::Nature>(*nature - '0' + 1);
        if (isOfferedNature)
            finger.Tap(std::string("SearchHUD/bg/NatureFilterGroup/Toggles/") + nature);
    }
    SaveScreenshot("trade-search");
    finger.Tap("SearchHUD/bg/btnConfirm");
    app.RunFor(2);
    EXPECT_EQ(Service<AuctionManager>().Count(), 1);
    const auto isWaiting = [&](const std::string& button) {
        return Service<host::Scenes>()
            .FindNodeByPath("UIHolder/TradeLayer/" + button)
            ->Find("Waiting")
            ->IsActiveInHierarchy();
    };
    const std::string search = "BtnSearch", refreshButton = "Container/Browse/BtnRefresh";
    EXPECT_TRUE(isWaiting(search) && !isWaiting(refreshButton));
    SaveScreenshot("trade-waiting");
    app.RunFor(10);
    RunUntil([&] { return Service<AuctionManager>().Count() == 0; });
    app.RunFor(0.5);
    EXPECT_FALSE(isWaiting(search) || isWaiting(refreshButton));
    SaveScreenshot("trade-not-found");
    finger.Tap("UIHolder/TradeLayer/" + refreshButton);
    app.AdvanceFrame();
    EXPECT_TRUE(isWaiting(refreshButton) && !isWaiting(search));

    const auto isSearching = [] {
        return Service<ServerLink>().pendingRequests.Contains(
            InnerGamePacketType::kAuctionSearchItem);
    };
    app.RunFor(22);
    Service<AuctionManager>().Search({}, 0);
    EXPECT_TRUE(isSearching());
    const int64_t searchTime = Service<ServerTime>().NowTicks();
    RunUntil([&] { return !isSearching() && Service<ServerTime>().NowTicks() >= searchTime + 10; });
    Service<AuctionManager>().Search({}, 0);
    EXPECT_FALSE(isSearching()) << "the ten seconds between searches aren't over yet";
}

TEST_F(Trade, PersistsSortingOption) {
    StartGame();
    for (const std::string& uid : offeredRuvoIds) OfferFromBea(uid, 700);
    const auto isFirst = [&](const std::string& uid) {
        const GridViewItem* const cell = GetOfferGrid("Browse").GetCell(0);
        const auto ruvo = Service<AuctionManager>().Get(uid);
        return cell && ruvo &&
               cell->GetComp<UIText>("RuvoName/Image/TxtRuvoName")->GetText() ==
                   Def::GetRuvoName(ruvo->snapshot->SpeciesId());
    };
    Open<TradeLayer>("TradeLayer");
    RunUntil([&] { return isFirst(offeredRuvoIds[0]); });
    app.RunFor(1);
    const std::string button = "UIHolder/TradeLayer/Container/Browse/BtnSort";
    const auto& label = *Service<host::Scenes>().FindNodeByPath(button + "/Text")->Get<UIText>();
    EXPECT_EQ(label.GetText(), "Sort");
    finger.Tap(button);
    app.RunFor(0.5);
    SaveScreenshot("trade-sorting");
    finger.Tap("SortingHUD/bg/Layout/Options/Layout/2/MDEF");
    finger.Tap("SortingHUD/bg/Layout/Order/Descending");
    finger.Tap("SortingHUD/bg/btnApply");
    app.RunFor(0.5);
    SaveScreenshot("trade-sorted");
    EXPECT_EQ(label.GetText(), "Ward");
    EXPECT_TRUE(isFirst(offeredRuvoIds[1]));

    app.RunFor(10);
    finger.Tap("UIHolder/TradeLayer/Container/Browse/BtnRefresh");
    app.RunFor(1);
    EXPECT_TRUE(isFirst(offeredRuvoIds[1]));
    Service<AuctionSortingManager>().load();
    Open<UIBaseView>("ShopLayer");
    Open<TradeLayer>("TradeLayer");
    app.RunFor(1);
    EXPECT_TRUE(isFirst(offeredRuvoIds[1]));
}

TEST_F(Trade, SearchAppliesSelectedAttributeRanges) {
    StartGame();
    for (const std::string& uid : offeredRuvoIds) OfferFromBea(uid, 700);
    Open<TradeLayer>("TradeLayer");
    RunUntil([] { return Service<AuctionManager>().Count() == 2; });
    const auto search = [&](const std::string& button) {
        app.RunFor(0.5);
        finger.Tap(button);
        app.RunFor(0.5);
    };
    const std::string hp = "SearchHUD/bg/Attributes/HP/TwoHandleSlider/Container/";
    const auto getMinimumText = [&] {
        return Service<host::Scenes>()
            .FindNodeByPath(hp + "LeftHandle/Text")
            ->Get<UIText>()
            ->GetText();
    };
    search("UIHolder/TradeLayer/BtnSearch");
    SaveScreenshot("trade-search-all");
    finger.Press(hp + "LeftHandle");
    finger.MoveBy({40, 0});
    finger.Release();
    SaveScreenshot("trade-search-range");
    const std::string selectedMinimum = getMinimumText();
    EXPECT_NE(selectedMinimum, "0");
    search("SearchHUD/bg/btnConfirm");
    app.RunFor(10);
    RunUntil([] { return Service<AuctionManager>().Count() == 1; });
    EXPECT_NE(Service<AuctionManager>().Get(offeredRuvoIds[1]), nullptr);
    const std::string filterIcon = "UIHolder/TradeLayer/BtnSearch/On";
    EXPECT_TRUE(ObjectExists(filterIcon)) << "the icon shows that the offers are filtered";
    SaveScreenshot("trade-narrowed");

    search("UIHolder/TradeLayer/BtnSearch");
    EXPECT_EQ(getMinimumText(), selectedMinimum);
    const std::string natureToggles = "SearchHUD/bg/NatureFilterGroup/Toggles/";
    finger.Tap(natureToggles + "0");
    auto& range = *Service<host::Scenes>()
                       .FindNodeByPath("SearchHUD/bg/Attributes/HP")
                       ->Get<SearchHUDAttrElement>();
    range.Init(AuctionFilterType::kAuctionFilterPetHPRange, 1, 500);
    EXPECT_TRUE(range.GetOptionPack()) << "a minimum above 0 is a filter";
    range.Init(AuctionFilterType::kAuctionFilterPetHPRange, 0, 499);
    EXPECT_EQ(range.GetOptionPack().value().max, 499);
    search("SearchHUD/bg/btnReset");
    EXPECT_EQ(getMinimumText(), "0");
    EXPECT_TRUE(
        Service<host::Scenes>().FindNodeByPath(natureToggles + "0")->Get<host::Toggle>()->IsOn());
    // No selection means any element.
    for (const char* const nature : {"0", "1", "2", "3"}) finger.Tap(natureToggles + nature);
    search("SearchHUD/bg/btnConfirm");
    app.RunFor(10);
    RunUntil([] { return Service<AuctionManager>().Count() == 2; });
    EXPECT_FALSE(ObjectExists(filterIcon));
}

}  // namespace
}  // namespace ruvo
