#pragma once

#include "definitions/Character.h"
#include "definitions/def/Battles.h"

namespace ruvo {

/// A creature in a team's battle line-up.
struct NetBattleData {
    int32_t order = 0;
    /// The creature's preferred position on the battlefield.
    Def::MainGameTeamLocator position{};
    /// The creature's cost, which counts towards the team's cost limit. Bosses always use up the
    /// entire limit.
    int32_t cost = 0;
    bool isBoss = false;
    Character enermy;

    static constexpr auto fields =
        Fields(Field("order", &NetBattleData::order), Field("position", &NetBattleData::position),
               Field("cost", &NetBattleData::cost), Field("isBoss", &NetBattleData::isBoss),
               Field("enermy", &NetBattleData::enermy));
};

}  // namespace ruvo
