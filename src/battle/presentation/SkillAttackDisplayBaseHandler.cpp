#include "battle/presentation/SkillAttackDisplayBaseHandler.h"

#include <algorithm>

#include "battle/presentation/BattleSkillPlaybackMgr.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "battle/presentation/SkillDisplayTrace.h"
#include "definitions/rows/Skills.h"
#include "host/time/Clock.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

void SkillDisplayBaseHandler::Play(BattleDisplayDetailData data) {
    currentData = std::move(data);
    isPlaying = true;
}

void SkillDisplayBaseHandler::Finish() {
    if (std::exchange(isPlaying, false)) playbackMgr.OnDisplayHandleFinish();
}

// The participants

void SkillAttackDisplayBaseHandler::StartAll(const std::vector<CharacterControl*>& participants,
                                             const std::function<void()>& start) {
    animatingChar.assign(participants.begin(), participants.end());
    isStarting = true;
    start();
    isStarting = false;
    FinishIfDone();
}

void SkillAttackDisplayBaseHandler::FinishIfDone() {
    if (isStarting || !animatingChar.empty()) return;
    const double left = lookingUntil - Service<host::Clock>().Time();
    if (left <= 0) return Finish();
    looking = host::Play(host::Pause(*this, static_cast<float>(left)).Then([this] { Finish(); }));
}

void SkillAttackDisplayBaseHandler::LookAtBlow() {
    constexpr double seconds = 0.6;
    if (!isStarting) lookingUntil = Service<host::Clock>().Time() + seconds;
}

void SkillAttackDisplayBaseHandler::OnAnimationEnd(CharacterControl& charControl) {
    const auto found = std::ranges::find(animatingChar, host::Ref(&charControl));
    if (found == animatingChar.end()) return;
    animatingChar.erase(found);
    // Whatever became of the attack, its outcome is a fact.
    AnimEvent_OnHit(charControl);
    FinishIfDone();
}

void SkillAttackDisplayBaseHandler::End() {
    isStarting = true;
    for (const auto& body : std::exchange(animatingChar, {})) {
        if (body) body->AttackAnimMgr().ResetAnim();
    }
    for (const BattleDisplayATKDescript& attack : currentData.attacks) Show(attack);
    isStarting = false;
    Finish();
}

void SkillAttackDisplayBaseHandler::Finish() {
    looking.Stop();
    animatingChar.clear();
    hitless.clear();
    attackerAnimData = nullptr;
    if (auto* const worlds = MainGameBackgroundMgr::InstanceIfAny()) {
        worlds->DeactiveCurrentUltraEnv();
    }
    SkillDisplayBaseHandler::Finish();
}

// Attacks

void SkillAttackDisplayBaseHandler::StartAttacks() {
    std::vector<CharacterControl*> bodies;
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        hitless.push_back(attack.from->BattleUID());
        if (CharacterControl* const body = BodyOf(attack.from)) bodies.push_back(body);
    }
    StartAll(bodies, [this] {
        const CharacterControl* const hero = EnterUltraWorld();
        AttackCast cast;
        cast.isFollowed = currentData.isFollowed;
        for (const BattleDisplayATKDescript& attack : currentData.attacks) {
            playbackMgr.SetLogDetail(DebugLogBattleDisplayATKDescript(attack));
            CharacterControl* const body = BodyOf(attack.from);
            const bool hasTarget = !attack.atkList.empty() && !attack.atkList[0].to.empty();
            if (hasTarget && body && StartPlayAnim(attack)) {
                const auto* const handler = body->AttackAnimMgr().CurrentAnimHandler();
                cast.attackers.push_back(
                    {body, handler->StrikePlace(), BodyOf(attack.atkList[0].to[0].ruvo)});
                for (const BattleDisplayATK& one : attack.atkList) {
                    for (const BattleDisplayATKChar& target : one.to) {
                        if (auto* const hit = BodyOf(target.ruvo)) cast.targets.push_back(hit);
                    }
                }
                continue;
            }
            Show(attack);
            if (body) OnAnimationEnd(*body);
        }
        auto* const camera = CameraMotionMgr::InstanceIfAny();
        if (!camera || cast.attackers.empty()) return;
        hero ? camera->PlayUltraClip(*hero, std::move(cast))
             : camera->PlayAttackClip(std::move(cast));
    });
}

