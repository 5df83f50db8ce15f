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
#include "tests/screens/GameWithServer.h"
#include "tests/screens/Possessions.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {
namespace {

/// A simulated player who buys, sells, fights and claims rewards at random, with occasional
/// disconnects.
struct Walk : GameWithServer {
    void StartGame() {
        FillMarket();
        GameWithServer::StartGame([](practice::Account& account) {
            AddWeeksOfProgress(account);
            practice::RefreshQuests(account);
            for (auto& group : *account.profile.questEvent) {
                for (auto& quest : *group.detail) {
                    quest.state = static_cast<int32_t>(QuestState::kClear);
                }
            }
        });
    }

    /// Adds offers from other players.
    void FillMarket() const {
        practice::Accounts accounts(folder / "accounts");
        for (const char* name : {"Bea", "Cid", "Dot", "Eve"}) {
            practice::Account& seller = accounts.Create(name, name);
            for (int32_t species = 1; species <= 5; ++species) {
                MPRuvoStruct ruvo =
                    practice::MakeRuvo(species, seller.Id(), RuvoStatus::kLocateAuctions);
                ruvo.lastInteractionTime = static_cast<int32_t>(practice::Now());
                seller.profile.myAuctionItems->push_back({ruvo.uid, 100 * species});
                seller.profile.ruvos->push_back(std::move(ruvo));
            }
            accounts.Save(seller);
        }
    }

    // The player's actions

