#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Fields.h"
#include "definitions/def/Creatures.h"

namespace ruvo {

/// A creature's status, which also indicates its location.
enum class RuvoStatus : int32_t {
    /// The creature is at home and available to the player (not at an unknown location, despite the
    /// name).
    kLocateUnknown = 0,
    kLocateHatch = 1,
    kLocateGuild = 2,
    kLocateAuctions = 3,
    /// An egg that isn't in a nest.
    kLocateEgg = 4,
    kKidnapped = 5
};

/// A creature's shifts (innate attribute bonuses that offspring can inherit).
struct RuvoShiftValue {
    int32_t fvHP = 0, fvAttack = 0, fvDefense = 0, fvAbilityAttack = 0, fvAbilityDefense = 0;

    bool operator==(const RuvoShiftValue&) const = default;
};

/// A creature's level, attributes and skills at the start of a battle.
struct Character {
    int32_t level = 0;
    std::string uid;
    /// The species ID.
    int32_t id = 0;
    int32_t attack = 0, defense = 0, abilityAttack = 0, abilityDefense = 0, hp = 0;
    RuvoShiftValue ruvoUV;
    std::vector<int32_t> skillList;
    Def::Nature nature{};
    Def::Bodysize bodySize{};

    static constexpr auto fields = Fields(
        Field("Level", &Character::level), Field("UID", &Character::uid),
        Field("ID", &Character::id), Field("Attack", &Character::attack),
        Field("Defense", &Character::defense), Field("AbilityAttack", &Character::abilityAttack),
        Field("AbilityDefense", &Character::abilityDefense), Field("HP", &Character::hp),
        Field("SkillList", &Character::skillList), Field("Nature", &Character::nature),
        Field("BodySize", &Character::bodySize));
};

}  // namespace ruvo
