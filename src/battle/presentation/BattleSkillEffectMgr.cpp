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

void PlaySound(const RuvoAnimStaticData& animData, Def::SkillSoundEffectType type) {
    const SkillSoundEffect& sound = animData.GetSkillSoundEffect(type);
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

void BattleSkillEffectMgr::ReceiveAttackAnimEvent(const RuvoAnimStaticData& animData,
                                                  CharacterBody& attacker, CharacterBody& target,
                                                  OnBattleSkillEffectHit callback) {
    callbackPair[GetBattleUid(attacker)] = std::move(callback);
    switch (animData.skillAnimType) {
        case RangedAOE:
            PlaySound(animData, Def::SkillSoundEffectType::OnHit);
            AOEAttack(animData, attacker, target);
            break;
        case Melee:
        case Ranged:
        case Rush:
        case RushThrough:
            AttackSingleCharater(animData, attacker, target);
            break;
        case Fever:
            break;
    }
}

void BattleSkillEffectMgr::AOEAttack(const RuvoAnimStaticData& animData, CharacterBody& attacker,
                                     CharacterBody& target) {
    const ZeqCharacter* const targetCharacter = target.CharacterModelData();
    if (!targetCharacter || !bodyRegistry) return AttackSingleCharater(animData, attacker, target);
    if (animData.skillEffectTargetType == Def::SkillEffectTargetType::AllInOne) {
        return AttackSingleCharater(animData, attacker,
                                    bodyRegistry->GetTeamMidPoint(targetCharacter->TeamSide()));
    }
    for (const ZeqCharacter* const member : targetCharacter->Team().AllCharacters()) {
        // The bodies of defeated creatures may have been removed.
        if (CharacterBody* const body = bodyRegistry->GetBody(*member)) {
            AttackSingleCharater(animData, attacker, *body);
        }
    }
}

void BattleSkillEffectMgr::AttackSingleCharater(const RuvoAnimStaticData& animData,
                                                CharacterBody& attacker, CharacterBody& target) {
    const LocatorObjectPair& pair = animData.GetObjectPair(Def::AnimatorEventKeyOnHit);
    const bool isRanged = animData.IsRanged();
    // Launched objects, such as projectiles, report their own hits. All other attacks hit in the
    // next frame.
    if (isRanged && DisplayOnHitEffect(pair, attacker, target, animData)) return;
    Start(NonRangedDamageDelay(animData, &attacker, &target, !isRanged && HasObject(pair),
                               GetBattleUid(attacker)));
}

host::Coroutine BattleSkillEffectMgr::NonRangedDamageDelay(const RuvoAnimStaticData& animData,
                                                           host::Ref<CharacterBody> attacker,
                                                           host::Ref<CharacterBody> target,
                                                           bool shouldPlayEffect,
                                                           int32_t attackerUid) {
    co_await host::NextFrame();
    if (shouldPlayEffect && attacker && target) {
        DisplayOnHitEffect(animData.GetObjectPair(Def::AnimatorEventKeyOnHit), *attacker, *target,
                           animData);
    }
    DamageTarget(animData, attackerUid);
}

bool BattleSkillEffectMgr::DisplayOnHitEffect(const LocatorObjectPair& pair,
                                              CharacterBody& attacker, CharacterBody& target,
                                              const RuvoAnimStaticData& animData) {
    const EffectData* const effect =
        Service<StaticDataContainer>().GetEffectData().Find(pair.objectId);
    const bool isLaser = effect && effect->type == Def::RangedAttackType::Laser;
    if (!HasObject(pair) && !isLaser) return false;
    if (animData.skillAnimType != RangedAOE) PlaySound(animData, Def::SkillSoundEffectType::OnHit);
    if (pair.objType == Def::SkillObjectType::KillableObject) {
        const auto onHit = [this, &animData, uid = GetBattleUid(attacker)](
                               baseRangedAttackObject&) { DamageTarget(animData, uid); };
        return RangedObjectMgr::Instance().FireRangedObject(animData, pair, attacker, target, onHit,
                                                            0);
    }
    if (pair.objType == Def::SkillObjectType::Effect) {
        const bool atTarget = pair.objStartPoint == Def::SkillTargetPosition::Target;
        host::Node& locator = (atTarget ? target : attacker).GetLocator(pair.locatorType);
        ParticleMgr::Instance().PlaceParticle(pair.objectId, locator.transform.WorldPosition(),
                                              pair.setParent ? &locator : nullptr, 0);
    }
    return false;
}

void BattleSkillEffectMgr::DamageTarget(const RuvoAnimStaticData& animData, int32_t attackerUid) {
    PlaySound(animData, Def::SkillSoundEffectType::GetHurt);
    const auto found = callbackPair.find(attackerUid);
    if (found == callbackPair.end()) return;
    // Copies the callback, because it may start the next attack and overwrite the map entry.
    const OnBattleSkillEffectHit callback = found->second;
    if (callback) callback();
}

}  // namespace ruvo
