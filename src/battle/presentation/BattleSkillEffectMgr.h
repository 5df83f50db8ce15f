#pragma once

#include <functional>
#include <unordered_map>

#include "battle/presentation/CharacterBody.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

using OnBattleSkillEffectHit = std::function<void()>;

/// Makes of the moment when an attack strikes what players see and hear, and tells the attack when
/// it has landed.
class BattleSkillEffectMgr : public SingletonBehaviour<BattleSkillEffectMgr> {
public:
    /// Call it before the first attack.
    void Init(IBattleBodies& value) { bodies = &value; }

    /// The callback runs for every hit, never inside this call. The next attack of the same
    /// attacker replaces it.
    void ReceiveAttackAnimEvent(const RuvoAnimStaticData& row, CharacterBody& attacker,
                                CharacterBody& target, OnBattleSkillEffectHit callback);

private:
    void AOEAttack(const RuvoAnimStaticData& row, CharacterBody& attacker, CharacterBody& target);
    void AttackSingleCharater(const RuvoAnimStaticData& row, CharacterBody& attacker,
                              CharacterBody& target);
    host::Routine NonRangedDamageDelay(const RuvoAnimStaticData& row,
                                       host::Ref<CharacterBody> attacker,
                                       host::Ref<CharacterBody> target, bool showsEffect,
                                       int32_t attackerUid);
    /// Whether something is on its way that will tell of its hits.
    bool DisplayOnHitEffect(const LocatorObjectPair& pair, CharacterBody& attacker,
                            CharacterBody& target, const RuvoAnimStaticData& row);
    void DamageTarget(const RuvoAnimStaticData& row, int32_t attackerUid);

    host::Ref<IBattleBodies> bodies;
    /// By the attacker's `BattleUID`.
    std::unordered_map<int32_t, OnBattleSkillEffectHit> callbackPair;
};

}  // namespace ruvo
