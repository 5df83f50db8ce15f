#include <algorithm>

#include "app/model/LocalDataMgr.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "battle/rules/BattleSetup.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/flow/OpponentMonitor.h"
#include "connection/answers/Effects.h"
#include "connection/answers/Handlers.h"
#include "connection/model/answers/BattleAnswers.h"
#include "creatures/model/RuvoManager.h"
#include "creatures/model/Team.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "social/model/LobbyController.h"
#include "ui/popups/SharedPopups.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

// Starting a battle

BattleSceneData CreateSceneData(const NetBattleInitData& battle, Def::GameBattleMode mode) {
    BattleSceneData scene;
    scene.enemyData = battle.enermyData;
    scene.seed = battle.seed;
    scene.playerTeamIndex = Me().Teams().LastSelectedTeam();
    scene.backgroundId = battle.backgroundID;
    scene.gameMode = mode;
    scene.enemyAllianceSkills = battle.allianceSkills;
    scene.aiSetting = battle.aiSetting;
    return scene;
}

void EnterBattle(const BattleSceneData& scene) {
    // The player can't have requested a battle from a loading screen.
    const WufScene* const currentScene = SceneManager::Instance().getScene();
    if (currentScene && currentScene->IsIntermediate()) {
        return Log::Warning("Ignoring a battle that started while the game was loading");
    }
    SceneManager::Instance().replaceScene(Def::SceneMainGame2, ToDictionary(scene));
}

// Battle results

/// True for coins, gems and trophies. Dungeon and invasion results report any new totals
/// separately. The rewards only contain the amounts won.
bool IsReportedSeparately(const ItemInstance& item) {
    using enum Def::ItemCategory;
    return item.category == Coins || item.category == Gems || item.category == Trophy;
}

/// Converts the new totals in a reward to the amounts gained. Creatures, invasions and items that
/// satisfy `isGain` are left unchanged, because they already contain the amount gained.
ItemList CalculateGains(ItemList totals, bool (*isGain)(const ItemInstance&)) {
    OrderedMap<int32_t, int32_t> previousQuantities;
    for (ItemInstance& item : totals) {
        if (item.extra || item.category == Def::ItemCategory::RecoverPvP || isGain(item)) continue;
        previousQuantities.Add(item.GetQuantityKey(), Me().GetTotalQuantity(item));
        const int32_t before =
            std::exchange(previousQuantities[item.GetQuantityKey()], item.quantity);
        item.quantity = SaturatingSubtract(item.quantity, before);
    }
    return totals;
}

/// Updates the player's items with the new totals in a reward, and returns the amounts gained.
ItemList ApplyReward(const ItemList& reward) {
    ItemList gains = CalculateGains(reward, IsReportedSeparately);
    ItemList totals = reward;
    std::erase_if(totals, IsReportedSeparately);
    Me().UpdateItems(totals);
    return gains;
}

/// Updates the creatures that fought. Returns the experience that they gained.
std::vector<RuvoExp> ApplyExperience(const std::vector<RuvoBattleResult>& creatures) {
    std::vector<RuvoExp> gains;
    RuvoManager& ruvos = Me().Ruvos();
    for (const auto& [uid, exp, lp] : creatures) {
        const auto ruvo = ruvos.getRuvo(uid);
        if (!ruvo) continue;
        const int32_t before = ruvo->Exp();
        ruvos.LevelUp(uid, exp);
        gains.push_back({uid, ruvo->Exp() - before, 0});
        ruvos.ChangeLP(uid, lp);
    }
    return gains;
}

/// Shows the result, unless the player has already left the battle.
void ShowBattleResult(const BattleReward& reward) {
    if (SceneManager::Instance().getCurrentSceneName() != Def::SceneMainGame2) return;
    if (auto* const battle = MainGameMgr::TryGetInstance()) battle->OnGameEnd(reward);
}

}  // namespace

void onSocketReceivedBattleData(const S2CBattleInit& message) {
    Service<LobbyController>().ResetInLobbyStatus();
    Service<OpponentMonitor>().Reset();
    EnterBattle(CreateSceneData(message.response, Def::GameBattleMode::PVPRealTime));
}

void onSocketEnterDungeonResponse(const S2CEnterDungeonResponse& message) {
    Me().UpdateItems(message.items);
    BattleSceneData scene = CreateSceneData(message.response, Def::GameBattleMode::PVE);
    scene.dungeonid = message.dungeonid;
    scene.usedItems = message.items;
    EnterBattle(scene);
}

void onSocketEnterLocalBattleResponse(const S2CLobbyEnterAggressionResponse& message,
                                      Def::GameBattleMode mode) {
    Me().SetAggressionCount(message.aggressionCount);
    BattleSceneData scene = CreateSceneData(message.response, mode);
    if (mode == Def::GameBattleMode::PVPAggression) {
        scene.backgroundId = LocalDataMgr::Instance().TempAggressionBattleBg;
    }
    EnterBattle(scene);
}

void onSocketReceivedBattlePVP(const BattlePacket& packet) {
    if (auto* const battle = MainGameMgr::TryGetInstance()) battle->OnReceivePacket(packet);
}

void onSocketRetryDungeonResponse(const MPRetryDungeonStruct& message) {
    Me().SetMoney(message.money);
    if (auto* const battle = MainGameMgr::TryGetInstance()) battle->OnContinue();
}

void onSocketFinishDungeonResponse(const S2CFinishDungeonResponse& message) {
    Player& me = Me();
    BattleReward reward;
    reward.money = SaturatingSubtract(message.money, me.Money());
    reward.exp = SaturatingSubtract(message.playerExp, me.Exp());
    reward.gem = SaturatingSubtract(message.gems, me.Gems());
    me.SetMoney(message.money);
    me.SetGems(message.gems);
    me.SetExp(message.playerExp);
    reward.ruvoExp = ApplyExperience(message.exps);
    reward.firstVictoryItems = ApplyReward(message.firstReward);
    reward.fixedItems = ApplyReward(message.fixReward);
    ShowBattleResult(reward);
}

void onSocketFinishAggressionResponse(const S2CFinishAggressionResponse& message) {
    Player& me = Me();
    BattleReward reward;
    reward.trophies = SaturatingSubtract(message.trophies, me.Trophies());
    me.SetTrophiesSilently(message.trophies);
    me.SetPVPWinCombos(message.winCombo);
    reward.ruvoExp = ApplyExperience(message.exps);
    reward.fixedItems = ApplyReward(message.rewards);
    ShowBattleResult(reward);
}

void onSocketReceivedFinishResqueResponse() {
    ShowBattleResult({});
}

void onSocketReceivedBattlePlayerResult(const S2CBattleResultResponse& message) {
    Player& me = Me();
    BattleReward reward;
    // Trophies are only displayed here, because `UpdateItems` ignores them.
    reward.fixedItems = CalculateGains(message.rewards, [](const ItemInstance& item) {
        return item.category == Def::ItemCategory::Trophy;
    });
    me.UpdateItems(message.rewards);
    if (auto* const battle = MainGameMgr::TryGetInstance()) battle->OnGameEnd(reward);

    const auto captured = std::ranges::find(message.rewards, Def::ItemCategory::RuvoSnapshot,
                                            &ItemInstance::category);
    if (captured == message.rewards.end()) return;
    if (me.IsFirstWinCapture()) me.ChangeFirstWinTime();
    Def::PushPrisonCutScene(captured->extra->SpeciesId(), false);
}

}  // namespace ruvo
