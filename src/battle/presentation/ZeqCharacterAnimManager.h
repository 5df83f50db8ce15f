#pragma once

#include <array>

#include "battle/presentation/BaseAttackAnimHandler.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Waits for the attacks of a step.
class IZeqCharacterAnimHandler {
public:
    virtual ~IZeqCharacterAnimHandler() = default;
    /// The attack has landed.
    virtual void AnimEvent_OnHit(CharacterControl& charControl) = 0;
    /// The attacker is back on its place.
    virtual void OnAnimationEnd(CharacterControl& charControl) = 0;
};

/// Lets a creature attack as its animation's row says.
class ZeqCharacterAnimManager final : public host::Component, public IBattleAttackAnimHandler {
public:
    void OnCreated() override;

    /// Otherwise only the outcome of its attacks is shown.
    bool CanAttack() const;
    /// False when the creature cannot attack now. Then nothing is reported.
    bool PlayAttackAnim(const RuvoAnimStaticData& charAnimData, const ZeqCharacter& target,
                        IZeqCharacterAnimHandler& displayHandler);
    /// The same for the run to the middle of the field.
    bool PlayFeverAttackAnim(host::Node& target, IZeqCharacterAnimHandler& displayHandler);
    /// The creature stands on its place again at once, and nobody hears of it.
    void ResetAnim();

    /// None for a kind that there is not.
    BaseAttackAnimHandlerAbstract* GetHandler(Def::SkillAnimType type) const;
    BaseAttackAnimHandlerAbstract* CurrentAnimHandler() const { return currentAnimHandler.Get(); }

    void OnAttackAnimEnd() override;
    void EventAnim_OnHit() override;

private:
    void Play(BaseAttackAnimHandlerAbstract& handler, IZeqCharacterAnimHandler& displayHandler);

    host::Ref<CharacterControl> character;
    /// By `Def::SkillAnimType`.
    std::array<host::Ref<BaseAttackAnimHandlerAbstract>, 6> animHandlers;
    host::Ref<BaseAttackAnimHandlerAbstract> currentAnimHandler;
    host::Ref<IZeqCharacterAnimHandler> currentDisplayHandler;
};

}  // namespace ruvo
