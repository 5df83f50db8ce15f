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

struct Widgets : GameWithData {
    host::Node& CreatePiece(const std::string& name) {
        host::Node& node = host::CreateFromTemplate("Pieces/" + name, &canvas);
        for (const host::Component* component : node.GetAllInChildren<host::Component>()) {
            for (const host::PartBase* part : component->Parts())
                EXPECT_EQ(part->ValidationError(), "");
        }
        return node;
    }
    static int CountVisibleImages(const host::Node& list) {
        int visibleCount = 0;
        for (const auto* image : list.GetAllInChildren<host::Image>())
            visibleCount += image->GetNode().IsActive();
        return visibleCount;
    }
};

TEST_F(Widgets, BalancesUpdateWhileVisible) {
    Player& player = SignIn();
    host::Node& bar = CreatePiece("currencies");
    const auto text = [&](const char* path) { return bar.Find(path)->Get<UIText>()->GetText(); };
    EXPECT_EQ(text("Coin/UIText"), "12,480");
    EXPECT_EQ(CountVisibleImages(*bar.Find("PVP/Star")), 2);
    player.SetMoney(5);
    EXPECT_EQ(text("Coin/UIText"), "5");
    bar.SetActive(false);
    player.SetGems(1200);
    EXPECT_EQ(text("Gem/UIText"), "30");
    bar.SetActive(true);
    EXPECT_EQ(text("Gem/UIText"), "1,200");
}

TEST_F(Widgets, PlayerIconShowsTheirCreature) {
    RegisterWaitingComponents();
    host::Node& icon = CreatePiece("playerIcon");
    auto& player = *icon.Get<CommonPlayerIcon>();
    player.SetIcon(3);
    EXPECT_EQ(icon.Find("PetIcon")->Get<host::Image>()->GetSprite(), Def::GetBattleRuvoIcon(3));
    player.SetIcon(0);
    EXPECT_FALSE(icon.Find("PetIcon")->IsActive());
    host::Node& card = CreatePiece("playerCard");
    card.Get<UICommonPlayerDetail>()->SetData(1, "Hana", "830", "2h ago", "12", 7);
    EXPECT_EQ(card.Find("Level/Text")->Get<UIText>()->GetText(), "Lv\n7");
    Service<CCSpriteController>().removeCCTexture();
    player.SetIcon(3);
    EXPECT_FALSE(icon.Find("PetIcon")->IsActive())
        << "a missing image must not be shown as a white rectangle";
}

TEST_F(Widgets, BannerStripIsHiddenWhenEmpty) {
    RegisterWaitingComponents();
    host::Node& strip = CreatePiece("allianceBanners");
    auto& banners = *strip.Get<AllianceBanners>();
    banners.SetBannerData({{"UI_PVP_Icon_Cups"}, {"UI_PVP_Icon_Cups"}});
    app.AdvanceFrame();
    EXPECT_TRUE(strip.IsActive());
    EXPECT_TRUE(strip.GetInChildren<AllianceBannerGridViewItem>());
    banners.SetBannerData({});
    EXPECT_FALSE(strip.IsActive());
}

TEST_F(Widgets, DeveloperSlidersSelectCreaturesToSell) {
    RegisterWaitingComponents();
    const auto& ruvos = SignIn().Ruvos();
    host::Node& screen = host::CreateFromTemplate("UILayer/AuctionSellLayer", &canvas);
    auto& layer = *screen.Get<AuctionSellLayer>();
    layer.Show();
    EXPECT_TRUE(layer.ToAuctionItem().empty());
    screen.Find("Container/1/Slider")->Get<host::Slider>()->SetValue(2);
    ASSERT_EQ(layer.ToAuctionItem().size(), 1u);
    EXPECT_EQ(layer.ToAuctionItem()[0].itemId, ruvos.GetAllRuvo()[1]->UID());
    EXPECT_EQ(layer.ToAuctionItem()[0].price, 30000);
    EXPECT_TRUE(layer.vaildSellItem());
}

TEST_F(Widgets, OfferShowsTheCreaturesName) {
    RegisterWaitingComponents();
    host::Node& cell = host::CreateFromTemplate("Prefab/Cell/AuctionGridViewItem", &canvas);
    auto& offer = *cell.Get<AuctionGridViewItem>();
    offer.setContent({std::make_shared<RuvoSnapshot>("a", CreateRuvo("a", 3)->Values()), 700, {}});
    EXPECT_EQ(offer.Item().price, 700);
    EXPECT_EQ(cell.Find("Text")->Get<UIText>()->GetText(), Def::GetRuvoName(3));
}

