#pragma once

#include "alliance/model/AllianceSkill.h"
#include "creatures/model/Ruvo.h"
#include "definitions/NetBattleData.h"
#include "definitions/rows/Battles.h"
#include "player/model/ItemInstance.h"
#include "social/model/Rivals.h"
#include "wire/messages/RequestParts.h"
#include "wire/records/DungeonRecords.h"

/// Server responses for battles, invasions and rescues.
namespace ruvo {

/// The data needed to start a battle.
struct NetBattleInitData {
    std::vector<NetBattleData> enermyData;
    int32_t seed = 0;
    int32_t backgroundID = 1;
    AIStageSetting aiSetting;
    /// The enemy's alliance skills.
    std::vector<AllianceSkill> allianceSkills;
};

struct S2CBattleInit {
    NetBattleInitData response;
    static S2CBattleInit Parse(const MPBattleInitStruct& record);
};

struct S2CEnterDungeonResponse {
    NetBattleInitData response;
    int32_t dungeonid = 0;
    ItemList items;
    static S2CEnterDungeonResponse Parse(const MPEnterDungeonStruct& record);
};

/// The response to a request to start an invasion or rescue.
struct S2CLobbyEnterAggressionResponse {
    NetBattleInitData response;
    int32_t aggressionCount = 0;
    static S2CLobbyEnterAggressionResponse Parse(const MPLobbyEnterAggressionStruct& record);
};

struct S2CBattleRoundEnd {
    std::vector<ComboInput> rivalInput;
    int32_t enemyTargetPos = 0, comboCount = 0;
    static S2CBattleRoundEnd Parse(const MPBattleEndStruct& record);
};

/// A creature's total experience and remaining life points after a battle.
struct RuvoBattleResult {
    std::string ruvoid;
    int32_t exp = 0, lp = 0;
};

struct S2CBattleResultResponse {
    ItemList rewards;
    int32_t trophies = 0;
    static S2CBattleResultResponse Parse(const MPBattleFinishStruct& record);
};

/// The result of a dungeon battle. Money, gems and experience are the player's new totals.
struct S2CFinishDungeonResponse {
    ItemList fixReward, firstReward;
    int32_t money = 0, gems = 0, playerExp = 0;
    std::vector<RuvoBattleResult> exps;
    static S2CFinishDungeonResponse Parse(const MPFinishDungeonStruct& record);
};

struct S2CFinishAggressionResponse {
    ItemList rewards;
    /// The player's new trophy total and win streak.
    int32_t trophies = 0, winCombo = 0;
    std::vector<RuvoBattleResult> exps;
    static S2CFinishAggressionResponse Parse(const MPFinishAggressionStruct& record);
};

struct S2CLobbySearchAggressionResponse {
    std::vector<AggressiveData> response;
    /// The player's new gem balance.
    int32_t gems = 0;
    static S2CLobbySearchAggressionResponse Parse(const MPLobbySearchAggressionStruct& record);
};

struct S2CSearchResqueResponse {
    std::vector<MPResqueRivalData> rival;
    static S2CSearchResqueResponse Parse(const std::optional<MPResqueRivalDataList>& record);
};

struct S2CReduceKidnapResponse {
    RuvoList ruvos;
    ItemList items;
    static S2CReduceKidnapResponse Parse(const MPKidnapReduceTimeStruct& record);
};

}  // namespace ruvo
