#include <gmock/gmock.h>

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
#include "tests/screens/OfflineGame.h"
#include "ui/popups/HUDController.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/MarketRequests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

const std::string marketPath = "UIHolder/TradeLayer/", searchButton = marketPath + "BtnSearch",
                  loadMoreButton = marketPath + "Container/Browse/BtnRefresh",
                  noOffersNote = marketPath + "Container/Browse/Tips",
                  sellTab = marketPath + "Container/CommonTagGroup/ToggleSell",
                  ownOffersTab = marketPath + "Container/CommonTagGroup/ToggleOnMarket",
                  sellButton = marketPath + "Container/Sell/SetPriceGroup/btnSell";
/// Longer than the ten seconds by which the market delays the next search.
constexpr double secondsBetweenSearches = 11;

AuctionManager& GetMarket() {
    return Service<AuctionManager>();
}
host::Node& FindNode(std::string_view path) {
    return *Service<host::Scenes>().FindNodeByPath(path);
}
GridView& GetOfferGrid() {
    return *FindNode(marketPath + "Container/Browse/UI_GridView").Get<GridView>();
}
GridViewItem& GetFirstOffer() {
    GridViewItem* const cell = GetOfferGrid().GetCell(0);
    if (!cell) throw std::runtime_error("The market shows no offers");
    return *cell;
}
void TapBuyOnFirstOffer() {
    host::Finger().Tap(*GetFirstOffer().GetNode().Find("BtnBuy"));
    host::Application::Current().RunFor(0.5);
}
void OpenCreaturePicker() {
    TapAndWait(marketPath + "Container/Sell/TradeSellCurentChar/RuvoGroup/IconMask");
}

/// A fixture that shows the market without a server.
struct MarketScreen : OfflineGame {
    static AuctionSeller MakeOffer(const std::string& uid, int32_t species = thistlepip,
                                   int32_t exp = 0) {
        const auto ruvo = CreateRuvo(uid, species, RuvoStatus::kLocateAuctions, exp);
        return {std::make_shared<RuvoSnapshot>(uid, ruvo->Values()), 700, {}};
    }
    /// Simulates the response to a search.
    void Receive(const std::vector<AuctionSeller>& offers) {
        GetMarket().AddRange(offers);
        app.AdvanceFrame();
    }
    void OpenMarket(const std::vector<AuctionSeller>& offers) {
        Open("TradeLayer");
        Receive(offers);
    }
    static bool IsPopupOpen() { return HUDController::Instance().AnyAlert(); }

    static constexpr int32_t thistlepip = 4, pebblit = 7;
};

TEST_F(MarketScreen, DoesNotSeemEmptyWhileItLoads) {
    OpenScreen("TradeLayer");
    for (int frame = 0; frame < 120; ++frame) {
        app.AdvanceFrame();
        ASSERT_FALSE(ObjectExists(noOffersNote));
    }
    Receive({});
    EXPECT_TRUE(ObjectExists(noOffersNote));
}

TEST_F(MarketScreen, FullCampPreventsPurchase) {
    constexpr int32_t tent = 44, noPlaces = 0;
    Me().UpdateItems({{tent, Def::ItemCategory::RuvoSnapshotCapacity, noPlaces}});
    OpenMarket({MakeOffer("a")});
    TapBuyOnFirstOffer();
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("pvp/coupleCamp/full"));
}

TEST_F(MarketScreen, ReportsWhenThereAreNoMoreOffers) {
    OpenMarket({MakeOffer("a")});
    app.RunFor(secondsBetweenSearches);
    TapAndWait(loadMoreButton);
    EXPECT_FALSE(IsPopupOpen());
    Receive({});
    EXPECT_EQ(GetPopupText(), LanguageMgr::getText("trade/all"));
}

TEST_F(MarketScreen, EndOfOffersDoesNotInterruptPurchase) {
    OpenMarket({MakeOffer("a")});
    app.RunFor(secondsBetweenSearches);
    TapAndWait(loadMoreButton);
    TapBuyOnFirstOffer();
    const std::string question = GetPopupText();
    Receive({});
    EXPECT_EQ(GetPopupText(), question);
    TapPopupButton("BtnNo");
    EXPECT_FALSE(IsPopupOpen()) << "the end of the offers should not be reported";
}

/// A fixture in which the player has scrolled down a list of six offers.
struct ScrolledMarket : MarketScreen {
    ScrolledMarket() {
        OpenMarket(MakeSixOffers("first"));
        GetOfferGrid().containner->SetAnchoredPosition({0, scrollOffset});
    }
    static std::vector<AuctionSeller> MakeSixOffers(const std::string& uidPrefix) {
        std::vector<AuctionSeller> offers;
        for (int i = 0; i < 6; ++i) offers.push_back(MakeOffer(uidPrefix + std::to_string(i)));
        return offers;
    }

