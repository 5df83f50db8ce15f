#include "connection/model/answers/BattleAnswers.h"

#include "base/OneLine.h"
#include "connection/model/answers/NetBSONParser.h"

namespace ruvo {

using namespace NetBSONParser;

namespace {

/// Converts the fields that the records of all battle types share.
template <class Record>
NetBattleInitData ParseBattleInit(const Record& record) {
    NetBattleInitData battle;
    battle.enermyData = ParseAll(Require(record.rivalteam), ParseBattleData);
    if (battle.enermyData.empty()) throw MalformedDataError("The battle has no enemies");
    battle.seed = record.seed;
    battle.aiSetting = ParseAIStageSetting(record.ai);
    return battle;
}

RuvoBattleResult ParseRuvoExp(const MPRuvoExpStruct& record) {
    return {OrEmpty(record.uid), record.exp, record.lp};
}

ComboInput ParseBattleComboInput(const MPComboInputStruct& record) {
    return {record.cmdid, record.timestamp};
}

AggressiveData ParseAggressiveData(const MPAggressionStruct& record) {
    return {
        OrEmpty(record.uuid), ToOneLine(OrEmpty(record.alias)), record.petid,      record.teamscore,
        record.trophies,      ToOneLine(OrEmpty(record.guild)), record.playerTitle};
}

}  // namespace

S2CBattleInit S2CBattleInit::Parse(const MPBattleInitStruct& record) {
    S2CBattleInit result{ParseBattleInit(record)};
    auto& enemies = result.response.enermyData;
    for (std::size_t i = 0; i < enemies.size(); ++i) enemies[i].cost = (*record.rivalteam)[i].cost;
    result.response.allianceSkills = ParseAll(record.allianceSkills, ParseAllianceSkill);
    return result;
}

S2CEnterDungeonResponse S2CEnterDungeonResponse::Parse(const MPEnterDungeonStruct& record) {
    S2CEnterDungeonResponse result{ParseBattleInit(record), record.dungeonid,
                                   ParseAll(record.items, ParseItem)};
    result.response.backgroundID = record.backgroundID;
    return result;
}

S2CLobbyEnterAggressionResponse S2CLobbyEnterAggressionResponse::Parse(
    const MPLobbyEnterAggressionStruct& record) {
    S2CLobbyEnterAggressionResponse result{ParseBattleInit(record), record.aggressionCount};
    result.response.backgroundID = record.background;
    result.response.allianceSkills = ParseAll(record.allianceSkills, ParseAllianceSkill);
    return result;
}

S2CBattleRoundEnd S2CBattleRoundEnd::Parse(const MPBattleEndStruct& record) {
    return {ParseAll(record.comboInput, ParseBattleComboInput), record.target, record.combo};
}

S2CBattleResultResponse S2CBattleResultResponse::Parse(const MPBattleFinishStruct& record) {
    return {ParseAll(record.rewards, ParseItem), record.trophies};
}

S2CFinishDungeonResponse S2CFinishDungeonResponse::Parse(const MPFinishDungeonStruct& record) {
    return {ParseAll(record.fixedReward, ParseItem),
            ParseAll(record.firstReward, ParseItem),
            record.money,
            record.gems,
            record.playerExp,
            ParseAll(record.ruvoexps, ParseRuvoExp)};
}

S2CFinishAggressionResponse S2CFinishAggressionResponse::Parse(
    const MPFinishAggressionStruct& record) {
    return {ParseAll(record.reward, ParseItem), record.trophies, record.winCombos,
            ParseAll(record.ruvoexps, ParseRuvoExp)};
}

S2CLobbySearchAggressionResponse S2CLobbySearchAggressionResponse::Parse(
    const MPLobbySearchAggressionStruct& record) {
    return {ParseAll(record.rival, ParseAggressiveData), record.gems};
}

S2CSearchResqueResponse S2CSearchResqueResponse::Parse(
    const std::optional<MPResqueRivalDataList>& record) {
    return {OrEmpty(OrEmpty(record).rival)};
}

S2CReduceKidnapResponse S2CReduceKidnapResponse::Parse(const MPKidnapReduceTimeStruct& record) {
    return {ParseAll(record.ruvos, ParseRuvo), ParseAll(record.items, ParseItem)};
}

}  // namespace ruvo
