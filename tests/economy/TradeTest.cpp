#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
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

/// A fixture in which Ada plays the game and Bea uses a separate client. Bea can sell a weak
/// Thistlepip and a strong Pebblit.
struct Trade : GameWithServer {
    static constexpr int32_t price = 700;
    static constexpr double secondsBetweenSearches = 10;

    /// Starts the game. Ada can pay for two creatures, but has room for only one.
    void StartGame() {
        std::string beaId;
        {
            practice::Accounts accounts(folder / "accounts");
            practice::Account& account = accounts.Create("bea", "Bea");
            beaId = account.Id();
            const auto addRuvo = [&](int32_t species, int32_t exp) {
                MPRuvoStruct ruvo = practice::MakeRuvo(species, beaId, RuvoStatus::kLocateUnknown);
                ruvo.exp = exp;
                account.profile.ruvos->push_back(ruvo);
                return *ruvo.uid;
            };
            thistlepip = addRuvo(4, 0);
            pebblit = addRuvo(7, 20000);
            accounts.Save(account);
        }
        GameWithServer::StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            account.profile.money = 2 * price;
            account.profile.coupleRuvoCapacity = 1;
        });
        bea.emplace(game.Port());
        bea->Request(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    }
    void OfferFromBea(const std::string& uid) {
        bea->Request(C2SAuctionSellItem::Build({uid, price}));
    }
    void WithdrawFromBea(const std::string& uid) {
        bea->Request(C2SAuctionCancelSellItem::Build(uid));
    }

    static host::Node& FindNode(std::string_view path) {
        return *Service<host::Scenes>().FindNodeByPath(path);
    }
    static std::string GetText(std::string_view path) {
        return ObjectExists(path) ? FindNode(path).Get<UIText>()->GetText()
                                  : Format("{0} isn't visible", path);
    }
    static std::string GetPopupTitle() { return GetText("TroviHUD/Bg/Title"); }
    static bool IsPopupOpen() { return HUDController::Instance().AnyAlert(); }
    void Tap(std::string_view path) {
        finger.Tap(path);
        app.RunFor(0.5);
    }
    void TapPopupButton(std::string_view button) {
        app.RunFor(0.5);
        Tap("TroviHUD/Bg/Buttons/" + std::string(button));
    }

    static AuctionManager& GetMarket() { return Service<AuctionManager>(); }
    /// Opens the market and waits until it shows `count` offers.
    void OpenMarket(int32_t count) {
        Open<TradeLayer>("TradeLayer");
        RunUntil([&] { return GetOfferGrid().GetCell(count - 1) != nullptr; });
        app.RunFor(0.5);
    }
    void OpenEmptyMarket() {
        Open<TradeLayer>("TradeLayer");
        // Waits until the loading popup closes.
        RunUntil([] { return !IsPopupOpen(); });
    }
    void WaitForOffers(int32_t count,
                       std::source_location location = std::source_location::current()) {
        RunUntil([&] { return GetMarket().Count() == count; }, location);
        app.RunFor(0.5);
    }
    static GridView& GetOfferGrid() {
        return *FindNode("UIHolder/TradeLayer/Container/Browse/UI_GridView").Get<GridView>();
    }
    static std::string GetNameOfFirstOffer() {
        return GetOfferGrid().GetCell(0)->GetComp<UIText>("RuvoName/Image/TxtRuvoName")->GetText();
    }
    void TapBuy() { finger.Tap(*GetOfferGrid().GetCell(0)->GetNode().Find("BtnBuy")); }
    /// Whether the button for a search shows that the search is delayed.
    static bool IsWaiting(const std::string& button) {
        return FindNode(button).Find("Waiting")->IsActiveInHierarchy();
    }

    /// Returns the player's creatures that aren't in a team.
    static RuvoList GetFreeRuvos() {
        return Me().Ruvos().GetAllRuvo(
            [](const Ruvo& ruvo) { return !Me().Teams().HasMember(ruvo.UID()); });
    }
    void OpenCreaturePicker() {
        finger.Tap("UIHolder/TradeLayer/Container/Sell/TradeSellCurentChar/RuvoGroup/IconMask");
        app.RunFor(1);
    }
    /// Offers a creature for one coin, starting on the page with the player's own offers.
    void Sell(const std::shared_ptr<Ruvo>& ruvo) {
        Tap("UIHolder/TradeLayer/Container/OnMarket/btnStartSell");
        OpenCreaturePicker();
        // Reports the creature as selected without tapping it.
        auto& picker = *HUDController::Instance().findHUD<RuvoSelectHUD>();
        IRuvoSelect& page = *picker.OnRuvoSelectChangedCallback;
        picker.Dismiss();
        app.RunFor(0.5);
        page.OnRuvoSelectChanged(ruvo);

        auto& priceField = *FindNode("UIHolder/TradeLayer/Container/Sell/SetPriceGroup/InputField")
                                .Get<host::InputField>();
        priceField.SetText("1");
        priceField.EditEnded(priceField.GetText());
        finger.Tap(sellButton);
        TapPopupButton("BtnYes");
        RunUntil([&] { return GetMarket().GetMySellList().Count() == 1u; });
        TapPopupButton("BtnConfirm");
    }
    /// Returns the mail about a sold creature, or null if there is none.
    static std::shared_ptr<Mail> FindSaleMail() {
        const MailList mails = Me().Mails().getMails();
        const auto found = std::ranges::find_if(
            mails, [](const auto& mail) { return mail->title == "mail/sold/title"; });
        return found == mails.end() ? nullptr : *found;
    }

    const std::string searchButton = "UIHolder/TradeLayer/BtnSearch",
                      loadMoreButton = "UIHolder/TradeLayer/Container/Browse/BtnRefresh",
                      sellTab = "UIHolder/TradeLayer/Container/CommonTagGroup/ToggleSell",
                      ownOffersTab = "UIHolder/TradeLayer/Container/CommonTagGroup/ToggleOnMarket",
                      sellButton = "UIHolder/TradeLayer/Container/Sell/SetPriceGroup/btnSell";
    std::optional<Peer> bea;
    /// The UIDs of Bea's creatures.
    std::string thistlepip, pebblit;
};

