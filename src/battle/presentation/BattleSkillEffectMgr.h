#pragma once

#include <functional>
#include <unordered_map>

#include "battle/presentation/CharacterBody.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

using OnBattleSkillEffectHit = std::function<void()>;

/// The manager for hit effects and sounds. It also notifies attacks of their hits.
class BattleSkillEffectMgr : public SingletonBehaviour<BattleSkillEffectMgr> {
public:
    /// Must be called before the first attack.
    void Init(IBattleBodies& value) { bodies = &value; }

    /// Plays an attack's hit effects. `callback` is called for every hit, in the next frame at the
    /// earliest. The attacker's next attack replaces it.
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
    /// Returns true if the effect is an object that reports its own hits, such as a projectile.
    bool DisplayOnHitEffect(const LocatorObjectPair& pair, CharacterBody& attacker,
                            CharacterBody& target, const RuvoAnimStaticData& row);
    void DamageTarget(const RuvoAnimStaticData& row, int32_t attackerUid);

    host::Ref<IBattleBodies> bodies;
    /// Keyed by the attacker's `BattleUID`.
    std::unordered_map<int32_t, OnBattleSkillEffectHit> callbackPair;
};

}  // namespace ruvo
