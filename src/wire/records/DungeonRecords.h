#pragma once

#include "wire/records/BattleRecords.h"

/// Record types for server messages about dungeons, invasions, rescues and quests.
namespace ruvo {

struct MPQTEGroup {
    int32_t qteRewardId = 0, qteId = 0;

    static constexpr auto fields =
        Fields(Field("qteRewardId", &MPQTEGroup::qteRewardId), Field("qteId", &MPQTEGroup::qteId));
};

struct MPEnterDungeonStruct {
    NullableList<MPBattleData> rivalteam;
    int32_t dungeonid = 0, backgroundID = 0, seed = 0;
    NullableList<std::optional<MPItemInstance>> items;
    NullableList<int32_t> enforceSkills;
    MPAIStruct ai;
    MPQTEGroup qte;

    static constexpr auto fields = Fields(
        Field("rivalteam", &MPEnterDungeonStruct::rivalteam),
        Field("dungeonid", &MPEnterDungeonStruct::dungeonid),
        Field("background", &MPEnterDungeonStruct::backgroundID),
        Field("seed", &MPEnterDungeonStruct::seed), Field("items", &MPEnterDungeonStruct::items),
        Field("enforceSkills", &MPEnterDungeonStruct::enforceSkills),
        Field("ai", &MPEnterDungeonStruct::ai), Field("qtes", &MPEnterDungeonStruct::qte));
};

struct MPFinishDungeonStruct {
    NullableList<std::optional<MPItemInstance>> fixedReward, firstReward;
    NullableList<MPRuvoExpStruct> ruvoexps;
    int32_t money = 0, gems = 0, playerExp = 0;

    static constexpr auto fields = Fields(Field("fixedReward", &MPFinishDungeonStruct::fixedReward),
                                          Field("firstReward", &MPFinishDungeonStruct::firstReward),
                                          Field("ruvoExp", &MPFinishDungeonStruct::ruvoexps),
                                          Field("money", &MPFinishDungeonStruct::money),
                                          Field("gem", &MPFinishDungeonStruct::gems),
                                          Field("kxp", &MPFinishDungeonStruct::playerExp));
};

/// The response to a retry request. It can't be decoded, because it isn't registered in
/// `DungeonRecords`.
struct MPRetryDungeonStruct {
    int32_t money = 0, gems = 0;

    static constexpr auto fields = Fields(Field("money", &MPRetryDungeonStruct::money),
                                          Field("gem", &MPRetryDungeonStruct::gems));
};

/// A player who can be invaded.
struct MPAggressionStruct {
    NullableText uuid, alias;
    int32_t petid = 0, teamscore = 0, trophies = 0;
    NullableText guild;
    int32_t playerTitle = 0;

    static constexpr auto fields =
        Fields(Field("uuid", &MPAggressionStruct::uuid), Field("alias", &MPAggressionStruct::alias),
               Field("petid", &MPAggressionStruct::petid),
               Field("teamscore", &MPAggressionStruct::teamscore),
               Field("trophies", &MPAggressionStruct::trophies),
               Field("gulid", &MPAggressionStruct::guild),
               Field("title", &MPAggressionStruct::playerTitle));
};

struct MPLobbySearchAggressionStruct {
    NullableList<MPAggressionStruct> rival;
    int32_t gems = 0;

    static constexpr auto fields = Fields(Field("rival", &MPLobbySearchAggressionStruct::rival),
                                          Field("gems", &MPLobbySearchAggressionStruct::gems));
};

/// The battle setup for an invasion or rescue.
struct MPLobbyEnterAggressionStruct {
    NullableList<MPBattleData> rivalteam;
    int32_t background = 0, aggressionCount = 0, seed = 0;
    NullableList<MPAllianceSkillStruct> allianceSkills;
    MPAIStruct ai;

