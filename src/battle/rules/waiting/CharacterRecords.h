#pragma once

#include <vector>

#include "base/Services.h"
#include "definitions/def/Creatures.h"
#include "host/Random.h"

namespace ruvo {

/// Battle data for a player who fights with their own HP and balls instead of a team of creatures.
struct PlayerBattleData {
    /// Replaces `balls` with `amount` random ball IDs from 0 to 2. Uses the global random number
    /// generator, not the battle's seeded one.
    void FillBalls(int32_t amount) {
        constexpr int32_t ballTypeCount = 3;
        balls.clear();
        for (int32_t i = 0; i < amount; ++i) {
            balls.push_back(Service<host::Random>().Index(ballTypeCount));
        }
    }

    int32_t hp = 30;
    std::vector<int32_t> balls;
};

/// A creature's attributes at the start of a battle.
struct CharOriginalAttribute {
    float MaxHp = 0, AD = 0, Armor = 0, AP = 0, MR = 0, Accuracy = 0, Evasion = 0;
    Def::Bodysize BodySize{};
    Def::Nature Nature = Def::Nature::Fire;
};

}  // namespace ruvo