    static constexpr float scrollOffset = 500;
};

TEST_F(ScrolledMarket, LoadingMoreKeepsScrollPosition) {
    Receive(MakeSixOffers("second"));
    EXPECT_EQ(GetMarket().Count(), 12);
    EXPECT_EQ(GetOfferGrid().ContentOffset().y, scrollOffset);
}

TEST_F(ScrolledMarket, NewSearchScrollsToTop) {
    EXPECT_EQ(GetOfferGrid().ContentOffset().y, scrollOffset);
    GetMarket().ForceUpdateSellerList();
    Receive(MakeSixOffers("second"));
    EXPECT_EQ(GetOfferGrid().ContentOffset().y, 0);
}

/// A fixture in which the last search has just ended, so that the next one is delayed.
struct DelayedMarketSearch : MarketScreen {
    DelayedMarketSearch() {
        OpenMarket({MakeOffer("a")});
        sentRequests.clear();
    }
    static void RepeatSearch() {
        TapAndWait(searchButton);
        TapAndWait("SearchHUD/bg/btnConfirm");
    }
    /// Returns the buttons that show that their request is delayed.
    static std::vector<std::string> GetWaitingButtons() {
        std::vector<std::string> buttons;
        for (const std::string& button : {searchButton, loadMoreButton}) {
            if (ObjectExists(button + "/Waiting")) buttons.push_back(button);
        }
        return buttons;
    }
};

TEST_F(DelayedMarketSearch, KeepsShowingPreviousOffers) {
    RepeatSearch();
    EXPECT_THAT(sentRequests, IsEmpty());
    EXPECT_EQ(GetMarket().Count(), 1);
}

TEST_F(DelayedMarketSearch, SearchButtonWaitsUntilRequestIsSent) {
    RepeatSearch();
    EXPECT_THAT(GetWaitingButtons(), ElementsAre(searchButton));
    app.RunFor(secondsBetweenSearches);
    EXPECT_THAT(sentRequests, ElementsAre("C2SAuctionSearchItem"));
    EXPECT_THAT(GetWaitingButtons(), IsEmpty());
}

TEST_F(DelayedMarketSearch, LoadMoreButtonWaitsUntilRequestIsSent) {
    TapAndWait(loadMoreButton);
    EXPECT_THAT(sentRequests, IsEmpty());
    EXPECT_THAT(GetWaitingButtons(), ElementsAre(loadMoreButton));
    app.RunFor(secondsBetweenSearches);
    EXPECT_THAT(sentRequests, ElementsAre("C2SAuctionSearchItem"));
    EXPECT_THAT(GetWaitingButtons(), IsEmpty());
}

