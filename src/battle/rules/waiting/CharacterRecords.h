#pragma once

#include <vector>

#include "base/Services.h"
#include "definitions/def/Creatures.h"
#include "host/Random.h"

namespace ruvo {

/// A side that fights without creatures: with health of its own, and balls.
struct PlayerBattleData {
    /// With that many balls of the first three kinds, by chance. It leaves the battle's own chance
    /// alone.
    void FillBalls(int32_t amount) {
        constexpr int32_t kinds = 3;
        balls.clear();
        for (int32_t i = 0; i < amount; ++i) {
            balls.push_back(Service<host::Random>().Index(kinds));
        }
    }

    int32_t hp = 30;
    std::vector<int32_t> balls;
};

/// With which attributes a creature entered the battle.
struct CharOriginalAttribute {
    float MaxHp = 0, AD = 0, Armor = 0, AP = 0, MR = 0, Accuracy = 0, Evasion = 0;
    Def::Bodysize BodySize{};
    Def::Nature Nature = Def::Nature::Fire;
};

}  // namespace ruvo