    void BuyInShop() {
        constexpr int tabCount = 4;
        const Def::ShopContentType tab{PickRandomIndex(tabCount)};
        Open<ShopLayer>("ShopLayer", {{ShopLayer::kContentType, tab}});
        TapRandomButton("btnBuy");
    }
    void BuyOnMarket() {
        Open<TradeLayer>("TradeLayer").GotoPage(TradeLayer::Page::Browse);
        WaitForServer();
        TapRandomButton("BtnBuy");
    }
    void Sell() {
        auto& screen = Open<TradeLayer>("TradeLayer");
        WaitForServer();
        screen.GotoPage(TradeLayer::Page::Sell);
        const RuvoList availableRuvos = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
            return ruvo.Status() == RuvoStatus::kLocateUnknown &&
                   !Me().Teams().HasMember(ruvo.UID());
        });
        if (availableRuvos.empty()) return;
        screen.GetNode()
            .Find("Container/Sell")
            ->Get<TradeSell>()
            ->OnRuvoSelectChanged(PickRandom(availableRuvos));
        auto& price = *screen.GetNode()
                           .Find("Container/Sell/SetPriceGroup/InputField")
                           ->Get<host::InputField>();
        price.SetText("300");
        price.EditEnded(price.GetText());
        TapRandomButton("btnSell");
    }
    void WithdrawOffer() {
        auto& screen = Open<TradeLayer>("TradeLayer");
        WaitForServer();
        screen.GotoPage(TradeLayer::Page::OnMarket);
        TapRandomButton("BtnDelete");
    }
    void ClaimMission() {
        Open<UIBaseView>("GameMissionLayer");
        TapRandomButton("btn");
    }
    void FightBattle() {
        constexpr int32_t firstLevel = 101;
        const DungeonLevelData* const level =
            Service<StaticDataContainer>().GetDungeonLevelDataByID(firstLevel);
        Open<UIBaseView>("TeamSelectLayer", {{TeamSelectLayer::kSelectedLevel, level}});
        finger.Tap("UIHolder/TeamSelectLayer/Container/btnFight");
        WaitForServer();
        if (!IsInScene("MainGame2")) return;
        RunUntil([] { return IsInScene("MainGame2") && !SceneManager::Instance().IsLoading(); });
        // Reports a victory without fighting.
        constexpr int32_t allMissions = 15, combo = 0;
        constexpr float normalRate = 1;
        Service<ServerLink>().send(C2SFinishDungeonRequest::Build(
            NetFinishStatus::Win, {9, 9, 9}, allMissions, combo, normalRate, normalRate));
        WaitForServer();
        SwitchScene("Home");
    }

    void SwitchScene(std::string_view scene) {
        SceneManager::Instance().replaceScene(scene);
        RunUntil([&] { return IsInScene(scene) && !SceneManager::Instance().IsLoading(); });
    }
    /// Accepts the open confirmation popup, if any.
    void ConfirmPopup() {
        app.RunFor(0.4);
        constexpr const char* yesButton = "TroviHUD/Bg/Buttons/BtnYes";
        if (Service<host::Scenes>().FindNodeByPath(yesButton)) finger.Tap(yesButton);
    }
    /// Waits until the server has responded.
    void WaitForServer() {
        app.RunFor(0.3);
        RunUntil([] { return !Service<host::Scenes>().FindComponent<LoadingHUD>(); });
        app.RunFor(0.3);
    }
    void ClosePopups() {
        while (HUD* const popup = Service<host::Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
            app.RunFor(0.1);
        }
        // Screens can't open while another one is being animated.
        RunUntil([] { return !SceneManager::Instance().getScene()->GetUIHolder().IsAnimating(); });
    }

    /// Whether the two states of an account differ by at most one shop purchase.
    static bool DiffersByOnePurchase(const practice::Account& before,
                                     const practice::Account& after) {
        const auto currentQuantities = GetItemQuantities(after);
        if (currentQuantities == GetItemQuantities(before)) return true;
        const auto& data = Service<StaticDataContainer>();
        return std::ranges::any_of(data.GetShopData(), [&](const ShopData& offer) {
            auto expected = GetItemQuantities(before);
            for (const ShopItem& shopItem : offer.items) {
                using enum Def::ItemCategory;
                const ItemData& item = data.GetItemData()[shopItem.id];
                const bool isCapacityUpgrade = item.category == RuvoCapacity ||
                                               item.category == RuvoSnapshotCapacity ||
                                               item.category == RecoverPvP;
                expected[shopItem.id] +=
                    isCapacityUpgrade ? shopItem.amount * item.amount : shopItem.amount;
            }
            const bool isForGems = offer.costType == Def::CurrencyType::Gem;
            expected[isForGems ? Def::GemItemId : Def::CoinItemId] -= Truncate(offer.cost);
            return expected == currentQuantities;
        });
    }

    /// Whether the player paid on the market if and only if they received a breeding partner.
    static bool PaidForNewPartner(const practice::Account& before, const practice::Account& after) {
        const auto newPartners =
            std::ssize(*after.profile.onceRuvos) - std::ssize(*before.profile.onceRuvos);
        const bool hasPaid = after.profile.money < before.profile.money;
        return newPartners == (hasPaid ? 1 : 0);
    }

    /// Restarts the server after some actions. Otherwise, waits for its response.
    void DisconnectRandomly() {
        if (PickRandomIndex(6) == 0) {
            Log::Info("Disconnects");
            game.RestartServerAndReturnHome();
        } else {
            WaitForServer();
        }
    }

    struct Action {
        const char* name;
        void (Walk::*perform)();
        /// Whether the server has charged and delivered the right amounts.
        bool (*isCorrect)(const practice::Account& before, const practice::Account& after) =
            [](const practice::Account&, const practice::Account&) { return true; };
        const char* expectation = "";
    };
    /// Returns each action once, then random ones.
    const Action& ChooseAction(int step) {
        static constexpr Action actions[] = {
            {"buys in the shop", &Walk::BuyInShop, &Walk::DiffersByOnePurchase,
             "at most one offer should be paid for and delivered"},
            {"buys on the market", &Walk::BuyOnMarket, &Walk::PaidForNewPartner,
             "the player should pay if and only if they receive a partner"},
            {"sells", &Walk::Sell},
            {"takes back", &Walk::WithdrawOffer},
            {"claims", &Walk::ClaimMission},
            {"fights", &Walk::FightBattle}};
        return actions[step < std::ssize(actions) ? step : PickRandomIndex(std::size(actions))];
    }
    void Perform(const Action& action) {
        (this->*action.perform)();
        ConfirmPopup();
        DisconnectRandomly();
        ClosePopups();
    }
    /// Returns the number of actions. The environment variable WALKS sets it in units of five. 100
    /// of them take a few minutes.
    static int GetActionCount() {
        const char* const setting = std::getenv("WALKS");
        return 5 * (setting ? std::atoi(setting) : 4);
    }

    int PickRandomIndex(int count) {
        return std::uniform_int_distribution<int>(0, count - 1)(random);
    }
    template <class T>
    const T& PickRandom(const std::vector<T>& elements) {
        return elements[static_cast<std::size_t>(
            PickRandomIndex(static_cast<int>(elements.size())))];
    }
    static bool IsInScene(std::string_view scene) {
        return SceneManager::Instance().getCurrentSceneName() == scene;
    }
    static host::Node& GetCurrentScreen() {
        return SceneManager::Instance().getScene()->GetUIHolder().Current()->GetNode();
    }
    /// Taps a random visible button with this name, if any.
    void TapRandomButton(std::string_view name) {
        app.RunFor(0.2);
        std::vector<host::Node*> buttons;
        for (const UIButton* button : GetCurrentScreen().GetAllInChildren<UIButton>()) {
            host::Node& node = button->GetNode();
            if (node.Name() == name && node.IsActiveInHierarchy()) buttons.push_back(&node);
        }
        if (!buttons.empty()) finger.Tap(*PickRandom(buttons));
    }

    std::mt19937 random{3};
};

TEST_F(Walk, RandomActionsKeepClientAndServerInSync) {
    StartGame();
    for (int step = 0; step < GetActionCount(); ++step) {
        const Action& action = ChooseAction(step);
        const std::string description = Format("Step {0}: {1}", step, action.name);
        SCOPED_TRACE(description);
        Log::Info(description);
        const practice::Account before = game.ServerAccount();
        Perform(action);
        const practice::Account after = game.ServerAccount();

        ASSERT_EQ(GetItemQuantities(), GetItemQuantities(after));
        ASSERT_EQ(GetCreaturesAndOffers(), GetCreaturesAndOffers(after));
        ASSERT_TRUE(action.isCorrect(before, after)) << action.expectation;
    }
}

}  // namespace
}  // namespace ruvo