const CharacterControl* SkillAttackDisplayBaseHandler::EnterUltraWorld() const {
    auto& worlds = MainGameBackgroundMgr::Instance();
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        CharacterControl* const body = BodyOf(attack.from);
        if (!body || !body->AttackAnimMgr().CanAttack()) continue;
        for (const BattleDisplayATK& one : attack.atkList) {
            if (!one.skill->isUltra) continue;
            worlds.ActiveUltraEnv(one.skill->ultraBgID, body->GetNode().transform.WorldPosition());
            if (!worlds.GetUltraEnv()) continue;
            body->ForgetDamage();
            const SkillSoundEffect& sound = one.skill->ultraSE;
            SoundManager::Instance().PlaySoundEffect(sound.soundID, sound.soundDelay);
            return body;
        }
    }
    return nullptr;
}

void SkillAttackDisplayBaseHandler::AnimEvent_OnHit(CharacterControl& charControl) {
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        if (attack.from == charControl.CharacterModelData()) return Show(attack);
    }
}

void SkillAttackDisplayBaseHandler::Show(const BattleDisplayATKDescript& attack) {
    if (std::erase(hitless, attack.from->BattleUID()) == 0) return;
    LookAtBlow();
    for (const BattleDisplayATK& atk : attack.atkList) {
        for (const BattleDisplayATKChar& target : atk.to) {
            ShowDamageDisplay(target.ruvo, target.change, true);
            ShowBuffDisplay(target.ruvo, target.change);
        }
        ShowDamageDisplay(attack.from, atk.fromAttr, false);
        ShowBuffDisplay(attack.from, atk.fromAttr);
    }
}

// What changes for a creature

CharacterControl* SkillAttackDisplayBaseHandler::BodyOf(const ZeqCharacter* character) {
    return character ? ZeqCharacter3DManager::Instance().GetCharacter(*character) : nullptr;
}

void SkillAttackDisplayBaseHandler::ShowDamageDisplay(ZeqCharacter* character,
                                                      const BattleDisplayATKChange& change,
                                                      bool playHurtAnim) {
    if (!character) return;
    if (CharacterGUI* const bars = playbackMgr.MgrCharGUI()) {
        bars->ChangeHpBarValue(*character, change.oldHP - change.newHP);
    }
    CharacterControl* const body = BodyOf(character);
    if (!body) return;
    if (change.newHP <= 0 && character->IsDead()) body->OnBeaten();
    if (change.damage.empty()) return;
    for (const DamageData& hit : change.damage) body->ShowDamage(hit);
    if (!playHurtAnim) return;
    const bool isHit = !change.damage[0].IsGuarded();
    if (!isHit) body->OnMiss();
    if (attackerAnimData) body->GetHurt(attackerAnimData, isHit);
}

void SkillAttackDisplayBaseHandler::ShowBuffDisplay(ZeqCharacter* character,
                                                    const BattleDisplayATKChange& change) {
    if (!character) return;
    for (const BattleDisplayBuff& buff : change.buffList) {
        if (CharacterGUI* const bars = playbackMgr.MgrCharGUI()) {
            bars->AddOrUpdateBuffDisplay(*character, buff);
        }
        ZeqCharacter3DManager::Instance().OnBuffChange(*character, buff);
    }
}

void SkillAttackDisplayBaseHandler::ShowChange(const BattleDisplayATKChar& changed) {
    ShowBuffDisplay(changed.ruvo, changed.change);
    ShowDamageDisplay(changed.ruvo, changed.change, false);
}

}  // namespace ruvo
