#include <algorithm>
#include <random>
#include <set>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Text.h"
#include "connection/model/ServerLink.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/Team.h"
#include "definitions/Formulas.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Dungeons.h"
#include "definitions/rows/Items.h"
#include "dungeons/chapters/TeamSelectLayer.h"
#include "economy/market/TradeLayer.h"
#include "economy/shop/ShopLayer.h"
#include "host/objects/Scenes.h"
#include "player/model/ProfileManager.h"
#include "practice-server/GameObjects.h"
#include "practice-server/requests/Requests.h"
#include "tests/screens/AtHome.h"
#include "tests/screens/Possessions.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {
namespace {

/// A simulated player who buys, sells, fights and claims rewards at random, with occasional
/// disconnects.
struct Walk : AtHome {
    void Enter() {
        {
            // Fills the market with offers from other players.
            practice::Accounts accounts(folder / "accounts");
            for (const char* name : {"Bea", "Cid", "Dot", "Eve"}) {
                practice::Account& seller = accounts.Create(name, name);
                for (int32_t species = 1; species <= 5; ++species) {
                    MPRuvoStruct ruvo =
                        practice::MakeRuvo(species, seller.Id(), RuvoStatus::kLocateAuctions);
                    ruvo.lastInteractTimeStamp = static_cast<int32_t>(practice::Now());
                    seller.profile.myAuctionItems->push_back({ruvo.uid, 100 * species});
                    seller.profile.ruvos->push_back(std::move(ruvo));
                }
                accounts.Save(seller);
            }
        }
        AtHome::Enter([](practice::Account& account) {
            AddWeeksOfProgress(account);
            practice::RefreshQuests(account);
            for (auto& group : *account.profile.questEvent) {
                for (auto& quest : *group.detail) {
                    quest.state = static_cast<int32_t>(QuestState::kClear);
                }
            }
        });
    }

    // The player's actions

    void BuyInShop() {
        Open<ShopLayer>("ShopLayer",
                        {{ShopLayer::kContentType, static_cast<Def::ShopContentType>(Pick(4))}});
        TapOneOf("btnBuy");
    }
    void BuyOnMarket() {
        Open<TradeLayer>("TradeLayer").GotoPage(TradeLayer::Page::Browse);
        Settle();
        TapOneOf("BtnBuy");
    }
    void Sell() {
        auto& screen = Open<TradeLayer>("TradeLayer");
        Settle();
        screen.GotoPage(TradeLayer::Page::Sell);
        const RuvoList free = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
            return ruvo.Status() == RuvoStatus::kLocateUnknown &&
                   !Me().Teams().HasMember(ruvo.UID());
        });
        if (free.empty()) return;
        screen.GetNode()
            .Find("Container/Sell")
            ->Get<TradeSell>()
            ->OnRuvoSelectChanged(
                free[static_cast<std::size_t>(Pick(static_cast<int>(free.size())))]);
        auto& price = *screen.GetNode()
                           .Find("Container/Sell/SetPriceGroup/InputField")
                           ->Get<host::InputField>();
        price.SetText("300");
        price.EditEnded(price.GetText());
        TapOneOf("btnSell");
    }
    void Withdraw() {
        auto& screen = Open<TradeLayer>("TradeLayer");
        Settle();
        screen.GotoPage(TradeLayer::Page::OnMarket);
        TapOneOf("BtnDelete");
    }
    void ClaimMission() {
        Open<UIBaseView>("GameMissionLayer");
        TapOneOf("btn");
    }
    void Fight() {
        const DungeonLevelData* const level =
            Service<StaticDataContainer>().GetDungeonLevelDataByID(101);
        Open<UIBaseView>("TeamSelectLayer", {{TeamSelectLayer::kSelectedDungeon, level}});
        finger.Tap("UIHolder/TeamSelectLayer/Container/btnFight");
        Settle();
        if (!IsIn("MainGame2")) return;
        RunUntil([] { return IsIn("MainGame2") && !SceneManager::Instance().IsLoading(); });
        Service<ServerLink>().send(
            C2SFinishDungeonRequest::Build(NetFinishStatus::Win, {9, 9, 9}, 15, 0, 1, 1));
        Settle();
        GoTo("Home");
    }

    void GoTo(std::string_view scene) {
        SceneManager::Instance().replaceScene(scene);
        RunUntil([&] { return IsIn(scene) && !SceneManager::Instance().IsLoading(); });
    }
    /// Confirms the question on the screen, if any.
    void Agree() {
        app.RunFor(0.4);
        constexpr const char* yes = "TroviHUD/Bg/Buttons/BtnYes";
        if (Service<host::Scenes>().FindNodeByPath(yes)) finger.Tap(yes);
    }
    /// Waits until the server has responded.
    void Settle() {
        app.RunFor(0.3);
        RunUntil([] { return !Service<host::Scenes>().FindComponent<LoadingHUD>(); });
        app.RunFor(0.3);
    }
    void CloseAll() {
        while (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
            app.RunFor(0.1);
        }
        // Screens can't open while another one is being animated.
        RunUntil([] { return !SceneManager::Instance().getScene()->GetUIHolder().IsAnimating(); });
    }

    /// Whether the two states of an account differ by at most one shop purchase.
    static bool IsOnePurchase(const practice::Account& before, const practice::Account& after) {
        const auto now = ItemQuantities(after);
        if (now == ItemQuantities(before)) return true;
        const auto& data = Service<StaticDataContainer>();
        return std::ranges::any_of(data.GetShopData(), [&](const ShopData& offer) {
            auto expected = ItemQuantities(before);
            for (const ShopItem& bought : offer.items) {
                using enum Def::ItemCategory;
                const ItemData& item = data.GetItemData()[bought.id];
                const bool enlarges = item.category == RuvoCapacity ||
                                      item.category == RuvoSnapshotCapacity ||
                                      item.category == RecoverPvP;
                expected[bought.id] += enlarges ? bought.amount * item.amount : bought.amount;
            }
            const bool isForGems = offer.costType == Def::CurrencyType::Gem;
            expected[isForGems ? Def::GemItemId : Def::CoinItemId] -= Truncate(offer.cost);
            return expected == now;
        });
    }

    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(random); }
    static bool IsIn(std::string_view scene) {
        return SceneManager::Instance().getCurrentSceneName() == scene;
    }
    static host::Node& Screen() {
        return SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
    }
    /// Taps a random visible button with this name, if any.
    void TapOneOf(std::string_view name) {
        app.RunFor(0.2);
        std::vector<host::Node*> buttons;
        for (const UIButton* button : Screen().GetAllInChildren<UIButton>()) {
            host::Node& node = button->GetNode();
            if (node.Name() == name && node.IsActiveInHierarchy()) buttons.push_back(&node);
        }
        if (!buttons.empty()) {
            finger.Tap(*buttons[static_cast<std::size_t>(Pick(static_cast<int>(buttons.size())))]);
        }
    }

    std::mt19937 random{3};
};