TEST_F(Trade, OnlyAvailableOffersCanBeBought) {
    StartGame();
    OfferFromBea(thistlepip);
    OfferFromBea(pebblit);
    OpenMarket(2);
    const int32_t coins = Me().Money();
    const int32_t partners = Me().OnceRuvos().Count();
    TapBuy();
    TapPopupButton("BtnYes");
    RunUntil([&] { return Me().OnceRuvos().Count() == partners + 1; });
    EXPECT_EQ(Me().Money(), coins - price);
    app.RunFor(0.5);
    finger.Tap("GotItemHUD/Bg/Buttons/BtnConfirm");
    WaitForOffers(1);

    // Ada has no room for another creature.
    TapBuy();
    EXPECT_EQ(GetText("TroviHUD/Bg/ContentContainer/Container/Text"),
              LanguageMgr::getText("pvp/coupleCamp/full"));
    TapPopupButton("BtnNo");
    constexpr int32_t tent = 44;
    Me().UpdateItems({{tent, Def::ItemCategory::RuvoSnapshotCapacity, 2}});

    // Bea withdraws her last offer while Ada still sees it.
    WithdrawFromBea(GetMarket().GetSellerList().front()->snapshot->UID());
    TapBuy();
    TapPopupButton("BtnYes");
    RunUntil([&] { return GetMarket().Count() == 0 && IsPopupOpen(); });
    app.RunFor(0.5);
    EXPECT_EQ(Me().Money(), coins - price);
}

TEST_F(Trade, ReloadsOffersWheneverScreenOpens) {
    StartGame();
    OfferFromBea(thistlepip);
    bool hasSeemedEmpty = false;
    const auto subscription = app.Subscribe(host::FramePhase::Drawing, [&] {
        hasSeemedEmpty |= ObjectExists("UIHolder/TradeLayer/Container/Browse/Tips");
    });
    OpenMarket(1);
    EXPECT_FALSE(hasSeemedEmpty) << "the market seemed empty while it was loading";

    WithdrawFromBea(thistlepip);
    OfferFromBea(pebblit);

    Open<UIBaseView>("ShopLayer");
    app.RunFor(secondsBetweenSearches);
    Open<TradeLayer>("TradeLayer");
    RunUntil([&] {
        const auto offers = GetMarket().GetSellerList();
        return offers.size() == 1 && offers.front()->snapshot->UID() == pebblit;
    });
}

TEST_F(Trade, ReportsWhenThereAreNoMoreOffers) {
    StartGame();
    OfferFromBea(thistlepip);
    OpenMarket(1);
    EXPECT_FALSE(IsPopupOpen());
    finger.Tap(loadMoreButton);
    RunUntil([] { return ObjectExists("TroviHUD/Bg/Buttons/BtnConfirm"); });
    TapPopupButton("BtnConfirm");

    // The message must not cover a question, since the player may be about to tap there.
    bool hasReachedEnd = false;
    const auto subscription = GetMarket().OnNoMoreResults.Subscribe([&] { hasReachedEnd = true; });
    finger.Tap(loadMoreButton);
    TapBuy();
    RunUntil([&] { return hasReachedEnd; });
    TapPopupButton("BtnNo");
    EXPECT_FALSE(IsPopupOpen());
}

