#include <gmock/gmock.h>

#include "alliance/waiting/AllianceBanners.h"
#include "app/waiting/Components.h"
#include "creatures/items/UIImageText.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/Icons.h"
#include "economy/market/waiting/AuctionGridViewItem.h"
#include "economy/market/waiting/AuctionSellLayer.h"
#include "tests/ui/Game.h"
#include "ui/screens/SceneManager.h"
#include "ui/widgets/CommonButtons.h"
#include "ui/widgets/CommonCurrencyGroup.h"
#include "ui/widgets/PlayerCards.h"
#include "ui/widgets/waiting/CommonTagGroup.h"
#include "ui/widgets/waiting/UICommonPlayerDetail.h"

namespace ruvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Widgets : GameWithData {
    host::Node& CreatePiece(const std::string& name) {
        host::Node& node = host::CreateFromTemplate("Pieces/" + name, &canvas);
        for (const host::Component* component : node.GetAllInChildren<host::Component>()) {
            for (const host::PartBase* part : component->Parts())
                EXPECT_EQ(part->ValidationError(), "");
        }
        return node;
    }
    static std::string GetText(const host::Node& parent, std::string_view path) {
        return parent.Find(path)->Get<UIText>()->GetText();
    }
    static int CountVisibleImages(const host::Node& list) {
        int visibleCount = 0;
        for (const auto* image : list.GetAllInChildren<host::Image>())
            visibleCount += image->GetNode().IsActive();
        return visibleCount;
    }
};

/// A fixture for widgets that the game doesn't use yet.
struct WaitingWidgets : Widgets {
    WaitingWidgets() { RegisterWaitingComponents(); }
};

TEST_F(Widgets, PlayerHasStarForEachInvasion) {
    SignIn().SetAggressionCount(2);
    EXPECT_EQ(CountVisibleImages(*CreatePiece("currencies").Find("PVP/Star")), 2);
}

TEST_F(Widgets, BalancesUpdateWhileVisible) {
    Player& player = SignIn();
    host::Node& bar = CreatePiece("currencies");
    EXPECT_EQ(GetText(bar, "Coin/UIText"), "12,480");
    player.SetMoney(5);
    EXPECT_EQ(GetText(bar, "Coin/UIText"), "5");

    bar.SetActive(false);
    player.SetGems(1200);
    EXPECT_EQ(GetText(bar, "Gem/UIText"), "30");
    bar.SetActive(true);
    EXPECT_EQ(GetText(bar, "Gem/UIText"), "1,200");
}

TEST_F(Widgets, PlayerIconShowsTheirCreature) {
    const host::Node& icon = CreatePiece("playerIcon");
    auto& player = *icon.Get<CommonPlayerIcon>();
    player.SetIcon(3);
    EXPECT_EQ(icon.Find("PetIcon")->Get<host::Image>()->GetSprite(), Def::GetBattleRuvoIcon(3));
    player.SetIcon(0);
    EXPECT_FALSE(icon.Find("PetIcon")->IsActive());

    Service<CCSpriteController>().removeCCTexture();
    player.SetIcon(3);
    EXPECT_FALSE(icon.Find("PetIcon")->IsActive())
        << "a missing image must not be shown as a white rectangle";
}

TEST_F(WaitingWidgets, PlayerCardShowsTheirLevel) {
    const host::Node& card = CreatePiece("playerCard");
    constexpr int32_t icon = 1, level = 7;
    card.Get<UICommonPlayerDetail>()->SetData(icon, "Hana", "830", "2h ago", "12", level);
    EXPECT_EQ(GetText(card, "Level/Text"), "Lv\n7");
}

TEST_F(WaitingWidgets, BannerStripIsHiddenWhenEmpty) {
    host::Node& strip = CreatePiece("allianceBanners");
    auto& banners = *strip.Get<AllianceBanners>();
    banners.SetBannerData({{"UI_PVP_Icon_Cups"}, {"UI_PVP_Icon_Cups"}});
    app.AdvanceFrame();
    EXPECT_TRUE(strip.IsActive());
    EXPECT_TRUE(strip.GetInChildren<AllianceBannerGridViewItem>());
    banners.SetBannerData({});
    EXPECT_FALSE(strip.IsActive());
}

TEST_F(WaitingWidgets, DeveloperSlidersSelectCreaturesToSell) {
    const auto& ruvos = SignIn().Ruvos();
    host::Node& screen = host::CreateFromTemplate("UILayer/AuctionSellLayer", &canvas);
    auto& layer = *screen.Get<AuctionSellLayer>();
    layer.Show();
    EXPECT_THAT(layer.ToAuctionItem(), IsEmpty());

    // Chooses the second creature with the second slider, which has a fixed price.
    screen.Find("Container/1/Slider")->Get<host::Slider>()->SetValue(2);
    ASSERT_EQ(layer.ToAuctionItem().size(), 1u);
    EXPECT_EQ(layer.ToAuctionItem()[0].itemId, ruvos.GetAllRuvo()[1]->UID());
    EXPECT_EQ(layer.ToAuctionItem()[0].price, 30000);
    EXPECT_TRUE(layer.vaildSellItem());
}

