#include "battle/presentation/CameraMotionMgr.h"

#include <glm/gtc/quaternion.hpp>

#include "battle/rules/flow/MainGameMgr.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Battles.h"
#include "host/Random.h"
#include "host/time/Clock.h"

namespace ruvo {

void CameraMotionMgr::Init(IBodyRegistry& value) {
    bodyRegistry = &value;
    PlayCameraMotion(*gameStartClip, false);
}

void CameraMotionMgr::OnFrame() {
    const MainGameMgr* const battle = MainGameMgr::TryGetInstance();
    if (battle && battle->IsPause()) return;

    host::Transform& rig = camGroup->transform;
    const Vector3 previousPosition = rig.WorldPosition();
    const host::Quaternion previousRotation = rig.WorldRotation();
    SnapToClip();
    if (!lerpCam) return;
    constexpr float LERP_SPEED = 1.5f;
    const float step = Service<host::Clock>().DeltaTime() * LERP_SPEED;
    lerpTime += step;
    lerpCam = lerpTime < 1;
    if (!lerpCam) return;
    // Interpolates over the remaining distance, so that the camera arrives exactly when the
    // transition ends.
    const float fraction = step / (1 - lerpTime + step);
    rig.SetWorldPosition(glm::mix(previousPosition, rig.WorldPosition(), fraction));
    rig.SetWorldRotation(glm::slerp(previousRotation, rig.WorldRotation(), fraction));
}

void CameraMotionMgr::SnapToClip() {
    const host::Node* const position =
        currentCamClip ? currentCamClip->CameraPositionTarget() : nullptr;
    if (!position) return;
    currentCamClip->FrameSubjects();
    host::Transform& rig = camGroup->transform;
    const Vector3 targetPosition = position->transform.WorldPosition();
    rig.SetWorldPosition(targetPosition);
    if (const host::Node* const lookAt = currentCamClip->CameraLookAtTarget()) {
        rig.LookAlong(lookAt->transform.WorldPosition() - targetPosition);
    } else {
        rig.SetWorldRotation(position->transform.WorldRotation());
    }
}

void CameraMotionMgr::PlayCameraMotion(BaseCameraClip& clip, bool lerp) {
    if (currentCamClip && currentCamClip->IsPlaying()) currentCamClip->Stop();
    currentCamClip = &clip;
    clip.Play();
    lerpCam = lerp;
    lerpTime = 0;
}

void CameraMotionMgr::PlayGameStartClip(std::function<void()> onEnd) {
    PlayCameraMotion(*gameStartClip, false);
    onOpeningEnd = std::move(onEnd);
}

void CameraMotionMgr::OnOpeningEnd() {
    PlayCameraMotion(*normalClip, true);
    const auto callback = std::exchange(onOpeningEnd, nullptr);
    if (callback) callback();
}

void CameraMotionMgr::PlayGameNormalClip() {
    PlayCameraMotion(*normalClip, false);
    SnapToClip();
}

void CameraMotionMgr::ReturnToNormalClip() {
    if (currentCamClip.Get() != normalClip.Get()) PlayGameNormalClip();
}

void CameraMotionMgr::PlayGameEndClip(OnCameraAnimEnd callback) {
    gameEndClip->SetEndCallback(std::move(callback));
    PlayCameraMotion(*gameEndClip, false);
}

void CameraMotionMgr::PlayAttackClip(AttackParticipants participants) {
    const BattleCameraStaticData* const cameraData =
        Service<StaticDataContainer>().GetBattleCameraData(
            static_cast<int32_t>(participants.attackers.size()));
    const CameraSettingData& view = gameAttackClip->SetParticipants(
        std::move(participants), cameraData ? cameraData->camIDs : std::vector<int32_t>());
    PlayCameraMotion(*gameAttackClip, view.isLerpCam);
    // Cuts immediately, because the clip has already hidden fighters that are visible in the
    // previous shot.
    if (!view.isLerpCam) SnapToClip();
}

void CameraMotionMgr::PlayUltraClip(const CharacterBody& attacker,
                                    AttackParticipants participants) {
    if (participants.targets.empty()) return PlayAttackClip(std::move(participants));
    gameUltraClip->SetParticipants(attacker, *participants.targets.front());
    nextParticipants = std::move(participants);
    PlayCameraMotion(*gameUltraClip, false);
}

void CameraMotionMgr::StopFramingAttacker(const CharacterBody& attacker) {
    gameAttackClip->Dismiss(attacker);
    // Avoids a cut if another skill follows, because three shots within a second would be
    // confusing.
    if (gameAttackClip->MustPullBackFar() && !gameAttackClip->HasFollowUp()) ReturnToNormalClip();
}

void CameraMotionMgr::OnUltraClipEnd() {
    PlayAttackClip(std::exchange(nextParticipants, {}));
}

int32_t CameraMotionMgr::RandomCamID(const std::vector<int32_t>& ids) {
    if (ids.empty()) return 0;
    return ids[std::size_t(Service<host::Random>().Index(static_cast<int32_t>(ids.size())))];
}

void CameraMotionMgr::PlayShakeCam(int32_t id) {
    const ShakeCameraData* const shakeData =
        id > 0 ? Service<StaticDataContainer>().ShakeCamData().Find(id) : nullptr;
    if (shakeData) shakeCam->ShakeCamera(shakeData->type, shakeData->amount, shakeData->duration);
}

void CameraMotionMgr::PlayMainCamAnim(const std::vector<int32_t>& ids, Def::TeamSide side) {
    const int32_t id = RandomCamID(ids);
    mainCamAnimator->SetParameter("play", id > 0);
    if (id < 1) return;
    mainCamAnimator->SetParameter("animId", static_cast<float>(id));
    mainCamAnimator->SetLayerWeight(1, side == Def::TeamSide::Enemy ? 0 : 1);
}

void CameraMotionMgr::OnEndGame() {
    if (currentCamClip) currentCamClip->SetPlaying(false);
}

}  // namespace ruvo
