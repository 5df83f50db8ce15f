#include "battle/presentation/BattleSkillEffectMgr.h"

#include "battle/presentation/ParticleMgr.h"
#include "battle/presentation/RangedObjectMgr.h"
#include "battle/rules/ZeqCharacterControlManager.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

using enum Def::SkillAnimType;

namespace {

void PlaySound(const RuvoAnimStaticData& row, Def::SkillSoundEffectType type) {
    const SkillSoundEffect& sound = row.GetSkillSoundEffect(type);
    if (sound.soundID != -1) {
        SoundManager::Instance().PlaySoundEffect(sound.soundID, sound.soundDelay);
    }
}

bool HasObject(const LocatorObjectPair& pair) {
    return pair.objType != Def::SkillObjectType::none && pair.objectId >= 1;
}

int32_t GetBattleUid(const CharacterBody& body) {
    const ZeqCharacter* const character = body.CharacterModelData();
    return character ? character->BattleUID() : 0;
}

}  // namespace

void BattleSkillEffectMgr::ReceiveAttackAnimEvent(const RuvoAnimStaticData& row,
                                                  CharacterBody& attacker, CharacterBody& target,
                                                  OnBattleSkillEffectHit callback) {
    callbackPair[GetBattleUid(attacker)] = std::move(callback);
    switch (row.skillAnimType) {
        case RangedAOE:
            PlaySound(row, Def::SkillSoundEffectType::OnHit);
            AOEAttack(row, attacker, target);
            break;
        case Melee:
        case Ranged:
        case Rush:
        case RushThrough:
            AttackSingleCharater(row, attacker, target);
            break;
        case Fever:
            break;
    }
}

void BattleSkillEffectMgr::AOEAttack(const RuvoAnimStaticData& row, CharacterBody& attacker,
                                     CharacterBody& target) {
    const ZeqCharacter* const aimedAt = target.CharacterModelData();
    if (!aimedAt || !bodies) return AttackSingleCharater(row, attacker, target);
    if (row.skillEffectTargetType == Def::SkillEffectTargetType::AllInOne) {
        return AttackSingleCharater(row, attacker, bodies->GetTeamMidPoint(aimedAt->TeamSide()));
    }
    for (const ZeqCharacter* const member : aimedAt->Team().AllCharacters()) {
        // The bodies of defeated creatures may have been removed.
        if (CharacterBody* const body = bodies->GetBody(*member)) {
            AttackSingleCharater(row, attacker, *body);
        }
    }
}

void BattleSkillEffectMgr::AttackSingleCharater(const RuvoAnimStaticData& row,
                                                CharacterBody& attacker, CharacterBody& target) {
    const LocatorObjectPair& pair = row.GetObjectPair(Def::AnimatorEventKeyOnHit);
    const bool isRanged = row.IsRanged();
    // Launched objects, such as projectiles, report their own hits. All other attacks hit in the
    // next frame.
    if (isRanged && DisplayOnHitEffect(pair, attacker, target, row)) return;
    Start(NonRangedDamageDelay(row, &attacker, &target, !isRanged && HasObject(pair),
                               GetBattleUid(attacker)));
}

host::Routine BattleSkillEffectMgr::NonRangedDamageDelay(const RuvoAnimStaticData& row,
                                                         host::Ref<CharacterBody> attacker,
                                                         host::Ref<CharacterBody> target,
                                                         bool showsEffect, int32_t attackerUid) {
    co_await host::NextFrame();
    if (showsEffect && attacker && target) {
        DisplayOnHitEffect(row.GetObjectPair(Def::AnimatorEventKeyOnHit), *attacker, *target, row);
    }
    DamageTarget(row, attackerUid);
}

bool BattleSkillEffectMgr::DisplayOnHitEffect(const LocatorObjectPair& pair,
                                              CharacterBody& attacker, CharacterBody& target,
                                              const RuvoAnimStaticData& row) {
    const EffectData* const effect =
        Service<StaticDataContainer>().GetEffectData().Find(pair.objectId);
    const bool isLaser = effect && effect->type == Def::RangedAttackType::Laser;
    if (!HasObject(pair) && !isLaser) return false;
    if (row.skillAnimType != RangedAOE) PlaySound(row, Def::SkillSoundEffectType::OnHit);
    if (pair.objType == Def::SkillObjectType::KillableObject) {
        const auto onHit = [this, &row, uid = GetBattleUid(attacker)](baseRangedAttackObject&) {
            DamageTarget(row, uid);
        };
        return RangedObjectMgr::Instance().FireRangedObject(row, pair, attacker, target, onHit, 0);
    }
    if (pair.objType == Def::SkillObjectType::Effect) {
        const bool atTarget = pair.objStartPoint == Def::SkillTargetPosition::Target;
        host::Node& locator = (atTarget ? target : attacker).GetLocator(pair.locatorType);
        ParticleMgr::Instance().PlaceParticle(pair.objectId, locator.transform.WorldPosition(),
                                              pair.setParent ? &locator : nullptr, 0);
    }
    return false;
}

void BattleSkillEffectMgr::DamageTarget(const RuvoAnimStaticData& row, int32_t attackerUid) {
    PlaySound(row, Def::SkillSoundEffectType::GetHurt);
    const auto found = callbackPair.find(attackerUid);
    if (found == callbackPair.end()) return;
    // Copies the callback, because it may start the next attack and overwrite the map entry.
    const OnBattleSkillEffectHit callback = found->second;
    if (callback) callback();
}

}  // namespace ruvo
