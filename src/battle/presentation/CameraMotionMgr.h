#pragma once

#include "battle/presentation/AttackCamClips.h"
#include "battle/presentation/CharacterBody.h"
#include "battle/presentation/ShakeHandle.h"
#include "core/SingletonBehaviour.h"
#include "host/motion/Animator.h"
#include "host/render/Camera.h"

namespace ruvo {

/// Leads the battle's camera from one clip to the next. The template "Prefab/Battle/BattleCamera"
/// has it with all that belongs to it.
class CameraMotionMgr : public SingletonBehaviour<CameraMotionMgr> {
public:
    /// Puts the camera to the start of the fly-over.
    void Init(IBattleBodies& bodies);
    void OnFrame() override;

    /// The callback runs at the end of the fly-over, when the normal clip has begun.
    void PlayGameStartClip(std::function<void()> onEnd);
    void PlayGameNormalClip();
    /// The same, unless it is playing.
    void ShowEverybody();
    /// The normal clip shows this as well as everybody.
    void LeaveRoomFor(std::optional<Extent> thing) { normalClip->LeaveRoomFor(thing); }
    void PlayGameEndClip(OnCameraAnimEnd callback);
    /// The view that shows these best.
    void PlayAttackClip(AttackCast cast);
    /// The same after a look at an attacker who leads into another world.
    void PlayUltraClip(const CharacterBody& hero, AttackCast cast);
    /// An attacker has struck: the picture belongs to those who are hit, and to everybody when they
    /// leap home across the field.
    void OnStruck(const CharacterBody& attacker);
    /// An id without a row shakes nothing.
    void PlayShakeCam(int32_t id);
    /// One of the camera's own moves; none stops it.
    void PlayMainCamAnim(const std::vector<int32_t>& ids, Def::TeamSide side);
    void OnEndGame();

    const BaseCameraClip* CurrentCamClip() const { return currentCamClip.Get(); }
    host::Camera& MainCam() const { return *mainCam; }
    IBattleBodies* Bodies() const { return bodies.Get(); }

    /// What the panels leave of the picture, which reaches from -1 to 1 on both axes.
    Rect clear{{-0.94f, -0.72f}, {0.94f, 0.66f}};

    /// The fly-over reaches a side, which gets ready.
    Event<Def::TeamSide> OnGameInReadyStatus;

private:
    friend class GameStartCamClip;
    friend class UltraCamClip;
    friend void LerpCamera(CameraMotionMgr& cameras, BaseCameraClip& clip);

    void PlayCameraMotion(BaseCameraClip& clip, bool lerp);
    /// At once.
    void GoToClip();
    /// 0 when there is none.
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
    /// Whom the attack shows that follows the look into another world.
    AttackCast nextCast;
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
