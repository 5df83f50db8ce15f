#include <gmock/gmock.h>

#include "alliance/waiting/AllianceBanners.h"
#include "app/waiting/Components.h"
#include "creatures/items/UIImageText.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Icons.h"
#include "economy/market/waiting/AuctionGridViewItem.h"
#include "economy/market/waiting/AuctionSellLayer.h"
#include "tests/ui/Game.h"
#include "tests/ui/widgets/Fixture.h"
#include "ui/screens/SceneManager.h"
#include "ui/widgets/CommonButtons.h"
#include "ui/widgets/CommonCurrencyGroup.h"
#include "ui/widgets/PlayerCards.h"
#include "ui/widgets/waiting/CommonTagGroup.h"
#include "ui/widgets/waiting/UICommonPlayerDetail.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;
using testing::IsEmpty;

/// A fixture without game data. Texts are replaced by their keys.
struct EmptyWidgets : host::UiTest {
    EmptyWidgets() { RegisterComponents(); }
    host::Node& CreatePiece(const std::string& name) {
        return host::CreateFromTemplate("Pieces/" + name, &canvas);
    }
    static std::string GetText(const host::Node& parent, std::string_view path) {
        return parent.Find(path)->Get<UIText>()->GetText();
    }
    static auto CountVisibleImages(const host::Node& list) {
        return std::ranges::count_if(
            list.GetAllInChildren<host::Image>(),
            [](const host::Image* image) { return image->GetNode().IsActive(); });
    }
};

/// A fixture with game data and English texts.
struct Widgets : EmptyWidgets {
    Widgets() {
        LoadGameData();
        Service<LanguageMgr>().setLanguage(LanguageMgr::LanguageType::LANG_EN);
    }
};

/// A fixture for widgets that the game doesn't use yet.
struct WaitingWidgets : Widgets {
    WaitingWidgets() { RegisterWaitingComponents(); }
    /// Returns an error for each part that a component doesn't find in its template.
    static std::vector<std::string> FindErrors(const host::Node& widget) {
        std::vector<std::string> errors;
        for (const auto* const component : widget.GetAllInChildren<host::Component>()) {
            for (const host::PartBase* const part : component->Parts()) {
                const std::string error = part->ValidationError();
                if (!error.empty()) errors.push_back(error);
            }
        }
        return errors;
    }
};

TEST_F(WaitingWidgets, NoPartIsMissing) {
    SignIn();
    for (const char* const name : {"currencies", "playerIcon", "playerCard", "allianceBanners",
                                   "bestCommands", "sortButton", "dayReward"}) {
        EXPECT_THAT(FindErrors(CreatePiece(name)), IsEmpty()) << "in " << name;
    }
}

TEST_F(Widgets, PlayerHasStarForEachInvasion) {
    Player& player = SignIn();
    const host::Node& stars = *CreatePiece("currencies").Find("PVP/Star");
    player.SetAggressionCount(1);
    EXPECT_EQ(CountVisibleImages(stars), 1);
    player.SetAggressionCount(3);
    EXPECT_EQ(CountVisibleImages(stars), 3);
}

TEST_F(Widgets, VisibleBalanceUpdatesImmediately) {
    Player& player = SignIn();
    const host::Node& bar = CreatePiece("currencies");
    player.SetMoney(12480);
    EXPECT_EQ(GetText(bar, "Coin/UIText"), "12,480");
    player.SetMoney(5);
    EXPECT_EQ(GetText(bar, "Coin/UIText"), "5");
}

TEST_F(Widgets, HiddenBalanceUpdatesWhenItAppears) {
    Player& player = SignIn();
    player.SetGems(30);
    host::Node& bar = CreatePiece("currencies");
    bar.SetActive(false);
    player.SetGems(1200);
    EXPECT_EQ(GetText(bar, "Gem/UIText"), "30");
    bar.SetActive(true);
    EXPECT_EQ(GetText(bar, "Gem/UIText"), "1,200");
}

