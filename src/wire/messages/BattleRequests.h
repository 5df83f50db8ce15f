#pragma once

#include "wire/messages/InnerGamePacketType.h"
#include "wire/messages/OutComeRequest.h"
#include "wire/messages/RequestParts.h"

/// Network requests for dungeons and battles.
namespace ruvo {

struct C2SEnterDungeonRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGameEnterDungeonRequest;

    int32_t teamidx = 0, dungeonid = 0;
    NullableList<int32_t> useitems;

    static C2SEnterDungeonRequest Build(int32_t dungeonid, const std::vector<int32_t>& useitems,
                                        int32_t teamidx) {
        return {{TYPE}, teamidx, dungeonid, useitems};
    }

    static constexpr auto fields =
        Fields(Field("teamidx", &C2SEnterDungeonRequest::teamidx),
               Field("dungeonid", &C2SEnterDungeonRequest::dungeonid),
               Field("useitems", &C2SEnterDungeonRequest::useitems), OutComeRequest::fields);
};

struct C2SFinishDungeonRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGameFinishDungeonRequest;

    NetFinishStatus finishStatus{};
    /// The remaining HP of the creatures in the team's three slots.
    NullableList<int32_t> hp;
    /// The completed star missions, as a bit mask.
    int32_t mission = 0;
    int32_t combo = 0;
    float coinRate = 0, expRate = 0;

    static C2SFinishDungeonRequest Build(NetFinishStatus finishStatus,
                                         const std::vector<int32_t>& hp, int32_t mission,
                                         int32_t combo, float coinRate, float expRate) {
        return {{TYPE}, finishStatus, hp, mission, combo, coinRate, expRate};
    }

    static constexpr auto fields =
        Fields(Field("win", &C2SFinishDungeonRequest::finishStatus),
               Field("hp", &C2SFinishDungeonRequest::hp),
               Field("mission", &C2SFinishDungeonRequest::mission),
               Field("combo", &C2SFinishDungeonRequest::combo),
               Field("skCoinRate", &C2SFinishDungeonRequest::coinRate),
               Field("skExpRate", &C2SFinishDungeonRequest::expRate), OutComeRequest::fields);
};

/// A request to revive the defeated team and continue a dungeon battle. `Build` ignores its
/// argument.
struct C2SRetryDungeonRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGameRetryDungeonRequest;

    static C2SRetryDungeonRequest Build(NetFinishStatus) { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

struct C2SBattleReady : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGameBattleReady;

    int32_t team = 0;

    static C2SBattleReady Build(int32_t team) { return {{TYPE}, team}; }

    static constexpr auto fields =
        Fields(Field("team", &C2SBattleReady::team), OutComeRequest::fields);
};

struct C2SBattleInitFinish : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGameBattleResourceReady;

    static C2SBattleInitFinish Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

struct C2SBattleVerifyInput : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGameBattlePushInput;

    int32_t target = 0;
    NullableList<ComboInput> command;
    int32_t combo = 0;

    static C2SBattleVerifyInput Build(int32_t target, const std::vector<ComboInput>& command,
                                      int32_t combo) {
        return {{TYPE}, target, command, combo};
    }

    static constexpr auto fields =
        Fields(Field("target", &C2SBattleVerifyInput::target),
               Field("command", &C2SBattleVerifyInput::command),
               Field("combo", &C2SBattleVerifyInput::combo), OutComeRequest::fields);
};

struct C2SBattleRoundNext : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGameBattleNextRound;

    /// The remaining HP of the creatures in the team's three slots.
    NullableList<int32_t> hp;

    static C2SBattleRoundNext Build(const std::vector<int32_t>& hp) { return {{TYPE}, hp}; }

    static constexpr auto fields =
        Fields(Field("hp", &C2SBattleRoundNext::hp), OutComeRequest::fields);
};

struct C2SPvpInputSkill : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPvpInputSkill;

    NullableList<int32_t> skillID;
    /// The remaining countdown time, in seconds.
    float time = 0;

    static C2SPvpInputSkill Build(const std::vector<int32_t>& skillID, float time) {
        return {{TYPE}, skillID, time};
    }

    static constexpr auto fields =
        Fields(Field("skills", &C2SPvpInputSkill::skillID), Field("time", &C2SPvpInputSkill::time),
               OutComeRequest::fields);
};

struct C2SPvpInputEnd : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPvpInputEnd;

    int32_t feverValue = 0, target = 0;

    static C2SPvpInputEnd Build(int32_t feverValue, int32_t target) {
        return {{TYPE}, feverValue, target};
    }

    static constexpr auto fields =
        Fields(Field("feverValue", &C2SPvpInputEnd::feverValue),
               Field("target", &C2SPvpInputEnd::target), OutComeRequest::fields);
};

struct C2SPvpQTEInputEnd : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGamePvpQTEInputEnd;

    int32_t score = 0;

    static C2SPvpQTEInputEnd Build(int32_t score) { return {{TYPE}, score}; }

    static constexpr auto fields =
        Fields(Field("score", &C2SPvpQTEInputEnd::score), OutComeRequest::fields);
};

struct C2SPvpQTEResultEnd : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kGamePvpQTEResultEnd;

    static C2SPvpQTEResultEnd Build() { return {{TYPE}}; }

    static constexpr auto fields = Fields(OutComeRequest::fields);
};

using BattleRequests =
    WireTypes<C2SEnterDungeonRequest, C2SFinishDungeonRequest, C2SRetryDungeonRequest,
              C2SBattleReady, C2SBattleInitFinish, ComboInput, C2SBattleVerifyInput,
              C2SBattleRoundNext, C2SPvpInputSkill, C2SPvpInputEnd, C2SPvpQTEInputEnd,
              C2SPvpQTEResultEnd>;

}  // namespace ruvo
