#pragma once

#include <string>

#include "battle/presentation/MovementCurve.h"
#include "definitions/rows/Battles.h"

/// Data for designers' experiments. The game itself uses the static data.
namespace ruvo {

struct RangeObjectData {
    int32_t ID = 0;
    std::string ObjectName;
    Def::RangedAttackType Type{};
    float speed = 1, damageDelay = 0;
};

struct BattleMovementCurveData {
    int32_t ID = 0;
    std::vector<BezierPointData> bezierData;
};

struct CameraData {
    int32_t ID = 0;
    Def::CharacterLocator LookAtLocator{};
    Vector3 offset{0};
};

}  // namespace ruvo