TEST_F(Widgets, TeamsBestCommandIsShown) {
    host::Node& strip = CreatePiece("bestCommands");
    auto& best = *strip.Get<CommonBestCommandUI>();
    const host::Node& balls = *strip.Find("Bg/CommandContainer");
    best.updateBestCommand({CreateRuvo("a", 1), CreateRuvo("b", 2), CreateRuvo("c", 3)});
    const int commandLength = CountVisibleImages(balls);
    EXPECT_GT(commandLength, 0);
    best.updateBestCommand({});
    EXPECT_EQ(CountVisibleImages(balls), commandLength);
    // Without any skills, there is no command to show.
    best.updateBestCommand({nullptr});
    EXPECT_EQ(CountVisibleImages(balls), 0);
}

TEST_F(Widgets, SortButtonShowsOptionAndDirection) {
    host::Node& button = CreatePiece("sortButton");
    auto& display = *button.Get<CommonSortButtonDisplay>();
    display.Refresh(Def::SortingOptions::Power, true);
    display.Refresh(static_cast<Def::SortingOptions>(99), true);
    EXPECT_EQ(button.Find("Text")->Get<UIText>()->GetText(), "Team power");
    EXPECT_EQ(button.Find("Image")->transform.Scale().y, -1);
}

TEST_F(Widgets, SelectedTabIsDrawnAboveOthers) {
    RegisterWaitingComponents();
    const host::Node& screen = Load(R"({
        "/Tabs": {
            "size": [450, 80], "ToggleGroup": {}, "CommonTagGroup": {"spacing": [150, 0]},
            "/A": {"is": "tag", "group": "Tabs", "isOn": true, "x": -375, "y": 40},
            "/B": {"is": "tag", "group": "Tabs"},
            "/C": {"is": "tag", "group": "Tabs"}
        }
    })");
    const host::Node& strip = *screen.Find("Tabs");
    auto& tabs = *strip.Get<CommonTagGroup>();
    std::vector<int> selectedTabs;
    tabs.Listen(tabs.OnTagChanged,
                [&](host::Toggle&, int32_t idx) { selectedTabs.push_back(idx); });
    host::Node &firstTab = *strip.Find("A"), &last = *strip.Find("C");
    EXPECT_EQ(host::RectTransform::Of(&last)->AnchoredPosition().x, -75);
    EXPECT_EQ(firstTab.SiblingIndex(), 2);
    tabs.SetToggleOn(2);
    tabs.SetToggleOn(7);
    EXPECT_EQ(selectedTabs, std::vector{2});
    EXPECT_EQ(last.transform.Scale(), Vector3(1.1f));
    EXPECT_EQ(last.SiblingIndex(), 2);
    EXPECT_EQ(firstTab.transform.Scale(), Vector3(1));
    EXPECT_EQ(firstTab.SiblingIndex(), 0);
    tabs.SetTabVisible(1, false);
    EXPECT_FALSE(strip.Find("B")->IsActive());
}

TEST_F(Widgets, DailyRewardShowsItsState) {
    host::Node& day = CreatePiece("dayReward");
    auto& reward = *day.Get<UIImageText>();
    reward.SetSprite(1, 0);
    EXPECT_EQ(day.Find("txtCount")->Get<UIText>()->GetText(), "x");
    reward.SetSprite(1, 500);
    EXPECT_EQ(day.Find("txtCount")->Get<UIText>()->GetText(), "x500");
    const auto getVisibleParts = [&](UIImageText::Display display) {
        reward.ChangeDisplay(display);
        std::string partNames;
        for (const char* part : {"txtGot", "imgGet", "BG"}) {
            if (day.Find(part)->IsActive()) partNames += std::string(part) + " ";
        }
        return partNames;
    };
    EXPECT_EQ(getVisibleParts(UIImageText::Display::RECEIVED), "txtGot BG ");
    EXPECT_EQ(day.Find("IconLocator")->Get<host::CanvasGroup>()->Alpha(), 0.5f);
    EXPECT_EQ(getVisibleParts(UIImageText::Display::JUST_RECEIVED), "imgGet BG ");
    EXPECT_EQ(getVisibleParts(UIImageText::Display::NOT_YET), "");
}

}  // namespace
}  // namespace ruvo