TEST_F(Trade, ExplainsWhyNoCreatureCanBeSold) {
    GameWithServer::StartGame();
    OpenEmptyMarket();
    Tap(sellTab);
    OpenCreaturePicker();
    const std::string explanation = "RuvoSelectHUD/Bg/Content/Container/Nobody/Text";
    EXPECT_EQ(GetText(explanation), LanguageMgr::getText("trade/inTeams"));

    // Takes a fire creature out of the team, but shows only water creatures.
    constexpr int32_t firstTeam = 0, firstSlot = 0;
    Me().Teams().UpdateTeamMember(firstTeam, firstSlot, "");
    constexpr bool isDescending = true;
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, isDescending,
                                             {Def::Nature::Water});
    EXPECT_EQ(GetText(explanation), LanguageMgr::getText("inventory/ruvo/none"));
}

TEST_F(Trade, RejectsInvalidOffers) {
    StartGame();
    OpenEmptyMarket();
    Tap(sellTab);
    auto& page = *FindNode("UIHolder/TradeLayer/Container/Sell").Get<TradeSell>();
    const RuvoList freeRuvos = GetFreeRuvos();
    constexpr std::size_t maxOffers = 5;
    const auto addOffer = [&](std::size_t index) {
        GetMarket().AddRangeMySellList(Me(), {{freeRuvos.at(index)->UID(), price}});
    };
    for (std::size_t i = 1; i < maxOffers; ++i) addOffer(i);

    // The creature must rest for another second.
    const auto ruvo = freeRuvos.front();
    const int64_t restStart = Service<ServerTime>().NowTicks() - Def::GetPostingDuration() + 1;
    ruvo->SetLastInteractTimeStamp(restStart);
    page.OnRuvoSelectChanged(ruvo);
    EXPECT_EQ(GetPopupTitle(), LanguageMgr::getText("trade/sell/cooldown/title"));
    TapPopupButton("BtnConfirm");

    // The price is missing.
    page.OnRuvoSelectChanged(ruvo);
    Tap(sellButton);
    EXPECT_EQ(GetPopupTitle(), LanguageMgr::getText("trade/sell/wrongPriceTitle"));
    TapPopupButton("BtnConfirm");

    // There are too many offers.
    addOffer(maxOffers);
    page.OnRuvoSelectChanged(freeRuvos.at(maxOffers + 1));
    EXPECT_EQ(GetPopupTitle(), LanguageMgr::getText("trade/sell/capacity/title"));
}

TEST_F(Trade, SoldCreatureReturnsAndPriceArrivesByMail) {
    StartGame();
    OpenEmptyMarket();
    Tap(ownOffersTab);
    const auto ruvo = GetFreeRuvos().front();
    Sell(ruvo);
    Tap(ownOffersTab);

    const int32_t coins = Me().Money();
    bea->Request(C2SAuctionBuyItem::Build(ruvo->UID()));
    RunUntil([&] { return ruvo->Status() == RuvoStatus::kLocateUnknown; });
    EXPECT_TRUE(ObjectExists("UIHolder/TradeLayer/Container/OnMarket/Tips"))
        << "the offer is still listed";

    RunUntil([] { return FindSaleMail() != nullptr; });
    Service<ServerLink>().send(C2SMailClaimRequest::Build({FindSaleMail()->id}));
    RunUntil([&] { return Me().Money() == coins + 1; });
}

TEST_F(Trade, OnlyNewSearchScrollsToTop) {
    StartGame();
    OfferFromBea(thistlepip);
    OpenMarket(1);
    const AuctionSeller existingOffer = *GetMarket().GetSellerList().front();
    const auto receiveSixOffers = [&](const std::string& uidPrefix) {
        std::vector<AuctionSeller> offers(6, existingOffer);
        for (std::size_t i = 0; i < offers.size(); ++i) {
            offers[i].snapshot = std::make_shared<RuvoSnapshot>(uidPrefix + std::to_string(i),
                                                                existingOffer.snapshot->Values());
        }
        GetMarket().AddRange(offers);
        app.AdvanceFrame();
    };
    receiveSixOffers("a");
    constexpr float scrollOffset = 500;
    GetOfferGrid().containner->SetAnchoredPosition({0, scrollOffset});

    receiveSixOffers("b");
    EXPECT_EQ(GetOfferGrid().ContentOffset().y, scrollOffset) << "the player has loaded more";

    GetMarket().ForceUpdateSellerList();
    receiveSixOffers("c");
    EXPECT_EQ(GetOfferGrid().ContentOffset().y, 0) << "this is a new search";
}

