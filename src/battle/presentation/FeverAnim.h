#pragma once

#include "battle/presentation/BaseAttackAnimHandler.h"
#include "battle/presentation/MovementCurve.h"
#include "host/time/Tween.h"

namespace ruvo {

/// Animates fever attacks.
class FeverAnim final : public BaseAttackAnimHandlerAbstract {
public:
    using BaseAttackAnimHandlerAbstract::Reset;
    bool Reset(CharacterControl& attacker, host::Node& target) override;
    void Stop() override;
    void Play() override;

private:
    void Active3DModel(bool active) const;
    void BackToOriginal();
    void OnBack();

    host::Ref<host::Node> tranTarget;
    host::Ref<MovementCurve> moveCurve;
    host::TweenHandle tweener;
};

}  // namespace ruvo
