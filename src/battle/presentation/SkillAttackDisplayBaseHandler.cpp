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

// Participants

void SkillAttackDisplayBaseHandler::StartWithParticipants(
    const std::vector<CharacterControl*>& participants, const std::function<void()>& start) {
    animatingChar.assign(participants.begin(), participants.end());
    isStarting = true;
    start();
    isStarting = false;
    FinishIfDone();
}

void SkillAttackDisplayBaseHandler::FinishIfDone() {
    if (isStarting || !animatingChar.empty()) return;
    const double left = earliestEndTime - Service<host::Clock>().Time();
    if (left <= 0) return Finish();
    endDelayTween =
        host::Play(host::Pause(*this, static_cast<float>(left)).Then([this] { Finish(); }));
}

void SkillAttackDisplayBaseHandler::DelayEndForHit() {
    constexpr double seconds = 0.6;
    if (!isStarting) earliestEndTime = Service<host::Clock>().Time() + seconds;
}

void SkillAttackDisplayBaseHandler::OnAnimationEnd(CharacterControl& charControl) {
    const auto found = std::ranges::find(animatingChar, host::Ref(&charControl));
    if (found == animatingChar.end()) return;
    animatingChar.erase(found);
    // Shows the result even if the attack was interrupted before the hit.
    AnimEvent_OnHit(charControl);
    FinishIfDone();
}

void SkillAttackDisplayBaseHandler::SkipToEnd() {
    isStarting = true;
    for (const auto& body : std::exchange(animatingChar, {})) {
        if (body) body->AttackAnimMgr().ResetAnim();
    }
    for (const BattleDisplayATKDescript& attack : currentData.attacks) Show(attack);
    isStarting = false;
    Finish();
}

void SkillAttackDisplayBaseHandler::Finish() {
    endDelayTween.Stop();
    animatingChar.clear();
    pendingAttackerUids.clear();
    attackerAnimData = nullptr;
    if (auto* const backgroundMgr = MainGameBackgroundMgr::TryGetInstance()) {
        backgroundMgr->DeactiveCurrentUltraEnv();
    }
    SkillDisplayBaseHandler::Finish();
}

// Attacks

void SkillAttackDisplayBaseHandler::StartAttacks() {
    std::vector<CharacterControl*> bodies;
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        pendingAttackerUids.push_back(attack.from->BattleUID());
        if (CharacterControl* const body = GetBody(attack.from)) bodies.push_back(body);
    }
    StartWithParticipants(bodies, [this] {
        const CharacterControl* const ultraAttacker = EnterUltraEnvironment();
        AttackParticipants participants;
        participants.hasFollowUp = currentData.hasFollowUpSkills;
        for (const BattleDisplayATKDescript& attack : currentData.attacks) {
            playbackMgr.SetLogDetail(DebugLogBattleDisplayATKDescript(attack));
            CharacterControl* const body = GetBody(attack.from);
            const bool hasTarget = !attack.attacks.empty() && !attack.attacks[0].targets.empty();
            if (hasTarget && body && StartPlayAnim(attack)) {
                const auto* const handler = body->AttackAnimMgr().CurrentAnimHandler();
                participants.attackers.push_back(
                    {body, handler->StrikePosition(), GetBody(attack.attacks[0].targets[0].ruvo)});
                for (const BattleDisplayATK& skillAttack : attack.attacks) {
                    for (const BattleDisplayATKChar& target : skillAttack.targets) {
                        if (auto* const targetBody = GetBody(target.ruvo))
                            participants.targets.push_back(targetBody);
                    }
                }
                continue;
            }
            Show(attack);
            if (body) OnAnimationEnd(*body);
        }
        auto* const camera = CameraMotionMgr::TryGetInstance();
        if (!camera || participants.attackers.empty()) return;
        ultraAttacker ? camera->PlayUltraClip(*ultraAttacker, std::move(participants))
                      : camera->PlayAttackClip(std::move(participants));
    });
}

const CharacterControl* SkillAttackDisplayBaseHandler::EnterUltraEnvironment() const {
    auto& backgroundMgr = MainGameBackgroundMgr::Instance();
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        CharacterControl* const body = GetBody(attack.from);
        if (!body || !body->AttackAnimMgr().CanAnimateAttacks()) continue;
        for (const BattleDisplayATK& skillAttack : attack.attacks) {
            if (!skillAttack.skill->isUltra) continue;
            backgroundMgr.ActiveUltraEnv(skillAttack.skill->ultraBgID,
                                         body->GetNode().transform.WorldPosition());
            if (!backgroundMgr.GetUltraEnv()) continue;
            body->ClearDamageQueue();
            const SkillSoundEffect& sound = skillAttack.skill->ultraSE;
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
    if (std::erase(pendingAttackerUids, attack.from->BattleUID()) == 0) return;
    DelayEndForHit();
    for (const BattleDisplayATK& skillAttack : attack.attacks) {
        for (const BattleDisplayATKChar& target : skillAttack.targets) {
            ShowDamageDisplay(target.ruvo, target.change, true);
            ShowBuffDisplay(target.ruvo, target.change);
        }
        ShowDamageDisplay(attack.from, skillAttack.attackerChange, false);
        ShowBuffDisplay(attack.from, skillAttack.attackerChange);
    }
}

// Changes to a creature

CharacterControl* SkillAttackDisplayBaseHandler::GetBody(const ZeqCharacter* character) {
    return character ? ZeqCharacter3DManager::Instance().GetCharacter(*character) : nullptr;
}

void SkillAttackDisplayBaseHandler::ShowDamageDisplay(ZeqCharacter* character,
                                                      const BattleDisplayATKChange& change,
                                                      bool playHurtAnim) {
    if (!character) return;
    if (CharacterGUI* const characterGui = playbackMgr.MgrCharGUI()) {
        characterGui->ChangeHpBarValue(*character, change.oldHP - change.newHP);
    }
    CharacterControl* const body = GetBody(character);
    if (!body) return;
    if (change.newHP <= 0 && character->IsDead()) body->OnDefeated();
    if (change.damage.empty()) return;
    for (const DamageData& damageData : change.damage) body->ShowDamage(damageData);
    if (!playHurtAnim) return;
    const bool isHit = !change.damage[0].IsMiss();
    if (!isHit) body->OnMiss();
    if (attackerAnimData) body->GetHurt(attackerAnimData, isHit);
}

void SkillAttackDisplayBaseHandler::ShowBuffDisplay(ZeqCharacter* character,
                                                    const BattleDisplayATKChange& change) {
    if (!character) return;
    for (const BattleDisplayBuff& buff : change.buffList) {
        if (CharacterGUI* const characterGui = playbackMgr.MgrCharGUI()) {
            characterGui->AddOrUpdateBuffDisplay(*character, buff);
        }
        ZeqCharacter3DManager::Instance().UpdateBuffEffect(*character, buff);
    }
}

void SkillAttackDisplayBaseHandler::ShowCharacterChange(const BattleDisplayATKChar& changed) {
    ShowBuffDisplay(changed.ruvo, changed.change);
    ShowDamageDisplay(changed.ruvo, changed.change, false);
}

}  // namespace ruvo