/// A fixture with the icon of a player, which shows one of their creatures.
struct PlayerIcon : Widgets {
    void Show(int32_t species) { icon.Get<CommonPlayerIcon>()->SetIcon(species); }

    static constexpr int32_t species = 3, noCreature = 0;
    const host::Node& icon = CreatePiece("playerIcon");
    const host::Node& picture = *icon.Find("PetIcon");
};

TEST_F(PlayerIcon, ShowsCreature) {
    Show(species);
    EXPECT_EQ(picture.Get<host::Image>()->GetSprite(), Def::GetBattleRuvoIcon(species));
}

TEST_F(PlayerIcon, IsEmptyWithoutCreature) {
    Show(species);
    EXPECT_TRUE(picture.IsActive());
    Show(noCreature);
    EXPECT_FALSE(picture.IsActive());
}

TEST_F(PlayerIcon, IsEmptyIfCreaturesImageIsMissing) {
    Show(species);
    EXPECT_TRUE(picture.IsActive());
    RemoveAllIcons();
    Show(species);
    EXPECT_FALSE(picture.IsActive());
}

TEST_F(WaitingWidgets, PlayerCardShowsTheirLevel) {
    const host::Node& card = CreatePiece("playerCard");
    constexpr int32_t icon = 1, level = 7;
    card.Get<UICommonPlayerDetail>()->SetData(icon, "Hana", "830", "2h ago", "12", level);
    EXPECT_EQ(GetText(card, "Level/Text"), "Lv\n7");
}

/// A fixture with a cell that displays an offer on the market.
struct MarketOffer : WaitingWidgets {
    void Show(int32_t species, int32_t price) {
        const RuvoValues values = CreateRuvo("a", species)->Values();
        cell.setContent({.snapshot = std::make_shared<RuvoSnapshot>("a", values),
                         .price = price,
                         .timeStamp = {}});
    }

    static constexpr int32_t toastoise = 2;
    AuctionGridViewItem& cell =
        *host::CreateFromTemplate("Prefab/Cell/AuctionGridViewItem", &canvas)
             .Get<AuctionGridViewItem>();
};

TEST_F(MarketOffer, ShowsNameOfCreature) {
    Show(toastoise, 700);
    EXPECT_EQ(GetText(cell.GetNode(), "Text"), "Toastoise");
}

TEST_F(MarketOffer, KeepsItsPrice) {
    Show(toastoise, 700);
    EXPECT_EQ(cell.Item().price, 700);
}

/// A fixture with a strip for the banners of alliances.
struct BannerStrip : EmptyWidgets {
    BannerStrip() {
        RegisterWaitingComponents();
        strip = &CreatePiece("allianceBanners");
    }
    void ShowBanners(std::vector<AllianceBannerData> data) {
        strip->Get<AllianceBanners>()->SetBannerData(std::move(data));
        app.AdvanceFrame();
    }

    host::Node* strip;
};

TEST_F(BannerStrip, ShowsBanner) {
    ShowBanners({{"UI_PVP_Icon_Cups"}});
    EXPECT_EQ(strip->GetAllInChildren<AllianceBannerGridViewItem>().size(), 1u);
}

TEST_F(BannerStrip, IsHiddenWhileEmpty) {
    ShowBanners({{"UI_PVP_Icon_Cups"}});
    EXPECT_TRUE(strip->IsActive());
    ShowBanners({});
    EXPECT_FALSE(strip->IsActive());
}

/// A fixture with a developer screen, in which sliders select the creatures to sell.
struct DeveloperAuction : WaitingWidgets {
    DeveloperAuction() { layer.Show(); }
    /// Moves the second slider to a creature's number. The first creature has the number 1.
    void Select(int number) {
        screen.Find("Container/1/Slider")
            ->Get<host::Slider>()
            ->SetValue(static_cast<float>(number));
    }

    /// The price of the creature that the second slider selects.
    static constexpr int32_t price = 30000;
    const RuvoList creatures = SignIn().Ruvos().GetAllRuvo();
    const host::Node& screen = host::CreateFromTemplate("UILayer/AuctionSellLayer", &canvas);
    AuctionSellLayer& layer = *screen.Get<AuctionSellLayer>();
};

