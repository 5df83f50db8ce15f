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
    const double left = earliestEnd - Service<host::Clock>().Time();
    if (left <= 0) return Finish();
    endDelay = host::Play(host::Pause(*this, static_cast<float>(left)).Then([this] { Finish(); }));
}

void SkillAttackDisplayBaseHandler::DelayEndForHit() {
    constexpr double seconds = 0.6;
    if (!isStarting) earliestEnd = Service<host::Clock>().Time() + seconds;
}

void SkillAttackDisplayBaseHandler::OnAnimationEnd(CharacterControl& charControl) {
    const auto found = std::ranges::find(animatingChar, host::Ref(&charControl));
    if (found == animatingChar.end()) return;
    animatingChar.erase(found);
    // Shows the result even if the attack was interrupted before the hit.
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
    endDelay.Stop();
    animatingChar.clear();
    pendingHits.clear();
    attackerAnimData = nullptr;
    if (auto* const worlds = MainGameBackgroundMgr::TryGetInstance()) {
        worlds->DeactiveCurrentUltraEnv();
    }
    SkillDisplayBaseHandler::Finish();
}

// Attacks

void SkillAttackDisplayBaseHandler::StartAttacks() {
    std::vector<CharacterControl*> bodies;
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        pendingHits.push_back(attack.from->BattleUID());
        if (CharacterControl* const body = GetBody(attack.from)) bodies.push_back(body);
    }
    StartWithParticipants(bodies, [this] {
        const CharacterControl* const ultraAttacker = EnterUltraEnvironment();
        AttackParticipants participants;
        participants.hasFollowUp = currentData.hasFollowUp;
        for (const BattleDisplayATKDescript& attack : currentData.attacks) {
            playbackMgr.SetLogDetail(DebugLogBattleDisplayATKDescript(attack));
            CharacterControl* const body = GetBody(attack.from);
            const bool hasTarget = !attack.atkList.empty() && !attack.atkList[0].to.empty();
            if (hasTarget && body && StartPlayAnim(attack)) {
                const auto* const handler = body->AttackAnimMgr().CurrentAnimHandler();
                participants.attackers.push_back(
                    {body, handler->StrikePosition(), GetBody(attack.atkList[0].to[0].ruvo)});
                for (const BattleDisplayATK& one : attack.atkList) {
                    for (const BattleDisplayATKChar& target : one.to) {
                        if (auto* const hit = GetBody(target.ruvo))
                            participants.targets.push_back(hit);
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
    auto& worlds = MainGameBackgroundMgr::Instance();
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        CharacterControl* const body = GetBody(attack.from);
        if (!body || !body->AttackAnimMgr().CanAnimateAttacks()) continue;
        for (const BattleDisplayATK& one : attack.atkList) {
            if (!one.skill->isUltra) continue;
            worlds.ActiveUltraEnv(one.skill->ultraBgID, body->GetNode().transform.WorldPosition());
            if (!worlds.GetUltraEnv()) continue;
            body->ClearDamageQueue();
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
    if (std::erase(pendingHits, attack.from->BattleUID()) == 0) return;
    DelayEndForHit();
    for (const BattleDisplayATK& atk : attack.atkList) {
        for (const BattleDisplayATKChar& target : atk.to) {
            ShowDamageDisplay(target.ruvo, target.change, true);
            ShowBuffDisplay(target.ruvo, target.change);
        }
        ShowDamageDisplay(attack.from, atk.fromAttr, false);
        ShowBuffDisplay(attack.from, atk.fromAttr);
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
    if (CharacterGUI* const bars = playbackMgr.MgrCharGUI()) {
        bars->ChangeHpBarValue(*character, change.oldHP - change.newHP);
    }
    CharacterControl* const body = GetBody(character);
    if (!body) return;
    if (change.newHP <= 0 && character->IsDead()) body->OnDefeated();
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
