#pragma once

#include <cstdint>
#include <string_view>

/// Enumerations and constants for creatures, their models and hatching.
namespace ruvo::Def {

enum class Nature : int32_t { Fire = 1, Wood = 2, Ground = 3, Water = 4, Total = 5 };

/// Bit flags for filtering creatures by nature.
enum class NatureFlags : int32_t { Fire = 1, Wood = 2, Ground = 4, Water = 8 };
constexpr NatureFlags operator|(NatureFlags a, NatureFlags b) {
    return static_cast<NatureFlags>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr bool HasFlag(NatureFlags set, NatureFlags member) {
    return (static_cast<int32_t>(set) & static_cast<int32_t>(member)) != 0;
}

enum class Bodysize : int32_t { S = 0, M = 1, L = 2, LL = 3 };

/// The attributes in the client's order. The server's order is HP, AD, PR, AP, MR.
enum class RuvoAttributeType : int32_t { HP = 0, AD = 1, AP = 2, PR = 3, MR = 4 };

enum class RuvoCrownLv : int32_t { None = 0, Bronze = 1, Silver = 2, Gold = 3 };

enum class SortingOptions : int32_t {
    Level = 0,
    Time = 1,
    HP = 2,
    AD = 3,
    AP = 4,
    AR = 5,
    MR = 6,
    LP = 7,
    Power = 8
};

/// The player's creature inventories. `Ruvo` holds the player's own creatures, and `Couple` holds
/// single-use breeding partners.
enum class InventoryType : int32_t { Ruvo = 0, Couple = 1 };

/// Identifies a table that maps experience to levels.
enum class ExpType : int32_t { Player = -1, Ruvo1 = 1, Ruvo2 = 2, Alliance = 3, AllianceSkill = 4 };

enum class HatchBoostType : int32_t { Gem = 0, Video = 1, Tutorial = 2 };

enum class HatchNestType : int32_t { Self = 0, Guild = 1 };

enum class AnimationMode : int32_t { Normal = 0, Battle = 1 };

enum class AnimatType : int32_t {
    Attack01 = 1,
    Attack02 = 2,
    Attack03 = 3,
    Attack04 = 4,
    Attack05 = 5,
    Attack06 = 6,
    Attack07 = 7,
    Attack08 = 8,
    Attack09 = 9,
    Attack10 = 10,
    Idle = 11,
    Move = 12,
    Sick = 13,
    Hit = 14,
    Dead = 15,
    Backward = 16,
    Dash = 17,
    Guard = 18,
    Ready = 19,
    Win = 20,
    Jump = 21,
    Total = 22
};

/// Attachment points on a creature model.
enum class CharacterLocator : int32_t {
    none = -1,
    Body = 0,
    Head = 1,
    Ground = 2,
    Melee = 3,
    Range = 4,
    CameraPos = 5,
    CameraLookAt = 6,
    RangedObject = 7
};

inline constexpr int32_t MaxTeamCount = 5;
inline constexpr int32_t MaxTeamMemberCount = 3;

/// A tag for the attachment points on creature models. Unused, because they are found by name.
inline constexpr std::string_view LocatorTag = "Locator";
/// The default `rimPower` of creature models. Lower values widen the rim light.
inline constexpr float NORMAL_RIM_VALUE = 4.0f;
/// The `rimPower` for selected creature models. Unused.
inline constexpr float SELECT_RIM_VALUE = 0.5f;

}  // namespace ruvo::Def
