#pragma once

#include "definitions/Character.h"
#include "definitions/def/Battles.h"

namespace ruvo {

/// A creature's place in the line-up of its side.
struct NetBattleData {
    int32_t order = 0;
    /// The slot it would like to stand on.
    Def::MainGameTeamLocator position{};
    /// What it takes of the side's budget; a boss takes all of it.
    int32_t cost = 0;
    bool isBoss = false;
    Character enermy;

    static constexpr auto fields =
        Fields(Field("order", &NetBattleData::order), Field("position", &NetBattleData::position),
               Field("cost", &NetBattleData::cost), Field("isBoss", &NetBattleData::isBoss),
               Field("enermy", &NetBattleData::enermy));
};

}  // namespace ruvo
