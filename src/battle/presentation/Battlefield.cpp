#include "battle/presentation/Battlefield.h"

#include <algorithm>

#include "battle/presentation/BattleSkillEffectMgr.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "battle/presentation/MovementCurve.h"
#include "battle/presentation/ParticleMgr.h"
#include "battle/presentation/RangedObjectMgr.h"
#include "creatures/model/Team.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Skills.h"
#include "host/objects/Templates.h"

namespace ruvo {

namespace {

CharacterControl* GetBody(const ZeqCharacter& character) {
    return ZeqCharacter3DManager::Instance().GetCharacter(character);
}

/// Returns the scale for the distances between the fighters. Small creatures are placed closer
/// together to make them easier to see.
float GetFormationScale(const Battle& battle) {
    int32_t largest = 0;
    for (const auto* team : battle.Teams()) {
        for (const ZeqCharacter* character : team->GetBothCharacters()) {
            largest = std::max(largest, static_cast<int32_t>(character->BodySize()));
        }
    }
    constexpr float minScale = 0.76f, scalePerSize = 0.08f;
    return minScale + scalePerSize * static_cast<float>(largest);
}

}  // namespace

void Battlefield::OnCreated() {
    host::Node& node = GetNode();
    node.Add<ZeqCharacter3DManager>();
    node.Add<MainGameBackgroundMgr>();
    node.Add<ParticleMgr>();
    node.Add<RangedObjectMgr>();
    node.Add<BezierCurveMgr>();
    node.Add<BattleSkillEffectMgr>();
    playbackMgr = &node.Add<BattleSkillPlaybackMgr>();
    host::CreateFromTemplate("Prefab/Battle/BattleCamera", &node);
}

void Battlefield::Init(Battle& value, int32_t backgroundId) {
    battle = &value;
    auto& bodies = ZeqCharacter3DManager::Instance();
    positionHandler->ScaleFormation(GetFormationScale(value));
    bodies.Init(*positionHandler);
    playbackMgr->Init(value, *positionHandler);
    MainGameBackgroundMgr::Instance().Init(backgroundId);
    BattleSkillEffectMgr::Instance().Init(bodies);
    for (const auto* team : battle->Teams()) {
        for (ZeqCharacter* character : team->AllCharacters()) {
            bodies.CreateCharacter3D(character->ModelName(), *character);
        }
    }
    PreloadAllRuvoSkillAssets();

    auto& camera = CameraMotionMgr::Instance();
    camera.Init(bodies);
    Listen(camera.OnGameInReadyStatus, [this](Def::TeamSide side) {
        for (const ZeqCharacter* character : battle->GetTeam(side).AllCharacters()) {
            if (CharacterControl* const body = GetBody(*character)) body->OnReadyStart();
        }
    });
}

void Battlefield::PreloadAllRuvoSkillAssets() const {
    for (const ZeqCharacter* character : battle->selfTeam.AllCharacters()) {
        PreloadRuvoSkillAssets(*character);
    }
    for (const ZeqCharacter* character : battle->enemyTeam.GetBothCharacters()) {
        PreloadRuvoSkillAssets(*character);
    }
    ParticleMgr::Instance().PreloadParticle(Def::GuardParticleID, 3);
}

void Battlefield::PreloadRuvoSkillAssets(const ZeqCharacter& character) const {
    constexpr int32_t count = 3;
    auto& particleMgr = ParticleMgr::Instance();
    for (const RuvoSkillData* skill : character.GetSkills()) {
        const int32_t effect = skill->SkillType().effectID;
        if (effect > 0) particleMgr.PreloadParticle(effect, count);
        if (skill->isUltra) {
            MainGameBackgroundMgr::Instance().PreloadUltraBackground(skill->ultraBgID);
        }
    }
    for (const RuvoAnimStaticData* animData : battle->data.GetRuvoAnimData(character.PetID())) {
        for (const auto& [eventKey, object] : animData->effectList) {
            if (object.objType == Def::SkillObjectType::Effect) {
                particleMgr.PreloadParticle(object.objectId, count);
            } else if (object.objType == Def::SkillObjectType::KillableObject) {
                RangedObjectMgr::Instance().PreloadObject(object.objectId);
            }
        }
    }
}

// Camera and banner

void Battlefield::PlayGameStartClip(Callback onEnd) {
    CameraMotionMgr::Instance().PlayGameStartClip(std::move(onEnd));
}

void Battlefield::PlayGameNormalClip() {
    CameraMotionMgr::Instance().ReturnToNormalClip();
}

void Battlefield::PlayGameEndClip(Callback onEnd) {
    CameraMotionMgr::Instance().PlayGameEndClip([onEnd = std::move(onEnd)](BaseCameraClip&) {
        CameraMotionMgr::Instance().OnEndGame();
        onEnd();
    });
}

void Battlefield::PlayBanner(BattleBanner type, Callback onEnd) {
    if (!banner) return onEnd();
    banner->PlayAnimation(type, battle->currentRound, std::move(onEnd));
}

// Steps and creatures

void Battlefield::Play(BattleDisplayDetailData record, Callback onEnd) {
    playbackMgr->PlaySkillAnimation(std::move(record), std::move(onEnd));
}

void Battlefield::PlayEntrance(ZeqCharacter& character) {
    auto* const body =
        ZeqCharacter3DManager::Instance().CreateCharacter3D(character.ModelName(), character);
    if (!body) return;
    const host::Node& groundLocator = body->GetLocator(Def::CharacterLocator::Ground);
    ParticleMgr::Instance().PlaceParticle(Def::SpawnParticleID,
                                          groundLocator.transform.WorldPosition(), nullptr, 0);
}

void Battlefield::PlayDead(ZeqCharacter& character) {
    if (CharacterControl* const body = GetBody(character)) body->Dead();
}

void Battlefield::FadeOut(ZeqCharacter& character, Callback onEnd) {
    CharacterControl* const body = GetBody(character);
    if (!body) return onEnd();
    body->Dead();
    body->SetAllowDestroy([onEnd = std::move(onEnd)](CharacterControl&) {
        ZeqCharacter3DManager::Instance().CleanUpHideCharacter();
        onEnd();
    });
}

void Battlefield::Resurrect(ZeqCharacter& character) {
    CharacterControl* const body = GetBody(character);
    body ? body->OnResurrect() : PlayEntrance(character);
}

void Battlefield::PlayWinAnimation(ZeqCharacter& character) {
    CharacterControl* const body = GetBody(character);
    if (!body || body->AnimatControl().PlayingAnimation() == Def::AnimatType::Win) return;
    body->AnimatControl().PlayAnimation(Def::AnimatType::Win, true);
}

void Battlefield::OnGameEnd() {
    playbackMgr->Stop();
    RangedObjectMgr::Instance().ClearOnSceneObject();
    if (banner) banner->reset();
}

}  // namespace ruvo