TEST_F(DeveloperAuction, OnlySelectedCreatureIsOffered) {
    EXPECT_THAT(layer.ToAuctionItem(), IsEmpty());
    Select(2);
    EXPECT_THAT(layer.ToAuctionItem(), ElementsAre(FieldsAre(creatures.at(1)->UID(), price)));
}

TEST_F(DeveloperAuction, AvailableCreatureCanBeSold) {
    Select(2);
    EXPECT_TRUE(layer.vaildSellItem());
}

/// A fixture that displays a team's best command.
struct BestCommand : Widgets {
    auto CountVisibleBalls() const {
        return CountVisibleImages(*strip.Find("Bg/CommandContainer"));
    }

    const host::Node& strip = CreatePiece("bestCommands");
    CommonBestCommandUI& display = *strip.Get<CommonBestCommandUI>();
    const RuvoList team{CreateRuvo("a", 1), CreateRuvo("b", 2), CreateRuvo("c", 3)};
};

TEST_F(BestCommand, IsShownOnlyForTeamWithSkills) {
    display.updateBestCommand(team);
    EXPECT_GT(CountVisibleBalls(), 0);
    const RuvoList teamWithoutSkills{nullptr};
    display.updateBestCommand(teamWithoutSkills);
    EXPECT_EQ(CountVisibleBalls(), 0);
}

TEST_F(BestCommand, StaysTheSameForEmptyTeam) {
    display.updateBestCommand(team);
    const auto commandLength = CountVisibleBalls();
    display.updateBestCommand({});
    EXPECT_EQ(CountVisibleBalls(), commandLength);
}

/// A fixture with a button that shows how a list is sorted.
struct SortButton : EmptyWidgets {
    static constexpr bool ascending = false, descending = true;
    const host::Node& button = CreatePiece("sortButton");
    CommonSortButtonDisplay& display = *button.Get<CommonSortButtonDisplay>();
};

TEST_F(SortButton, KeepsItsTextIfOptionIsUnknown) {
    display.Refresh(Def::SortingOptions::Power, descending);
    EXPECT_EQ(GetText(button, "Text"), "pvp/aggression/teamPower");
    constexpr auto unknownOption = static_cast<Def::SortingOptions>(99);
    display.Refresh(unknownOption, descending);
    EXPECT_EQ(GetText(button, "Text"), "pvp/aggression/teamPower");
}

TEST_F(SortButton, ArrowIsFlippedInDescendingOrder) {
    const host::Transform& arrow = button.Find("Image")->transform;
    display.Refresh(Def::SortingOptions::Power, ascending);
    EXPECT_EQ(arrow.Scale().y, 1);
    display.Refresh(Def::SortingOptions::Power, descending);
    EXPECT_EQ(arrow.Scale().y, -1);
}

/// A fixture with a card for a daily reward.
struct DayReward : EmptyWidgets {
    /// Returns which of the tick, the frame and the background are visible.
    std::vector<std::string> GetVisibleParts() const {
        std::vector<std::string> visibleParts;
        if (card.Find("txtGot")->IsActive()) visibleParts.emplace_back("tick");
        if (card.Find("imgGet")->IsActive()) visibleParts.emplace_back("frame");
        if (card.Find("BG")->IsActive()) visibleParts.emplace_back("background");
        return visibleParts;
    }
    float GetIconAlpha() const {
        return card.Find("IconLocator")->Get<host::CanvasGroup>()->Alpha();
    }

    const host::Node& card = CreatePiece("dayReward");
    UIImageText& reward = *card.Get<UIImageText>();
};

TEST_F(DayReward, StatesQuantityUnlessItIsZero) {
    reward.SetSprite(Def::LpPotion, 500);
    EXPECT_EQ(GetText(card, "txtCount"), "x500");
    reward.SetSprite(Def::LpPotion, 0);
    EXPECT_EQ(GetText(card, "txtCount"), "x");
}