/// A fixture with a weak Thistlepip and a strong Pebblit.
struct SortedMarket : MarketScreen {
    SortedMarket() { OpenMarket({MakeOffer("a", thistlepip), MakeOffer("b", pebblit, 20'000)}); }
    static std::string GetNameOfFirstOffer() {
        return GetFirstOffer().GetComp<UIText>("RuvoName/Image/TxtRuvoName")->GetText();
    }
    static void SortByWard() {
        TapAndWait(sortButton);
        host::Finger().Tap("SortingHUD/bg/Layout/Options/Layout/2/MDEF");
        host::Finger().Tap("SortingHUD/bg/Layout/Order/Descending");
        TapAndWait("SortingHUD/bg/btnApply");
    }

    static inline const std::string sortButton = marketPath + "Container/Browse/BtnSort";
};

TEST_F(SortedMarket, ShowsCreatureWithHighestWardFirst) {
    EXPECT_EQ(GetTextAt(sortButton + "/Text"), "Sort");
    EXPECT_EQ(GetNameOfFirstOffer(), "Thistlepip");

    SortByWard();
    EXPECT_EQ(GetTextAt(sortButton + "/Text"), "Ward");
    EXPECT_EQ(GetNameOfFirstOffer(), "Pebblit");
}

TEST_F(SortedMarket, StaysSortedWhenMoreOffersArrive) {
    SortByWard();
    Receive({MakeOffer("c", thistlepip)});
    EXPECT_EQ(GetNameOfFirstOffer(), "Pebblit");
}

TEST_F(SortedMarket, RemembersSortingAfterRestart) {
    SortByWard();
    Service<AuctionSortingManager>().load();
    Open("ShopLayer");
    Open("TradeLayer");
    EXPECT_EQ(GetTextAt(sortButton + "/Text"), "Ward");
    EXPECT_EQ(GetNameOfFirstOffer(), "Pebblit");
}

const std::string attributeRanges = "SearchHUD/bg/Attributes/",
                  minimumHpHandle = attributeRanges + "HP/TwoHandleSlider/Container/LeftHandle",
                  minimumHp = minimumHpHandle + "/Text",
                  elementToggles = "SearchHUD/bg/NatureFilterGroup/Toggles/", fire = "0",
                  wood = "1", ground = "2", water = "3";

void RaiseMinimumHp() {
    host::Finger finger;
    finger.Press(minimumHpHandle);
    finger.MoveBy({40, 0});
    finger.Release();
}

/// A fixture with the popup in which players choose the creatures to search for.
struct MarketSearchPopup : MarketScreen {
    MarketSearchPopup() {
        OpenMarket({});
        TapAndWait(searchButton);
    }
    static bool IsSelected(const std::string& element) {
        return FindNode(elementToggles + element).Get<host::Toggle>()->IsOn();
    }
    /// Whether the search has an HP filter after this range has been selected.
    static bool FiltersByHp(int32_t minimum, int32_t maximum) {
        auto& range = *FindNode(attributeRanges + "HP").Get<SearchHUDAttrElement>();
        range.Init(AuctionFilterType::kAuctionFilterPetHPRange, minimum, maximum);
        return range.GetOptionPack().has_value();
    }
};

TEST_F(MarketSearchPopup, RemembersAttributeRange) {
    EXPECT_EQ(GetTextAt(minimumHp), "0");
    RaiseMinimumHp();
    const std::string selectedMinimum = GetTextAt(minimumHp);
    EXPECT_NE(selectedMinimum, "0");

    TapAndWait("SearchHUD/bg/btnConfirm");
    TapAndWait(searchButton);
    EXPECT_EQ(GetTextAt(minimumHp), selectedMinimum);
}

TEST_F(MarketSearchPopup, FiltersByHpUnlessWholeRangeIsSelected) {
    constexpr int32_t maxHp = 500;
    EXPECT_FALSE(FiltersByHp(0, maxHp));
    EXPECT_TRUE(FiltersByHp(1, maxHp));
    EXPECT_TRUE(FiltersByHp(0, maxHp - 1));
}

TEST_F(MarketSearchPopup, ResetRemovesAllFilters) {
    RaiseMinimumHp();
    finger.Tap(elementToggles + fire);
    EXPECT_FALSE(IsSelected(fire));

    TapAndWait("SearchHUD/bg/btnReset");
    EXPECT_EQ(GetTextAt(minimumHp), "0");
    EXPECT_TRUE(IsSelected(fire));
}

TEST_F(MarketSearchPopup, SelectingNoElementMeansAny) {
    for (const std::string& element : {fire, wood, ground, water}) {
        finger.Tap(elementToggles + element);
        EXPECT_FALSE(IsSelected(element));
    }
    TapAndWait("SearchHUD/bg/btnConfirm");
    EXPECT_FALSE(GetMarket().HasActiveFilter());
}

/// A fixture with the page on which the player offers a creature for sale.
struct SellPage : MarketScreen {
    SellPage() {
        OpenMarket({});
        TapAndWait(sellTab);
    }
    static void PutInTeams(const RuvoList& ruvos) {
        constexpr int32_t slots = Def::MaxTeamMemberCount;
        int32_t place = 0;
        for (const auto& ruvo : ruvos) {
            Me().Teams().SetTeamMember(place / slots, place % slots, ruvo->UID());
            ++place;
        }
    }
    /// Reports a creature as selected without tapping it.
    static void Select(const std::shared_ptr<Ruvo>& ruvo) {
        FindNode(marketPath + "Container/Sell").Get<TradeSell>()->OnRuvoSelectChanged(ruvo);
    }
    /// Offers the player's first creatures for sale.
    void OfferCreatures(std::size_t count) const {
        for (std::size_t i = 0; i < count; ++i) {
            GetMarket().AddRangeMySellList(Me(), {{ruvos.at(i)->UID(), 700}});
        }
    }
    static std::string GetPopupTitle() { return GetTextAt("TroviHUD/Bg/Title"); }

    const RuvoList ruvos = Me().Ruvos().GetAllRuvo();
    const std::string emptyListNote = "RuvoSelectHUD/Bg/Content/Container/Nobody/Text";
};

TEST_F(SellPage, CanBeOpenedFromEmptyListOfOwnOffers) {
    const std::string sellPage = marketPath + "Container/Sell";
    TapAndWait(ownOffersTab);
    EXPECT_FALSE(ObjectExists(sellPage));
    TapAndWait(marketPath + "Container/OnMarket/btnStartSell");
    EXPECT_TRUE(ObjectExists(sellPage));
}

TEST_F(SellPage, ExplainsThatTeamMembersCannotBeSold) {
    PutInTeams(ruvos);
    OpenCreaturePicker();
    EXPECT_EQ(GetTextAt(emptyListNote), LanguageMgr::getText("trade/inTeams"));
}

TEST_F(SellPage, ExplainsThatNoFreeCreatureMatchesFilter) {
    const RuvoList allExceptFireCreature(ruvos.begin() + 1, ruvos.end());
    PutInTeams(allExceptFireCreature);
    OpenCreaturePicker();
    constexpr bool isDescending = true;
    Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, isDescending,
                                             {Def::Nature::Water});
    EXPECT_EQ(GetTextAt(emptyListNote), LanguageMgr::getText("inventory/ruvo/none"));
}

TEST_F(SellPage, CreatureMustRestBetweenOffers) {
    const int64_t longEnoughAgo = Service<ServerTime>().NowTicks() - Def::GetPostingDuration();
    const int64_t tooRecently = longEnoughAgo + 1;
    ruvos[0]->SetLastInteractTimeStamp(tooRecently);
    Select(ruvos[0]);
    EXPECT_EQ(GetPopupTitle(), LanguageMgr::getText("trade/sell/cooldown/title"));
    TapPopupButton("BtnConfirm");

    ruvos[1]->SetLastInteractTimeStamp(longEnoughAgo);
    Select(ruvos[1]);
    EXPECT_FALSE(IsPopupOpen());
}

TEST_F(SellPage, OfferNeedsPrice) {
    Select(ruvos[0]);
    TapAndWait(sellButton);
    EXPECT_EQ(GetPopupTitle(), LanguageMgr::getText("trade/sell/wrongPriceTitle"));
}

TEST_F(SellPage, PlayerCanMakeFiveOffersAtMost) {
    OfferCreatures(4);
    Select(ruvos[5]);
    EXPECT_FALSE(IsPopupOpen());

    OfferCreatures(5);
    Select(ruvos[6]);
    EXPECT_EQ(GetPopupTitle(), LanguageMgr::getText("trade/sell/capacity/title"));
}

/// A fixture in which Ada plays the game and Bea uses a separate client. Bea can sell a weak
/// Thistlepip and a strong Pebblit.
struct Trade : GameWithServer {
    static constexpr int32_t price = 700;

    void SetUp() override {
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
            pebblit = addRuvo(7, 20'000);
            accounts.Save(account);
        }
        StartGameWithoutTown(AddWeeksOfProgress);
        bea.emplace(game.Port());
        bea->Request(C2SLoginAccount::Build(Def::Platform, "bea", beaId, ""));
    }
    void OfferFromBea(const std::string& uid) {
        bea->Request(C2SAuctionSellItem::Build({uid, price}));
    }
    void WithdrawFromBea(const std::string& uid) {
        bea->Request(C2SAuctionCancelSellItem::Build(uid));
    }

    /// Opens the market and waits until it shows `count` offers.
    void OpenMarket(int32_t count) {
        Open<TradeLayer>("TradeLayer");
        RunUntil([&] { return GetOfferGrid().GetCell(count - 1) != nullptr; });
        app.RunFor(0.5);
    }
    static std::vector<std::string> GetOfferedUids() {
        std::vector<std::string> uids;
        for (const auto& offer : GetMarket().GetSellerList()) {
            uids.push_back(offer->snapshot->UID());
        }
        return uids;
    }
    /// Waits until the creature is the only one on the market.
    void WaitForSingleOffer(const std::string& uid) {
        RunUntil([&] { return GetOfferedUids() == std::vector{uid}; });
    }

    /// Offers a creature, and lets Bea buy it.
    void SellToBea(const std::shared_ptr<Ruvo>& ruvo, int32_t salePrice = 1) {
        Open<TradeLayer>("TradeLayer").GotoPage(TradeLayer::Page::Sell);
        auto& page = *FindNode(marketPath + "Container/Sell").Get<TradeSell>();
        // Reports the creature as selected without tapping it.
        page.OnRuvoSelectChanged(ruvo);
        auto& priceField = *FindNode(marketPath + "Container/Sell/SetPriceGroup/InputField")
                                .Get<host::InputField>();
        priceField.SetText(std::to_string(salePrice));
        priceField.EditEnded(priceField.GetText());
        TapAndWait(sellButton);
        TapPopupButton("BtnYes");
        RunUntil([&] { return ruvo->Status() == RuvoStatus::kLocateAuctions; });
        app.RunFor(0.5);
        TapPopupButton("BtnConfirm");
        bea->Request(C2SAuctionBuyItem::Build(ruvo->UID()));
    }
    /// Returns a creature that isn't in a team.
    static std::shared_ptr<Ruvo> GetFreeRuvo() {
        return Me()
            .Ruvos()
            .GetAllRuvo([](const Ruvo& ruvo) { return !Me().Teams().HasMember(ruvo.UID()); })
            .front();
    }
    /// Returns the mail about a sold creature, or null if there is none.
    static std::shared_ptr<Mail> FindSaleMail() {
        const MailList mails = Me().Mails().getMails();
        const auto found = std::ranges::find_if(
            mails, [](const auto& mail) { return mail->title == "mail/sold/title"; });
        return found == mails.end() ? nullptr : *found;
    }

    std::optional<Peer> bea;
    /// The UIDs of Bea's creatures.
    std::string thistlepip, pebblit;
};

TEST_F(Trade, BoughtCreatureIsPaidFor) {
    OfferFromBea(thistlepip);
    OpenMarket(1);
    const int32_t coins = Me().Money();
    const int32_t partners = Me().OnceRuvos().Count();
    TapBuyOnFirstOffer();
    TapPopupButton("BtnYes");
    RunUntil([&] { return Me().OnceRuvos().Count() == partners + 1; });
    EXPECT_EQ(Me().Money(), coins - price);
    EXPECT_THAT(GetOfferedUids(), IsEmpty());
}

TEST_F(Trade, WithdrawnCreatureCannotBeBought) {
    OfferFromBea(thistlepip);
    OpenMarket(1);
    const int32_t coins = Me().Money();
    // Ada still sees the offer.
    WithdrawFromBea(thistlepip);
    TapBuyOnFirstOffer();
    TapPopupButton("BtnYes");
    RunUntil([&] { return GetOfferedUids().empty() && HUDController::Instance().AnyAlert(); });
    EXPECT_EQ(Me().Money(), coins);
}

TEST_F(Trade, MarketReloadsOffersWhenItOpensAgain) {
    OfferFromBea(thistlepip);
    OpenMarket(1);
    WithdrawFromBea(thistlepip);
    OfferFromBea(pebblit);

    Open<UIBaseView>("ShopLayer");
    app.RunFor(secondsBetweenSearches);
    Open<TradeLayer>("TradeLayer");
    WaitForSingleOffer(pebblit);
}

TEST_F(Trade, SoldCreatureReturnsToSeller) {
    const auto ruvo = GetFreeRuvo();
    SellToBea(ruvo);
    TapAndWait(ownOffersTab);
    RunUntil([&] { return ruvo->Status() == RuvoStatus::kLocateUnknown; });
    EXPECT_TRUE(ObjectExists(marketPath + "Container/OnMarket/Tips"))
        << "the list of the player's own offers should be empty";
}

TEST_F(Trade, SellerReceivesPriceByMail) {
    constexpr int32_t salePrice = 1;
    const int32_t coins = Me().Money();
    SellToBea(GetFreeRuvo(), salePrice);
    RunUntil([] { return FindSaleMail() != nullptr; });
    Service<ServerLink>().send(C2SMailClaimRequest::Build({FindSaleMail()->id}));
    RunUntil([&] { return Me().Money() == coins + salePrice; });
}

TEST_F(Trade, SearchFindsOnlyCreaturesWithEnoughHp) {
    OfferFromBea(thistlepip);
    OfferFromBea(pebblit);
    OpenMarket(2);
    EXPECT_FALSE(ObjectExists(searchButton + "/On"));

    TapAndWait(searchButton);
    RaiseMinimumHp();
    TapAndWait("SearchHUD/bg/btnConfirm");
    app.RunFor(secondsBetweenSearches);
    WaitForSingleOffer(pebblit);
    EXPECT_TRUE(ObjectExists(searchButton + "/On")) << "the button should show the active filter";
}

TEST_F(Trade, SearchFindsOnlyCreaturesOfSelectedElements) {
    OfferFromBea(thistlepip);
    OfferFromBea(pebblit);
    OpenMarket(2);

    // Excludes Thistlepip's element. At first, all elements are selected.
    TapAndWait(searchButton);
    TapAndWait(elementToggles + wood);
    TapAndWait("SearchHUD/bg/btnConfirm");
    app.RunFor(secondsBetweenSearches);
    WaitForSingleOffer(pebblit);
}

}  // namespace
}  // namespace ruvo
