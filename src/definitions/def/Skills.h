#pragma once

#include <cstdint>

/// Enumerations for skill effects, timing and targets.
namespace ruvo::Def {

enum class SkillType : int32_t { Attack = 1, Buff = 2, Debuff = 3, BallPool = 4, Special = 5 };

/// The type of effect that a skill has in battle.
enum class SkillTypeGroup : int32_t {
    ATK = 1,
    AOE = 2,
    PerforationATK = 3,
    FirstStrikeATK = 4,
    BodySizeATK = 5,
    NatureATK = 6,
    PoisonATK = 7,
    ParalysisATK = 8,
    ConfusionATK = 9,
    DeathATK = 10,
    TrueDamageATK = 11,
    SuicideATK = 12,
    VampireATK = 13,
    Heal = 14,
    DamageReflect = 15,
    Undeath = 16,
    Shield = 17,
    NatureProtect = 18,
    Critical = 19,
    StateATK = 20,
    StateProtect = 21,
    ComboHitATK = 22,
    Taunt = 23,
    AttributeDamageATK = 24,
    ChangeBallColor = 25,
    ChangeBallColorOccurrenceRate = 26,
    ChangeBallAmount = 27,
    ClearBall = 28,
    CommandRecordLimit = 29,
    Fever = 30,
    EXPExtraReward = 31,
    COINSExtraReward = 32,
    AD = 33,
    AR = 34,
    AP = 35,
    MR = 36,
    Accuracy = 37,
    Guard = 38,
    ForceDamage = 39,
    Resurrect = 40
};

/// The battle phase in which a skill is triggered.
enum class SkillAddTime : int32_t { Input = 0, Buff = 1, Debuff = 2, Attack = 3 };

/// When a buff takes effect.
enum class SkillActiveTime : int32_t { Now = 0, NextRound = 1 };

/// The event that triggers a buff's effect.
enum class SkillExecuteTime : int32_t {
    OnActive = 0,
    GetHurt = 1,
    Attack = 2,
    RoundEnd = 3,
    RoundStart = 4,
    ActionEnd = 5
};

/// The event that decrements a buff's remaining duration.
enum class SkillDecreaseTime : int32_t {
    Never = 0,
    GetHurt = 1,
    Attack = 2,
    RoundEnd = 3,
    OnKill = 4,
    ActionEnd = 5
};

enum class SkillBuffTarget : int32_t { Self = 0, Target = 1, LessHP_self = 2, LessHP_enemy = 3 };

enum class SkillBuffType : int32_t { Attack = 0, Defence = 1, Special = 2 };

/// The attribute or status changed by a buff. The values are row indices in the buff level table.
enum class SkillBuffAttribute : int32_t {
    AD = 0,
    AR = 1,
    AP = 2,
    MR = 3,
    Accuracy = 4,
    evasion = 5,
    poison = 6,
    Stun = 7,
    Critical = 8,
    Confusion = 9,
    HP = 10
};

enum class SkillTargetCount : int32_t { Single = 0, AOE = 1 };

enum class SkillTargetPosition : int32_t { Self = 0, Target = 1 };

enum class SkillObjectType : int32_t { none = 0, Effect = 1, KillableObject = 2 };

/// Whether a skill's visual effect plays once per target or once for all targets.
enum class SkillEffectTargetType : int32_t { Each = 0, AllInOne = 1 };

/// How a creature moves during an attack.
enum class SkillAnimType : int32_t {
    Melee = 0,
    Ranged = 1,
    Rush = 2,
    RushThrough = 3,
    RangedAOE = 4,
    Fever = 5
};

/// How a ranged attack reaches its target.
enum class RangedAttackType : int32_t { none = 0, FlyingObj = 1, Teleport = 2, Laser = 3 };

/// The animation event that plays a sound. The value is the sound's index in
/// `RuvoAnimStaticData::soundEffect`.
enum class SkillSoundEffectType : int32_t {
    StartAttack = 0,
    OnHit = 1,
    GetHurt = 2,
    EndAttack = 3
};

/// The types of balls on the ball board.
enum class Command : int32_t {
    Fever = -1,
    Fire = 1,
    Wood = 2,
    Ground = 3,
    Water = 4,
    AD = 5,
    AP = 6
};

}  // namespace ruvo::Def
