#pragma once

#include "battle/presentation/AttackCamClips.h"
#include "battle/presentation/CharacterBody.h"
#include "battle/presentation/ShakeHandle.h"
#include "core/SingletonBehaviour.h"
#include "host/motion/Animator.h"
#include "host/render/Camera.h"

namespace ruvo {

/// The battle camera (template "Prefab/Battle/BattleCamera"). It plays one clip at a time.
class CameraMotionMgr : public SingletonBehaviour<CameraMotionMgr> {
public:
    /// Sets the lookup for the fighters' bodies, and moves the camera to the start of the fly-over.
    void Init(IBattleBodies& bodies);
    void OnFrame() override;

    /// Plays the fly-over, switches to the normal clip, then calls `onEnd`.
    void PlayGameStartClip(std::function<void()> onEnd);
    void PlayGameNormalClip();
    /// Switches to the normal clip, unless it is already playing.
    void ReturnToNormalClip();
    /// Keeps additional bounds in view during the normal clip. `std::nullopt` clears them.
    void SetExtraBounds(std::optional<ObjectBounds> bounds) { normalClip->SetExtraBounds(bounds); }
    void PlayGameEndClip(OnCameraAnimEnd callback);
    /// Plays the attack clip from the angle that shows the participants best.
    void PlayAttackClip(AttackParticipants participants);
    /// Plays a close-up of `attacker` using an ultra skill, then the attack clip.
    void PlayUltraClip(const CharacterBody& attacker, AttackParticipants participants);
    /// Stops following an attacker that has struck. After the last strike, may switch to the normal
    /// clip.
    void OnAttackerStruck(const CharacterBody& attacker);
    /// Shakes the camera as specified in `ShakeCameraData`. Does nothing if the ID doesn't exist.
    void PlayShakeCam(int32_t id);
    /// Plays a camera animation picked at random from `ids`. If `ids` is empty, stops the current
    /// one.
    void PlayMainCamAnim(const std::vector<int32_t>& ids, Def::TeamSide side);
    void OnEndGame();

    const BaseCameraClip* CurrentCamClip() const { return currentCamClip.Get(); }
    host::Camera& MainCam() const { return *mainCam; }
    IBattleBodies* Bodies() const { return bodies.Get(); }

    /// The area of the screen that isn't covered by panels, in coordinates from -1 to 1.
    Rect clear{{-0.94f, -0.72f}, {0.94f, 0.66f}};

    /// Raised during the fly-over when the creatures on a side should get ready.
    Event<Def::TeamSide> OnGameInReadyStatus;

private:
    friend class GameStartCamClip;
    friend class UltraCamClip;
    friend void LerpCamera(CameraMotionMgr& cameras, BaseCameraClip& clip);

    void PlayCameraMotion(BaseCameraClip& clip, bool lerp);
    /// Moves the camera directly to the current clip's position.
    void SnapToClip();
    /// Returns 0 if `ids` is empty.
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
    host::Ref<host::Camera> mainCam;
    host::Ref<host::Node> camGroup;

    host::Ref<IBattleBodies> bodies;
    host::Ref<BaseCameraClip> currentCamClip;
    std::function<void()> onOpeningEnd;
    /// The participants in the attack clip that follows the ultra clip.
    AttackParticipants nextParticipants;
    bool lerpCam = false;
    float lerpTime = 0;

public:
    static constexpr auto fields = Fields(
        Field("gameStartClip", &CameraMotionMgr::gameStartClip),
        Field("normalClip", &CameraMotionMgr::normalClip),
        Field("gameEndClip", &CameraMotionMgr::gameEndClip),
        Field("gameAttackClip", &CameraMotionMgr::gameAttackClip),
        Field("gameUltraClip", &CameraMotionMgr::gameUltraClip),
        Field("shakeCam", &CameraMotionMgr::shakeCam),
        Field("mainCamAnimator", &CameraMotionMgr::mainCamAnimator),
        Field("mainCam", &CameraMotionMgr::mainCam), Field("camGroup", &CameraMotionMgr::camGroup));
};

}  // namespace ruvo