TEST_F(Trade, DelayedSearchKeepsShowingPreviousOffers) {
    StartGame();
    OfferFromBea(thistlepip);
    OpenMarket(1);

    // Excludes wood creatures like Thistlepip.
    Tap(searchButton);
    Tap("SearchHUD/bg/NatureFilterGroup/Toggles/1");
    finger.Tap("SearchHUD/bg/btnConfirm");
    app.RunFor(2);
    EXPECT_EQ(GetMarket().Count(), 1);
    EXPECT_TRUE(IsWaiting(searchButton));
    EXPECT_FALSE(IsWaiting(loadMoreButton));

    WaitForOffers(0);
    EXPECT_FALSE(IsWaiting(searchButton));
    EXPECT_FALSE(IsWaiting(loadMoreButton));

    // Loading more offers is delayed in the same way.
    finger.Tap(loadMoreButton);
    app.AdvanceFrame();
    EXPECT_TRUE(IsWaiting(loadMoreButton));
    EXPECT_FALSE(IsWaiting(searchButton));
}

TEST_F(Trade, PersistsSortingOption) {
    StartGame();
    OfferFromBea(thistlepip);
    OfferFromBea(pebblit);
    OpenMarket(2);
    const std::string sortButton = "UIHolder/TradeLayer/Container/Browse/BtnSort";
    EXPECT_EQ(GetText(sortButton + "/Text"), "Sort");
    EXPECT_EQ(GetNameOfFirstOffer(), "Thistlepip");

    Tap(sortButton);
    finger.Tap("SortingHUD/bg/Layout/Options/Layout/2/MDEF");
    finger.Tap("SortingHUD/bg/Layout/Order/Descending");
    Tap("SortingHUD/bg/btnApply");
    EXPECT_EQ(GetText(sortButton + "/Text"), "Ward");
    EXPECT_EQ(GetNameOfFirstOffer(), "Pebblit");

    app.RunFor(secondsBetweenSearches);
    finger.Tap(loadMoreButton);
    app.RunFor(1);
    EXPECT_EQ(GetNameOfFirstOffer(), "Pebblit") << "after loading more offers";

    Service<AuctionSortingManager>().load();
    Open<UIBaseView>("ShopLayer");
    Open<TradeLayer>("TradeLayer");
    app.RunFor(1);
    EXPECT_EQ(GetNameOfFirstOffer(), "Pebblit") << "after a restart";
}

TEST_F(Trade, SearchAppliesSelectedAttributeRanges) {
    StartGame();
    OfferFromBea(thistlepip);
    OfferFromBea(pebblit);
    OpenMarket(2);
    const std::string minimumHandle =
        "SearchHUD/bg/Attributes/HP/TwoHandleSlider/Container/LeftHandle";
    const std::string minimumText = minimumHandle + "/Text";
    const std::string natureToggles = "SearchHUD/bg/NatureFilterGroup/Toggles/";
    const std::string filterIcon = searchButton + "/On";
    const auto confirmSearch = [&] {
        Tap("SearchHUD/bg/btnConfirm");
        app.RunFor(secondsBetweenSearches);
    };

    // Only Pebblit has enough HP.
    Tap(searchButton);
    finger.Press(minimumHandle);
    finger.MoveBy({40, 0});
    finger.Release();
    const std::string selectedMinimum = GetText(minimumText);
    EXPECT_NE(selectedMinimum, "0");
    confirmSearch();
    WaitForOffers(1);
    EXPECT_NE(GetMarket().Get(pebblit), nullptr);
    EXPECT_TRUE(ObjectExists(filterIcon));

    // When the popup is opened again, it shows the range.
    Tap(searchButton);
    EXPECT_EQ(GetText(minimumText), selectedMinimum);

    // Only the full range, from 0 to 500, isn't a filter.
    constexpr auto hp = AuctionFilterType::kAuctionFilterPetHPRange;
    auto& range = *FindNode("SearchHUD/bg/Attributes/HP").Get<SearchHUDAttrElement>();
    range.Init(hp, 1, 500);
    EXPECT_TRUE(range.GetOptionPack());
    range.Init(hp, 0, 499);
    EXPECT_EQ(range.GetOptionPack().value().max, 499);

    // The player can reset all filters.
    finger.Tap(natureToggles + "0");
    Tap("SearchHUD/bg/btnReset");
    EXPECT_EQ(GetText(minimumText), "0");
    EXPECT_TRUE(FindNode(natureToggles + "0").Get<host::Toggle>()->IsOn());

    // Selecting no element means any element.
    for (const char* const nature : {"0", "1", "2", "3"}) finger.Tap(natureToggles + nature);
    confirmSearch();
    WaitForOffers(2);
    EXPECT_FALSE(ObjectExists(filterIcon));
}

}  // namespace
}  // namespace ruvo
