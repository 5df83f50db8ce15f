#pragma once

#include <array>
#include <cstdint>
#include <string_view>

/// Enumerations and constants for battles, dungeons and tutorials.
namespace ruvo::Def {

enum class GameBattleMode : int32_t {
    Unknown = 0,
    PVE = 1,
    PVPAggression = 2,
    PVPRealTime = 3,
    PVPRescue = 4
};

/// Identifies an interrupted battle that can be resumed. Positive values are dungeon IDs.
enum class ResumeDungeonMode : int32_t { Resque = -2, Aggression = -1, normal = 0 };

enum class TeamSide : int32_t { Player = 0, Enemy = 1, Total = 2 };

/// A creature's position on the battlefield.
enum class MainGameTeamLocator : int32_t { Mid = 0, Left = 1, Right = 2, Total = 3 };

enum class CameraMotionType : int32_t { GameStart = 0, Normal = 1, GameEnd = 2, Attack = 3 };

enum class CameraShakeType : int32_t { None = 0, Normal = 1, Reverse = 2 };

enum class DungeonType : int32_t {
    kDungeonUnknow = -1,
    kDungeonEvent = 0,
    kDungeonStory = 1,
    kDungeonDaily = 2
};

enum class DungeonEventType : int32_t { Collect = 0, Challenge = 1, SportsDay = 2 };

/// The type of a dungeon entry condition. `kSize` and `kNature` conditions apply to all team
/// members. A `kPetId` condition requires at least one matching member. The `kNOR` conditions
/// exclude matching members.
enum class EnterDungeonConditionType : int32_t {
    kSize = 1,
    kNature = 2,
    kPetId = 3,
    kNORSize = 4,
    kNORNature = 5,
    kNORPetId = 6
};

enum class DungeonStarRewardType : int32_t {
    None = 0,
    MissionVictory = 1,
    MissonZeroDied = 2,
    MissionCountDown = 3,
    MissionRound = 4,
    MissionTeamMember = 5,
    MissionRoundNumCmd = 6,
    MissionBattleNumCmd = 7,
    MissionContainsSPRuvo = 8,
    MissionNorContainsSPRuvo = 9
};

/// Bit flags for a dungeon's completed star missions.
enum class RewardMask : int32_t {
    kNotEnter = 0,
    kNoReward = 1,
    kFirstMissionClear = 2,
    kSecondRewardClear = 4,
    kThirdRewardClear = 8
};
constexpr RewardMask operator|(RewardMask a, RewardMask b) {
    return static_cast<RewardMask>(static_cast<int32_t>(a) | static_cast<int32_t>(b));
}
constexpr bool HasFlag(RewardMask set, RewardMask member) {
    return (static_cast<int32_t>(set) & static_cast<int32_t>(member)) != 0;
}

enum class DailyMssionType : int32_t {
    kCompleteDungeon = 0,
    kGainThreeStar = 1,
    kKillEnemy = 2,
    kStartPVP = 3,
    kCoupleRuvo = 4
};

enum class TutorialType : int32_t {
    TextBubble = 0,
    ButtonTap = 1,
    Drag = 2,
    TapHold = 3,
    Image = 4,
    Button3D = 5
};

/// The names of the animations, parameters and events used by creature animators.
inline constexpr std::array<std::string_view, 11> AttackAnimationName = {
    "",         "attack01", "attack02", "attack03", "attack04", "attack05",
    "attack06", "attack07", "attack08", "attack09", "attack10"};
inline constexpr std::string_view AnimatorAttackSpeedParam = "attackSpeedMulti";
inline constexpr std::string_view AnimatorEventKeyStartAttack = "StartAttack";
inline constexpr std::string_view AnimatorEventKeyOnHit = "OnHit";
inline constexpr std::string_view SkillEvenKeyOnHurt = "GetHurt";
inline constexpr std::string_view AnimatorEventKeyEndAttack = "EndAttack";
inline constexpr std::string_view AnimatorEventKeyOnJump = "OnJump";

/// The default cost limit for each side's creatures in battle. Dungeon levels can override it for
/// the enemy team.
inline constexpr int32_t MainGameTeamTotalCost = 3;

/// The playback speed multiplier for attacks in fast mode.
inline constexpr float BattlePlaybackSpeedUp = 1.5f;

/// IDs of the motion curves and particle effects used in battle.
inline constexpr int32_t BattleBackwardJumpCurveId = 12;
inline constexpr int32_t BattleRushThroughBackwardCurveId = 2;
inline constexpr int32_t SpawnParticleID = 6;
inline constexpr int32_t DeadParticleID = 7;
inline constexpr int32_t GuardParticleID = 62;

}  // namespace ruvo::Def
