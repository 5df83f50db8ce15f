#include "battle/presentation/FeverAnim.h"

#include "host/motion/WorldTweens.h"

namespace ruvo {

using Def::AnimatType;
using host::Ease;

bool FeverAnim::Reset(CharacterControl& attacker, host::Node& target) {
    character = &attacker;
    tranTarget = &target;
    return true;
}

void FeverAnim::Play() {
    BaseAttackAnimHandlerAbstract::Play();
    const Vector3 center = tranTarget->transform.WorldPosition();
    constexpr float WaitBackTime = 2;
    host::Node& node = GetNode();
    tweener = host::Play(
        host::RotateTowards(node, center, 0.3f),
        host::MoveToWorldPosition(node, center, 0.5f)
            .Ease(Ease::InSine)
            .OnStart([this] { GetAnimatControl().PlayAnimation(AnimatType::Move, true); })
            .Then([this] { Active3DModel(false); }),
        host::Pause(node, WaitBackTime).Then([this] { BackToOriginal(); }));
}

void FeverAnim::Active3DModel(bool active) const {
    for (auto* renderable : GetNode().GetAllInChildren<host::Renderable>())
        renderable->SetEnabled(active);
}

void FeverAnim::BackToOriginal() {
    Active3DModel(true);
    GetAnimatControl().PlayAnimation(AnimatType::Backward, true);
    moveCurve = BezierCurveMgr::Instance().GetMoveCurve(Def::BattleBackwardJumpCurveId);
    if (moveCurve) moveCurve->Reset(GetTransform().WorldPosition(), originalPos);
    tweener =
        host::Play(host::Tween(*this, 0.5f,
                               [this] {
                                   return [this](float progress) {
                                       GetTransform().SetWorldPosition(
                                           moveCurve ? moveCurve->GetPoint(progress) : originalPos);
                                   };
                               })
                       .Ease(Ease::Linear)
                       .Then([this] { OnBack(); }));
}

void FeverAnim::OnBack() {
    ReportHit();
    Stop();
}

void FeverAnim::Stop() {
    tweener.Stop();
    if (moveCurve) BezierCurveMgr::Instance().ReturnMoveCurve(moveCurve.Get());
    moveCurve = nullptr;
    Active3DModel(true);
    BaseAttackAnimHandlerAbstract::Stop();
}

}  // namespace ruvo
