#pragma once

#include <string>

#include "battle/presentation/MovementCurve.h"
#include "definitions/rows/Battles.h"

/// Data types for trying out skills and animations. Not used by the game.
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