TEST_F(WaitingWidgets, OfferShowsTheCreaturesName) {
    host::Node& cell = host::CreateFromTemplate("Prefab/Cell/AuctionGridViewItem", &canvas);
    auto& offer = *cell.Get<AuctionGridViewItem>();
    offer.setContent({std::make_shared<RuvoSnapshot>("a", CreateRuvo("a", 3)->Values()), 700, {}});
    EXPECT_EQ(offer.Item().price, 700);
    EXPECT_EQ(GetText(cell, "Text"), Def::GetRuvoName(3));
}

TEST_F(Widgets, TeamsBestCommandIsShown) {
    host::Node& strip = CreatePiece("bestCommands");
    auto& best = *strip.Get<CommonBestCommandUI>();
    const host::Node& balls = *strip.Find("Bg/CommandContainer");
    best.updateBestCommand({CreateRuvo("a", 1), CreateRuvo("b", 2), CreateRuvo("c", 3)});
    const int commandLength = CountVisibleImages(balls);
    EXPECT_GT(commandLength, 0);
    best.updateBestCommand({});
    EXPECT_EQ(CountVisibleImages(balls), commandLength) << "an empty list changes nothing";
    best.updateBestCommand({nullptr});
    EXPECT_EQ(CountVisibleImages(balls), 0) << "a team without skills has no command";
}

TEST_F(Widgets, SortButtonShowsOptionAndDirection) {
    host::Node& button = CreatePiece("sortButton");
    auto& display = *button.Get<CommonSortButtonDisplay>();
    constexpr bool isDescending = true;
    display.Refresh(Def::SortingOptions::Power, isDescending);
    EXPECT_EQ(GetText(button, "Text"), "Team power");
    EXPECT_EQ(button.Find("Image")->transform.Scale().y, -1);

    constexpr auto unknownOption = static_cast<Def::SortingOptions>(99);
    display.Refresh(unknownOption, isDescending);
    EXPECT_EQ(GetText(button, "Text"), "Team power");
}

/// A fixture with three tabs, which are 150 units apart. The first one is selected.
struct WidgetTabs : WaitingWidgets {
    /// Positions in the drawing order.
    static constexpr int back = 0, front = 2;
    const host::Node& screen = Load(R"({
        "/Tabs": {
            "size": [450, 80], "ToggleGroup": {}, "CommonTagGroup": {"spacing": [150, 0]},
            "/A": {"is": "tag", "group": "Tabs", "isOn": true, "x": -375, "y": 40},
            "/B": {"is": "tag", "group": "Tabs"},
            "/C": {"is": "tag", "group": "Tabs"}
        }
    })");
    const host::Node& strip = *screen.Find("Tabs");
    CommonTagGroup& tabs = *strip.Get<CommonTagGroup>();
    const host::Node& firstTab = *strip.Find("A");
    const host::Node& lastTab = *strip.Find("C");
};

TEST_F(WidgetTabs, AreEvenlySpaced) {
    EXPECT_EQ(host::RectTransform::Of(&lastTab)->AnchoredPosition().x, -375 + 2 * 150);
}

TEST_F(WidgetTabs, SelectedOneIsLargerAndInFront) {
    EXPECT_EQ(firstTab.SiblingIndex(), front);
    tabs.SetToggleOn(2);
    EXPECT_EQ(lastTab.transform.Scale(), Vector3(1.1f));
    EXPECT_EQ(lastTab.SiblingIndex(), front);
    EXPECT_EQ(firstTab.transform.Scale(), Vector3(1));
    EXPECT_EQ(firstTab.SiblingIndex(), back);
}

TEST_F(WidgetTabs, ReportSelection) {
    std::vector<int> selectedTabs;
    tabs.Listen(tabs.OnTagChanged,
                [&](host::Toggle&, int32_t idx) { selectedTabs.push_back(idx); });
    constexpr int32_t missingTab = 7;
    tabs.SetToggleOn(2);
    tabs.SetToggleOn(missingTab);
    EXPECT_THAT(selectedTabs, ElementsAre(2));
}

TEST_F(WidgetTabs, CanBeHidden) {
    tabs.SetTabVisible(1, false);
    EXPECT_FALSE(strip.Find("B")->IsActive());
}

TEST_F(Widgets, RewardHidesMissingQuantity) {
    const host::Node& day = CreatePiece("dayReward");
    day.Get<UIImageText>()->SetSprite(Def::LpPotion, 0);
    EXPECT_EQ(GetText(day, "txtCount"), "x");
    day.Get<UIImageText>()->SetSprite(Def::LpPotion, 500);
    EXPECT_EQ(GetText(day, "txtCount"), "x500");
}

TEST_F(Widgets, RewardShowsWhetherItWasReceived) {
    using enum UIImageText::Display;
    const host::Node& day = CreatePiece("dayReward");
    const auto getVisibleParts = [&](UIImageText::Display display) {
        day.Get<UIImageText>()->ChangeDisplay(display);
        std::vector<std::string> visibleParts;
        for (const char* part : {"txtGot", "imgGet", "BG"}) {
            if (day.Find(part)->IsActive()) visibleParts.emplace_back(part);
        }
        return visibleParts;
    };
    EXPECT_THAT(getVisibleParts(RECEIVED), ElementsAre("txtGot", "BG"));
    EXPECT_EQ(day.Find("IconLocator")->Get<host::CanvasGroup>()->Alpha(), 0.5f);
    EXPECT_THAT(getVisibleParts(JUST_RECEIVED), ElementsAre("imgGet", "BG"));
    EXPECT_THAT(getVisibleParts(NOT_YET), IsEmpty());
}

}  // namespace
}  // namespace ruvo
