#include <algorithm>

#include "app/model/LocalDataMgr.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "battle/rules/BattleSetup.h"
#include "battle/rules/flow/BattleMessages.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "battle/rules/flow/RivalWatch.h"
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

// Into a battle

BattleSceneData SceneDataOf(const NetBattleInitData& battle, Def::GameBattleMode mode) {
    BattleSceneData scene;
    scene.battleData = battle.enermyData;
    scene.battleDataSeed = battle.seed;
    scene.battleSelfTeamIdx = Me().Teams().LastSelectedTeam();
    scene.battleBackgroundID = battle.backgroundID;
    scene.battleGameMode = mode;
    scene.enemyAllianceSkill = battle.allianceSkills;
    scene.aiSetting = battle.aiSetting;
    return scene;
}

void EnterBattle(const BattleSceneData& scene) {
    // Only who has arrived somewhere can have asked for a battle.
    const WufScene* const now = SceneManager::Instance().getScene();
    if (now && now->IsPassage()) {
        return Log::Warning("A battle begins while the game is loading, and is left out.");
    }
    SceneManager::Instance().replaceScene(Def::SceneMainGame2, WriteBattleSceneData(scene));
}

// Out of a battle

/// The end of a dungeon or an invasion tells these balances apart from the rewards, which hold only
/// what was won of them.
bool IsToldApart(const ItemInstance& item) {
    using enum Def::ItemCategory;
    return item.category == Coins || item.category == Gems || item.category == Trophy;
}

/// How much a reward adds to what the player has now. Creatures and invasions come as they are.
ItemList GainsOf(ItemList totals, bool (*isGain)(const ItemInstance&)) {
    OrderedMap<int32_t, int32_t> held;
    for (ItemInstance& item : totals) {
        if (item.extra || item.category == Def::ItemCategory::RecoverPvP || isGain(item)) continue;
        held.Add(item.CountKey(), Me().CountOf(item));
        const int32_t before = std::exchange(held[item.CountKey()], item.quantity);
        item.quantity = Difference(item.quantity, before);
    }
    return totals;
}

/// Takes over a reward, and tells what it adds.
ItemList TakeReward(const ItemList& reward) {
    ItemList gains = GainsOf(reward, IsToldApart);
    ItemList totals = reward;
    std::erase_if(totals, IsToldApart);
    Me().UpdateItems(totals);
    return gains;
}

/// The same for the creatures that have fought.
std::vector<RuvoExp> TakeExperience(const std::vector<RuvoAfterBattle>& creatures) {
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

/// The player may have left the battle before its result came.
void ShowBattleResult(const BattleReward& reward) {
    if (SceneManager::Instance().getCurrentSceneName() != Def::SceneMainGame2) return;
    if (auto* const battle = MainGameMgr::InstanceIfAny()) battle->OnGameEnd(reward);
}

}  // namespace

void onSocketReceivedBattleData(const S2CBattleInit& answer) {
    Service<LobbyController>().ResetInLobbyStatus();
    Service<RivalWatch>().Begin();
    EnterBattle(SceneDataOf(answer.response, Def::GameBattleMode::PVPRealTime));
}

void onSocketEnterDungeonResponse(const S2CEnterDungeonResponse& answer) {
    Me().UpdateItems(answer.items);
    BattleSceneData scene = SceneDataOf(answer.response, Def::GameBattleMode::PVE);
    scene.dungeonid = answer.dungeonid;
    scene.kUseItems = answer.items;
    EnterBattle(scene);
}

void onSocketEnterLocalBattleResponse(const S2CLobbyEnterAggressionResponse& answer,
                                      Def::GameBattleMode mode) {
    Me().SetAggressionCount(answer.aggressionCount);
    BattleSceneData scene = SceneDataOf(answer.response, mode);
    if (mode == Def::GameBattleMode::PVPAggression) {
        scene.battleBackgroundID = LocalDataMgr::Instance().TempAggressionBattleBg;
    }
    EnterBattle(scene);
}

void onSocketReceivedBattlePVP(const BattlePacket& packet) {
    if (auto* const battle = MainGameMgr::InstanceIfAny()) battle->OnReceivePacket(packet);
}

void onSocketRetryDungeonResponse(const MPRetryDungeonStruct& answer) {
    Me().SetMoney(answer.money);
    if (auto* const battle = MainGameMgr::InstanceIfAny()) battle->OnContinue();
}

void onSocketFinishDungeonResponse(const S2CFinishDungeonResponse& answer) {
    Player& me = Me();
    BattleReward reward;
    reward.money = Difference(answer.money, me.Money());
    reward.exp = Difference(answer.kxp, me.KXP());
    reward.gem = Difference(answer.gem, me.Gems());
    me.SetMoney(answer.money);
    me.SetGems(answer.gem);
    me.SetExp(answer.kxp);
    reward.ruvoExp = TakeExperience(answer.exps);
    reward.firstItems = TakeReward(answer.firstReward);
    reward.fixedItems = TakeReward(answer.fixReward);
    ShowBattleResult(reward);
}

void onSocketFinishAggressionResponse(const S2CFinishAggressionResponse& answer) {
    Player& me = Me();
    BattleReward reward;
    reward.trophies = Difference(answer.trophies, me.Trophies());
    me.SetTrophiesAfterBattle(answer.trophies);
    me.SetPVPWinCombos(answer.winCombo);
    reward.ruvoExp = TakeExperience(answer.exps);
    reward.fixedItems = TakeReward(answer.rewards);
    ShowBattleResult(reward);
}

void onSocketReceivedFinishResqueResponse() {
    ShowBattleResult({});
}

void onSocketReceivedBattlePlayerResult(const S2CBattleResultResponse& answer) {
    Player& me = Me();
    BattleReward reward;
    // Trophies are only shown.
    reward.fixedItems = GainsOf(answer.rewards, [](const ItemInstance& item) {
        return item.category == Def::ItemCategory::Trophy;
    });
    me.UpdateItems(answer.rewards);
    if (auto* const battle = MainGameMgr::InstanceIfAny()) battle->OnGameEnd(reward);

    const auto captured =
        std::ranges::find(answer.rewards, Def::ItemCategory::RuvoSnapshot, &ItemInstance::category);
    if (captured == answer.rewards.end()) return;
    if (me.IsFirstWinCapture()) me.ChangeFirstWinTime();
    Def::PushPrisonCutScene(captured->extra->PID(), false);
}

}  // namespace ruvo
