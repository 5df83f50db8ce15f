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
    const ZeqCharacter& to = *attack.atkList[0].to[0].ruvo;
    attackerAnimData = SelectAnimation(from, to, static_cast<int32_t>(attack.atkList.size()));
    return attackerAnimData && from.AttackAnimMgr().PlayAttackAnim(*attackerAnimData, to, *this);
}

const RuvoAnimStaticData* SkillDisplaySingleHandler::SelectAnimation(const CharacterControl& from,
                                                                     const ZeqCharacter& to,
                                                                     int32_t skillCount) const {
    const int32_t species = from.CharacterModelData()->PetID();
    const RuvoAnimStaticData* const row = Data().GetRuvoAnimDataBySkillCount(species, skillCount);
    if (!row || row->IsRanged() || !MustUseRangedAttack(from, to)) return row;
    return Data().GetRuvoAnimDataAnimType(species, SkillAnimType::Ranged);
}

bool SkillDisplaySingleHandler::MustUseRangedAttack(const CharacterControl& from,
                                                    const ZeqCharacter& to) const {
    return std::ranges::any_of(animatingChar, [&](const host::Ref<CharacterControl>& other) {
        const auto* const attack = other ? other->AttackAnimMgr().CurrentAnimHandler() : nullptr;
        const auto* const row = attack ? attack->CachedAnimData() : nullptr;
        if (!row || row->IsRanged()) return false;
        const ZeqCharacter* const runner = other->CharacterModelData();
        return runner == &to || runner->targetManager.GetTarget() == from.CharacterModelData();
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
               .PlayAttackAnim(*attackerAnimData, *attack.atkList[0].to[0].ruvo, *this);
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
                if (auto* const body = GetBody(info.to.ruvo)) participants.targets.push_back(body);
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
            const bool isOver = state == AnimatorState::OnStateExit && anim == useBuffAnim;
            if (self && isOver) self->OnAnimationEnd(charControl);
        });
}

void SkillDisplayBuffHandler::ChangeBuffDisplay(const BattleDisplayBuffDescript& record) {
    for (const BattleDisplayBuffInfo& info : record.record) ShowChange(info.to);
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
            constexpr Vector3 middle{0, 2, 0};
            constexpr Vector2 cloud{2.6f, 2.2f};
            camera->SetExtraBounds(ObjectBounds{center.transform.WorldPosition() + middle, cloud});
            camera->ReturnToNormalClip();
        }
        if (animatingChar.empty()) ShowAllDamage();
    });
}

void SkillDisplayFeverHandler::End() {
    ShowAllDamage();
    SkillAttackDisplayBaseHandler::End();
}

void SkillDisplayFeverHandler::AnimEvent_OnHit(CharacterControl&) {
    ShowAllDamage();
}

void SkillDisplayFeverHandler::ShowAllDamage() {
    if (std::exchange(isShowedDamage, true)) return;
    DelayEndForHit();
    for (const BattleDisplayATKChar& changed : currentData.changes) {
        playbackMgr.SetLogDetail(DebugLogBattleDisplayFeverDescript(changed));
        ShowChange(changed);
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
    const auto cast = [&](const char* path, const CharacterControl& fighter) {
        // The faces are optional in the template.
        const host::Node* const face = effSmoke->GetNode().Find(path);
        if (!face) return;
        face->Get<host::SpriteRenderer>()->SetSprite(
            Def::GetBattleRuvoIcon(fighter.CharacterModelData()->PetID()));
    };
    if (!fighters.empty()) {
        cast("Cloud/Front/Fighter0/It", *fighters.front());
        cast("Cloud/Front/Fighter1/It", *fighters.back());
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
        ShowChange(changed);
    }
    playbackMgr.SetLogDetail("<color=#8822ffff>~~~~~~~~~~~ Action End ~~~~~~~~~~</color>");
    SyncCharDisplay();
    Finish();
}

void SkillDisplayActionEndHandler::SyncCharDisplay() {
    CharacterGUI* const bars = playbackMgr.MgrCharGUI();
    if (!bars) return;
    for (const auto* team : playbackMgr.GetBattle().Teams()) {
        for (const ZeqCharacter* character : team->AllCharacters()) {
            bars->ChangeHpBarValue(*character);
        }
    }
}

void SkillDisplayRoundEndHandler::Play(BattleDisplayDetailData data) {
    SkillDisplayBaseHandler::Play(std::move(data));
    for (const BattleDisplayATKChar& changed : currentData.changes) {
        playbackMgr.SetLogDetail(DebugLogBattleDisplayRoundEndDescript(changed));
        ShowChange(changed);
    }
    playbackMgr.SetLogDetail("<color=#8888ffff>~~~~~~~~~~~ Round End ~~~~~~~~~~</color>");
    Finish();
}

}  // namespace ruvo