/// The environment variable WALKS sets the number of runs. 100 runs take a few minutes.
TEST_F(Walk, KeepsClientAndServerInSync) {
    const char* const wanted = std::getenv("WALKS");
    const int walks = wanted ? std::atoi(wanted) : 4;
    constexpr int steps = 5;
    Enter();
    const std::pair<const char*, void (Walk::*)()> deeds[] = {
        {"buys in the shop", &Walk::BuyInShop},
        {"buys on the market", &Walk::BuyOnMarket},
        {"sells", &Walk::Sell},
        {"takes back", &Walk::Withdraw},
        {"claims", &Walk::ClaimMission},
        {"fights", &Walk::Fight}};
    for (int step = 0; step < walks * steps; ++step) {
        // Performs each action once, then random ones.
        const auto& [name, act] = deeds[step < std::ssize(deeds) ? step : Pick(std::size(deeds))];
        const practice::Account before = game.ServerAccount();
        Log::Info(Format("Step {0}: {1}", step, name));
        (this->*act)();
        Agree();
        const bool isCut = Pick(6) == 0;
        if (isCut) {
            game.RestartServerAndReturnHome();
        } else {
            Settle();
        }
        CloseAll();
        const practice::Account after = game.ServerAccount();
        SCOPED_TRACE("step " + std::to_string(step) + ": " + name +
                     (isCut ? ", disconnected" : ""));
        ASSERT_EQ(ItemQuantities(), ItemQuantities(after));
        ASSERT_EQ(CreaturesAndOffers(), CreaturesAndOffers(after));
        if (act == &Walk::BuyInShop) ASSERT_TRUE(IsOnePurchase(before, after));
        if (act == &Walk::BuyOnMarket) {
            const auto gained =
                std::ssize(*after.profile.onceRuvos) - std::ssize(*before.profile.onceRuvos);
            ASSERT_LE(gained, 1);
            ASSERT_EQ(gained > 0, after.profile.money < before.profile.money);
        }
    }
}

}  // namespace
}  // namespace ruvo