TEST_F(DayReward, ShowsWhetherItWasReceived) {
    using enum UIImageText::Display;
    reward.ChangeDisplay(RECEIVED);
    EXPECT_THAT(GetVisibleParts(), ElementsAre("tick", "background"));
    reward.ChangeDisplay(JUST_RECEIVED);
    EXPECT_THAT(GetVisibleParts(), ElementsAre("frame", "background"));
    reward.ChangeDisplay(NOT_YET);
    EXPECT_THAT(GetVisibleParts(), IsEmpty());
}

TEST_F(DayReward, FadesOnceItWasReceivedEarlier) {
    using enum UIImageText::Display;
    reward.ChangeDisplay(JUST_RECEIVED);
    EXPECT_EQ(GetIconAlpha(), 1);
    reward.ChangeDisplay(RECEIVED);
    EXPECT_EQ(GetIconAlpha(), 0.5f);
}

struct WaitingGame : Game {
    WaitingGame() { RegisterWaitingComponents(); }
};

/// A fixture with the tabs A, B and C. The first one is selected.
struct WidgetTabs : WaitingGame {
    host::Node& GetTab(std::string_view name) const { return *strip.Find(name); }
    float GetPosition(std::string_view name) const {
        return host::RectTransform::Of(&GetTab(name))->AnchoredPosition().x;
    }

    /// The indices of the last two tabs.
    static constexpr int32_t tabB = 1, tabC = 2;
    /// The position of the first tab, and the distance to the next one.
    static constexpr float start = -400, spacing = 150;
    const host::Node& screen = Load(R"({
        "/Tabs": {
            "size": [450, 80], "ToggleGroup": {}, "CommonTagGroup": {"spacing": [150, 0]},
            "/A": {"is": "tag", "group": "Tabs", "isOn": true, "x": -400, "y": 40},
            "/B": {"is": "tag", "group": "Tabs"},
            "/C": {"is": "tag", "group": "Tabs"}
        }
    })");
    const host::Node& strip = *screen.Find("Tabs");
    CommonTagGroup& tabs = *strip.Get<CommonTagGroup>();
};

TEST_F(WidgetTabs, AreEvenlySpaced) {
    EXPECT_EQ(GetPosition("A"), start);
    EXPECT_EQ(GetPosition("B"), start + spacing);
    EXPECT_EQ(GetPosition("C"), start + 2 * spacing);
}

TEST_F(WidgetTabs, SelectedOneIsLarger) {
    EXPECT_EQ(GetTab("A").transform.Scale().x, 1.1f);
    tabs.SetToggleOn(tabC);
    EXPECT_EQ(GetTab("A").transform.Scale().x, 1);
    EXPECT_EQ(GetTab("C").transform.Scale().x, 1.1f);
}

TEST_F(WidgetTabs, SelectedOneIsInFront) {
    constexpr int back = 0, front = 2;
    EXPECT_EQ(GetTab("A").SiblingIndex(), front);
    tabs.SetToggleOn(tabC);
    EXPECT_EQ(GetTab("A").SiblingIndex(), back);
    EXPECT_EQ(GetTab("C").SiblingIndex(), front);
}

TEST_F(WidgetTabs, OnlyExistingTabCanBeSelected) {
    std::vector<int> selectedTabs;
    const auto subscription = tabs.OnTagChanged.Subscribe(
        [&](host::Toggle&, int32_t idx) { selectedTabs.push_back(idx); });
    constexpr int32_t missingTab = 7;
    tabs.SetToggleOn(missingTab);
    EXPECT_THAT(selectedTabs, IsEmpty());
    tabs.SetToggleOn(tabC);
    EXPECT_THAT(selectedTabs, ElementsAre(tabC));
}

TEST_F(WidgetTabs, CanBeHidden) {
    EXPECT_TRUE(GetTab("B").IsActive());
    tabs.SetTabVisible(tabB, false);
    EXPECT_FALSE(GetTab("B").IsActive());
}

}  // namespace
}  // namespace ruvo