    static constexpr auto fields =
        Fields(Field("rivalteam", &MPLobbyEnterAggressionStruct::rivalteam),
               Field("background", &MPLobbyEnterAggressionStruct::background),
               Field("aggressionCount", &MPLobbyEnterAggressionStruct::aggressionCount),
               Field("seed", &MPLobbyEnterAggressionStruct::seed),
               Field("skills", &MPLobbyEnterAggressionStruct::allianceSkills),
               Field("ai", &MPLobbyEnterAggressionStruct::ai));
};

struct MPFinishAggressionStruct {
    int32_t winCombos = 0, trophies = 0;
    NullableList<MPRuvoExpStruct> ruvoexps;
    NullableList<std::optional<MPItemInstance>> reward;

    static constexpr auto fields = Fields(Field("winCombos", &MPFinishAggressionStruct::winCombos),
                                          Field("trophies", &MPFinishAggressionStruct::trophies),
                                          Field("ruvoExp", &MPFinishAggressionStruct::ruvoexps),
                                          Field("rewards", &MPFinishAggressionStruct::reward));
};

/// A captured creature and its captor.
struct MPResqueRivalData {
    NullableText kidnappedalias, kidnappedruvoid;
    int32_t kidnappedpetid = 0;
    int64_t kidnappedendtime = 0;
    NullableText kidnapperalias;
    int32_t petid = 0, exp = 0;
    int64_t lastlogintimestamp = 0;
    int32_t teamscore = 0, trophies = 0;

    static constexpr auto fields =
        Fields(Field("kidnappedalias", &MPResqueRivalData::kidnappedalias),
               Field("kidnappedruvoid", &MPResqueRivalData::kidnappedruvoid),
               Field("kidnappedpetid", &MPResqueRivalData::kidnappedpetid),
               Field("kidnappedendtime", &MPResqueRivalData::kidnappedendtime),
               Field("kidnapperalias", &MPResqueRivalData::kidnapperalias),
               Field("petid", &MPResqueRivalData::petid), Field("kxp", &MPResqueRivalData::exp),
               Field("lastlogintimestamp", &MPResqueRivalData::lastlogintimestamp),
               Field("teamscore", &MPResqueRivalData::teamscore),
               Field("trophies", &MPResqueRivalData::trophies));
};

struct MPResqueRivalDataList {
    NullableList<MPResqueRivalData> rival;

    static constexpr auto fields = Fields(Field("rival", &MPResqueRivalDataList::rival));
};

struct MPKidnapReduceTimeStruct {
    NullableList<std::optional<MPRuvoStruct>> ruvos;
    NullableList<std::optional<MPItemInstance>> items;

    static constexpr auto fields = Fields(Field("data", &MPKidnapReduceTimeStruct::ruvos),
                                          Field("item", &MPKidnapReduceTimeStruct::items));
};

struct MPQuestData {
    int32_t id = 0, current = 0, type = 0, state = 0, endTime = 0;

    static constexpr auto fields =
        Fields(Field("id", &MPQuestData::id), Field("cur", &MPQuestData::current),
               Field("type", &MPQuestData::type), Field("state", &MPQuestData::state),
               Field("endTime", &MPQuestData::endTime));
};

struct MPQuestGroupData {
    /// The ID of the event group, or 0 for daily quests.
    int32_t groupId = 0;
    NullableList<MPQuestData> detail;

    static constexpr auto fields = Fields(Field("eventId", &MPQuestGroupData::groupId),
                                          Field("detail", &MPQuestGroupData::detail));
};

struct MPQuestStatusUpdateData {
    NullableList<MPQuestGroupData> clear, open;

    static constexpr auto fields = Fields(Field("clear", &MPQuestStatusUpdateData::clear),
                                          Field("open", &MPQuestStatusUpdateData::open));
};

struct MPClaimQuestData {
    NullableList<std::optional<MPItemInstance>> items;

    static constexpr auto fields = Fields(Field("items", &MPClaimQuestData::items));
};

using DungeonRecords =
    WireTypes<MPQTEGroup, MPEnterDungeonStruct, MPFinishDungeonStruct, MPAggressionStruct,
              MPLobbySearchAggressionStruct, MPLobbyEnterAggressionStruct, MPFinishAggressionStruct,
              MPResqueRivalData, MPResqueRivalDataList, MPKidnapReduceTimeStruct, MPQuestData,
              MPQuestGroupData, MPQuestStatusUpdateData, MPClaimQuestData>;

}  // namespace ruvo
