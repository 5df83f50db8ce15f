#include "battle/presentation/SkillDisplayHandlers.h"

#include <algorithm>

#include "battle/presentation/BattleSkillPlaybackMgr.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/SkillDisplayTrace.h"
#include "creatures/model/Team.h"
#include "definitions/Icons.h"
#include "host/objects/Templates.h"
#include "host/render/SpriteRenderer.h"
#include "ui/resources/SoundManager.h"

namespace ruvo {

using Def::SkillAnimType;

namespace {

const StaticDataContainer& Data() {
    return Service<StaticDataContainer>();
}

void PlayAttackClip(AttackParticipants participants) {
    auto* const camera = CameraMotionMgr::TryGetInstance();
    const bool isEmpty = participants.attackers.empty() && participants.targets.empty();
    if (camera && !isEmpty) camera->PlayAttackClip(std::move(participants));
}

}  // namespace

// Attacks on single creatures

void SkillDisplaySingleHandler::Play(BattleDisplayDetailData data) {
    SkillDisplayBaseHandler::Play(std::move(data));
    StartAttacks();
}

bool SkillDisplaySingleHandler::StartPlayAnim(const BattleDisplayATKDescript& attack) {
    CharacterControl& from = *GetBody(attack.from);
    const ZeqCharacter& target = *attack.attacks[0].targets[0].ruvo;
    attackerAnimData = SelectAnimation(from, target, static_cast<int32_t>(attack.attacks.size()));
    return attackerAnimData &&
           from.AttackAnimMgr().PlayAttackAnim(*attackerAnimData, target, *this);
}

const RuvoAnimStaticData* SkillDisplaySingleHandler::SelectAnimation(const CharacterControl& from,
                                                                     const ZeqCharacter& target,
                                                                     int32_t skillCount) const {
    const int32_t species = from.CharacterModelData()->PetID();
    const RuvoAnimStaticData* const animData =
        Data().GetRuvoAnimDataBySkillCount(species, skillCount);
    if (!animData || animData->IsRanged() || !MustUseRangedAttack(from, target)) return animData;
    return Data().GetRuvoAnimDataAnimType(species, SkillAnimType::Ranged);
}

bool SkillDisplaySingleHandler::MustUseRangedAttack(const CharacterControl& from,
                                                    const ZeqCharacter& target) const {
    return std::ranges::any_of(animatingChar, [&](const host::Ref<CharacterControl>& other) {
        const auto* const attackHandler =
            other ? other->AttackAnimMgr().CurrentAnimHandler() : nullptr;
        const auto* const animData = attackHandler ? attackHandler->CachedAnimData() : nullptr;
        if (!animData || animData->IsRanged()) return false;
        const ZeqCharacter* const attacker = other->CharacterModelData();
        return attacker == &target ||
               attacker->targetManager.GetTarget() == from.CharacterModelData();
    });
}

// Attacks on a whole team

void SkillDisplayAOEHandler::Play(BattleDisplayDetailData data) {
    SkillDisplayBaseHandler::Play(std::move(data));
    StartAttacks();
}

bool SkillDisplayAOEHandler::StartPlayAnim(const BattleDisplayATKDescript& attack) {
    attackerAnimData =
        Data().GetRuvoAnimDataAnimType(attack.from->PetID(), SkillAnimType::RangedAOE);
    return attackerAnimData &&
           GetBody(attack.from)
               ->AttackAnimMgr()
               .PlayAttackAnim(*attackerAnimData, *attack.attacks[0].targets[0].ruvo, *this);
}

// Buffs

void SkillDisplayBuffHandler::Play(BattleDisplayDetailData data) {
    SkillDisplayBaseHandler::Play(std::move(data));
    std::vector<CharacterControl*> casters;
    for (const BattleDisplayBuffDescript& buff : currentData.buffs) {
        CharacterControl* const caster = GetBody(buff.from);
        if (caster && !caster->IsDead()) casters.push_back(caster);
    }
    StartWithParticipants(casters, [&] {
        for (const BattleDisplayBuffDescript& buff : currentData.buffs) {
            playbackMgr.SetLogDetail(DebugLogBattleDisplayBuffDescript(buff));
            ChangeBuffDisplay(buff);
        }
        AttackParticipants participants;
        for (CharacterControl* caster : casters) {
            PlayAnimation(*caster);
            participants.attackers.push_back({caster, std::nullopt});
        }
        for (const BattleDisplayBuffDescript& buff : currentData.buffs) {
            for (const BattleDisplayBuffInfo& info : buff.record) {
                if (auto* const body = GetBody(info.target.ruvo))
                    participants.targets.push_back(body);
            }
        }
        participants.isSpell = !casters.empty();
        PlayAttackClip(std::move(participants));
    });
}

void SkillDisplayBuffHandler::PlayAnimation(CharacterControl& caster) {
    caster.PlayOnceAnimationWithCallback(
        useBuffAnim, [self = host::Ref(this)](CharacterControl& charControl, AnimatorState state,
                                              Def::AnimatType anim) {
            const bool hasEnded = state == AnimatorState::OnStateExit && anim == useBuffAnim;
            if (self && hasEnded) self->OnAnimationEnd(charControl);
        });
}

void SkillDisplayBuffHandler::ChangeBuffDisplay(const BattleDisplayBuffDescript& record) {
    for (const BattleDisplayBuffInfo& info : record.record) ShowCharacterChange(info.target);
}

// Fevers

void SkillDisplayFeverHandler::Play(BattleDisplayDetailData data) {
    SkillDisplayBaseHandler::Play(std::move(data));
    isShowedDamage = false;
    if (currentData.changes.empty()) return Finish();
    std::vector<CharacterControl*> runners;
    for (const auto* team : playbackMgr.GetBattle().Teams()) {
        for (const ZeqCharacter* character : team->AllCharacters()) {
            CharacterControl* const body = GetBody(character);
            if (body && !body->IsDead()) runners.push_back(body);
        }
    }
    StartSmokeEffect(runners);
    StartWithParticipants(runners, [&] {
        host::Node& center = playbackMgr.FeverCenterPoint();
        for (CharacterControl* runner : runners) {
            if (!runner->AttackAnimMgr().PlayFeverAttackAnim(center, *this)) {
                OnAnimationEnd(*runner);
            }
        }
        // A close-up would show nothing but smoke.
        if (auto* const camera = CameraMotionMgr::TryGetInstance()) {
            // The cloud is taller than most of the creatures in it.
            constexpr Vector3 cloudOffset{0, 2, 0};
            constexpr Vector2 cloudHalfSize{2.6f, 2.2f};
            camera->SetExtraBounds(
                ObjectBounds{center.transform.WorldPosition() + cloudOffset, cloudHalfSize});
            camera->ReturnToNormalClip();
        }
        if (animatingChar.empty()) ShowAllDamage();
    });
}

void SkillDisplayFeverHandler::SkipToEnd() {
    ShowAllDamage();
    SkillAttackDisplayBaseHandler::SkipToEnd();
}

void SkillDisplayFeverHandler::AnimEvent_OnHit(CharacterControl&) {
    ShowAllDamage();
}

void SkillDisplayFeverHandler::ShowAllDamage() {
    if (std::exchange(isShowedDamage, true)) return;
    DelayEndForHit();
    for (const BattleDisplayATKChar& changed : currentData.changes) {
        playbackMgr.SetLogDetail(DebugLogBattleDisplayFeverDescript(changed));
        ShowCharacterChange(changed);
    }
    StopSmokeEffect();
}

void SkillDisplayFeverHandler::StartSmokeEffect(const std::vector<CharacterControl*>& fighters) {
    if (!effSmoke) {
        effSmoke = host::CreateFromTemplate("Prefab/effect/StaticEffect/eff_BattleFeverSmoke",
                                            &playbackMgr.FeverCenterPoint())
                       .Get<host::Animator>();
    }
    // Shows the faces of two fighters, one from each side, looking out of the cloud.
    const auto setFace = [&](const char* path, const CharacterControl& fighter) {
        // The faces are optional in the template.
        const host::Node* const face = effSmoke->GetNode().Find(path);
        if (!face) return;
        face->Get<host::SpriteRenderer>()->SetSprite(
            Def::GetBattleRuvoIcon(fighter.CharacterModelData()->PetID()));
    };
    if (!fighters.empty()) {
        setFace("Cloud/Front/Fighter0/It", *fighters.front());
        setFace("Cloud/Front/Fighter1/It", *fighters.back());
    }
    effSmoke->SetTrigger("Fight");
    SoundManager::Instance().PlaySoundEffect(Def::SoundID::Fever_Fight);
}

void SkillDisplayFeverHandler::StopSmokeEffect() {
    if (effSmoke) effSmoke->SetTrigger("Burst");
    if (auto* const camera = CameraMotionMgr::TryGetInstance()) camera->SetExtraBounds({});
}

// End of an action or round

void SkillDisplayActionEndHandler::Play(BattleDisplayDetailData data) {
    SkillDisplayBaseHandler::Play(std::move(data));
    for (const BattleDisplayATKChar& changed : currentData.changes) {
        playbackMgr.SetLogDetail(DebugLogBattleDisplayATKChar(changed));
        ShowCharacterChange(changed);
    }
    playbackMgr.SetLogDetail("<color=#8822ffff>~~~~~~~~~~~ Action End ~~~~~~~~~~</color>");
    SyncCharDisplay();
    Finish();
}

void SkillDisplayActionEndHandler::SyncCharDisplay() {
    CharacterGUI* const characterGui = playbackMgr.MgrCharGUI();
    if (!characterGui) return;
    for (const auto* team : playbackMgr.GetBattle().Teams()) {
        for (const ZeqCharacter* character : team->AllCharacters()) {
            characterGui->ChangeHpBarValue(*character);
        }
    }
}

void SkillDisplayRoundEndHandler::Play(BattleDisplayDetailData data) {
    SkillDisplayBaseHandler::Play(std::move(data));
    for (const BattleDisplayATKChar& changed : currentData.changes) {
        playbackMgr.SetLogDetail(DebugLogBattleDisplayRoundEndDescript(changed));
        ShowCharacterChange(changed);
    }
    playbackMgr.SetLogDetail("<color=#8888ffff>~~~~~~~~~~~ Round End ~~~~~~~~~~</color>");
    Finish();
}

}  // namespace ruvo
