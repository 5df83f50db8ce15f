#include "battle/presentation/SkillAttackDisplayBaseHandler.h"

#include <algorithm>

#include "battle/presentation/BattleSkillPlaybackMgr.h"
#include "battle/presentation/SkillDisplayTrace.h"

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
    if (!isStarting && animatingChar.empty()) Finish();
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
    animatingChar.clear();
    hitless.clear();
    attackerAnimData = nullptr;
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
        for (const BattleDisplayATKDescript& attack : currentData.attacks) {
            playbackMgr.SetLogDetail(DebugLogBattleDisplayATKDescript(attack));
            const bool hasTarget = !attack.atkList.empty() && !attack.atkList[0].to.empty();
            if (hasTarget && BodyOf(attack.from) && StartPlayAnim(attack)) continue;
            Show(attack);
            if (CharacterControl* const body = BodyOf(attack.from)) OnAnimationEnd(*body);
        }
    });
}

void SkillAttackDisplayBaseHandler::AnimEvent_OnHit(CharacterControl& charControl) {
    for (const BattleDisplayATKDescript& attack : currentData.attacks) {
        if (attack.from == charControl.CharacterModelData()) return Show(attack);
    }
}

void SkillAttackDisplayBaseHandler::Show(const BattleDisplayATKDescript& attack) {
    if (std::erase(hitless, attack.from->BattleUID()) == 0) return;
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
    if (!body || change.damage.empty()) return;
    for (const DamageData& hit : change.damage) body->ShowDamage(hit);
    if (playHurtAnim && attackerAnimData) body->GetHurt(attackerAnimData, change.damage[0].isHit);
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
