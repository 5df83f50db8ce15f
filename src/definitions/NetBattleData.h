#pragma once

#include "definitions/Character.h"
#include "definitions/def/Battles.h"

namespace ruvo {

/// A creature in a team's battle line-up.
struct NetBattleData {
    int32_t order = 0;
    /// The preferred position on the battlefield.
    Def::MainGameTeamLocator position{};
    /// The part of the team's cost limit that the creature uses. Bosses always use the whole limit.
    int32_t cost = 0;
    bool isBoss = false;
    Character enermy;

    static constexpr auto fields =
        Fields(Field("order", &NetBattleData::order), Field("position", &NetBattleData::position),
               Field("cost", &NetBattleData::cost), Field("isBoss", &NetBattleData::isBoss),
               Field("enermy", &NetBattleData::enermy));
};

}  // namespace ruvo
