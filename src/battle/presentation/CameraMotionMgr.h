#pragma once

#include "battle/presentation/AttackCamClips.h"
#include "battle/presentation/CharacterBody.h"
#include "battle/presentation/ShakeHandle.h"
#include "core/SingletonBehaviour.h"
#include "host/motion/Animator.h"
#include "host/render/Camera.h"

namespace ruvo {

/// Controls the battle camera. Plays one camera clip at a time.
class CameraMotionMgr : public SingletonBehaviour<CameraMotionMgr> {
public:
    /// Sets the registry of fighter bodies and moves the camera to the start of the fly-over.
    void Init(IBodyRegistry& registry);
    void OnFrame() override;

    /// Plays the fly-over, switches to the normal clip, then calls `onEnd`.
    void PlayGameStartClip(std::function<void()> onEnd);
    void PlayGameNormalClip();
    /// Switches to the normal clip, unless it is already playing.
    void ReturnToNormalClip();
    /// Sets extra bounds to frame during the normal clip. Pass `std::nullopt` to clear them.
    void SetExtraBounds(std::optional<ObjectBounds> bounds) { normalClip->SetExtraBounds(bounds); }
    void PlayGameEndClip(OnCameraAnimEnd callback);
    /// Plays the attack clip from the angle that best shows the participants.
    void PlayAttackClip(AttackParticipants participants);
    /// Plays the ultra skill close-up of `attacker`, followed by the attack clip.
    void PlayUltraClip(const CharacterBody& attacker, AttackParticipants participants);
    /// Stops framing an attacker after its strike. After the last strike, switches to the normal
    /// clip if the attack clip would have to pull back far and no other skill follows.
    void StopFramingAttacker(const CharacterBody& attacker);
    /// Plays the camera shake with the given `ShakeCameraData` ID, if it exists.
    void PlayShakeCam(int32_t id);
    /// Plays a random camera animation from `ids`, or stops the current one if `ids` is empty. The
    /// animation has no visible effect if `side` is `Enemy`.
    void PlayMainCamAnim(const std::vector<int32_t>& ids, Def::TeamSide side);
    void OnEndGame();

    const BaseCameraClip* CurrentCamClip() const { return currentCamClip.Get(); }
    host::Camera& MainCam() const { return *mainCamera; }
    IBodyRegistry* BodyRegistry() const { return bodyRegistry.Get(); }

    /// The screen area not covered by panels, in normalised device coordinates (-1 to 1).
    Rect clear{{-0.94f, -0.72f}, {0.94f, 0.66f}};

    /// Raised during the fly-over when the creatures on one side should play their ready animation.
    Event<Def::TeamSide> OnGameInReadyStatus;

private:
    friend class GameStartCamClip;
    friend class UltraCamClip;
    friend void LerpCamera(CameraMotionMgr& cameras, BaseCameraClip& clip);

    void PlayCameraMotion(BaseCameraClip& clip, bool lerp);
    /// Snaps the camera to the current clip's position, without interpolation.
    void SnapToClip();
    /// Returns a random element of `ids`, or 0 if `ids` is empty.
    static int32_t RandomCamID(const std::vector<int32_t>& ids);
    void OnOpeningEnd();
    void OnUltraClipEnd();

    host::Ref<GameStartCamClip> gameStartClip;
    host::Ref<NormalCamClip> normalClip;
    host::Ref<GameEndCamClip> gameEndClip;
    host::Ref<BattleAttackCamClip> gameAttackClip;
    host::Ref<UltraCamClip> gameUltraClip;
    host::Ref<ShakeHandle> shakeCam;
    host::Ref<host::Animator> mainCamAnimator;
    host::Ref<host::Camera> mainCamera;
    host::Ref<host::Node> camGroup;

    host::Ref<IBodyRegistry> bodyRegistry;
    host::Ref<BaseCameraClip> currentCamClip;
    std::function<void()> onOpeningEnd;
    /// The participants in the attack clip that follows the ultra clip.
    AttackParticipants nextParticipants;
    bool lerpCam = false;
    float lerpTime = 0;

public:
    static constexpr auto fields =
        Fields(Field("gameStartClip", &CameraMotionMgr::gameStartClip),
               Field("normalClip", &CameraMotionMgr::normalClip),
               Field("gameEndClip", &CameraMotionMgr::gameEndClip),
               Field("gameAttackClip", &CameraMotionMgr::gameAttackClip),
               Field("gameUltraClip", &CameraMotionMgr::gameUltraClip),
               Field("shakeCam", &CameraMotionMgr::shakeCam),
               Field("mainCamAnimator", &CameraMotionMgr::mainCamAnimator),
               Field("mainCam", &CameraMotionMgr::mainCamera),
               Field("camGroup", &CameraMotionMgr::camGroup));
};

}  // namespace ruvo
