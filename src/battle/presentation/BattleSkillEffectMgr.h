#pragma once

#include <functional>
#include <unordered_map>

#include "battle/presentation/CharacterBody.h"
#include "core/SingletonBehaviour.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

using OnBattleSkillEffectHit = std::function<void()>;

/// Plays hit effects and hit sounds, and notifies each attack of its hits.
class BattleSkillEffectMgr : public SingletonBehaviour<BattleSkillEffectMgr> {
public:
    /// Sets the registry of fighter bodies. Must be called before the first attack.
    void Init(IBodyRegistry& value) { bodyRegistry = &value; }

    /// Plays an attack's hit effects. Calls `callback` for every hit, in the next frame at the
    /// earliest. The callback stays registered until the attacker's next attack.
    void ReceiveAttackAnimEvent(const RuvoAnimStaticData& animData, CharacterBody& attacker,
                                CharacterBody& target, OnBattleSkillEffectHit callback);

private:
    void AOEAttack(const RuvoAnimStaticData& animData, CharacterBody& attacker,
                   CharacterBody& target);
    void AttackSingleCharater(const RuvoAnimStaticData& animData, CharacterBody& attacker,
                              CharacterBody& target);
    host::Coroutine NonRangedDamageDelay(const RuvoAnimStaticData& animData,
                                         host::Ref<CharacterBody> attacker,
                                         host::Ref<CharacterBody> target, bool shouldPlayEffect,
                                         int32_t attackerUid);
    /// Plays a hit effect. Returns true if the effect reports its own hits, as projectiles do.
    bool DisplayOnHitEffect(const LocatorObjectPair& pair, CharacterBody& attacker,
                            CharacterBody& target, const RuvoAnimStaticData& animData);
    void DamageTarget(const RuvoAnimStaticData& animData, int32_t attackerUid);

    host::Ref<IBodyRegistry> bodyRegistry;
    /// The hit callbacks, keyed by the attacker's `BattleUID`.
    std::unordered_map<int32_t, OnBattleSkillEffectHit> callbackPair;
};

}  // namespace ruvo
