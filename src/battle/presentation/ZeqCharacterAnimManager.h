#pragma once

#include <array>

#include "battle/presentation/BaseAttackAnimHandler.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// A listener for the attack animations in a battle step.
class IZeqCharacterAnimHandler {
public:
    virtual ~IZeqCharacterAnimHandler() = default;
    /// Called when the attack has hit.
    virtual void AnimEvent_OnHit(CharacterControl& charControl) = 0;
    /// Called when the attacker has returned to its original position.
    virtual void OnAnimationEnd(CharacterControl& charControl) = 0;
};

/// The manager for a creature's attack animations.
class ZeqCharacterAnimManager final : public host::Component, public IBattleAttackAnimHandler {
public:
    void OnCreated() override;

    /// True if the creature's attacks can be animated. Otherwise, only the results are shown.
    bool CanAnimateAttacks() const;
    /// Starts an attack, and reports its progress to `displayHandler`. Returns false if the
    /// creature can't attack at the moment.
    bool PlayAttackAnim(const RuvoAnimStaticData& charAnimData, const ZeqCharacter& target,
                        IZeqCharacterAnimHandler& displayHandler);
    /// Like `PlayAttackAnim`, but for a fever. The creature runs to `target`.
    bool PlayFeverAttackAnim(host::Node& target, IZeqCharacterAnimHandler& displayHandler);
    /// Cancels the attack without notifying `displayHandler`, and returns the creature to its
    /// original position.
    void ResetAnim();

    /// Returns null for an unknown type.
    BaseAttackAnimHandlerAbstract* GetHandler(Def::SkillAnimType type) const;
    BaseAttackAnimHandlerAbstract* CurrentAnimHandler() const { return currentAnimHandler.Get(); }

    void OnAttackAnimEnd() override;
    void EventAnim_OnHit() override;

private:
    void Play(BaseAttackAnimHandlerAbstract& handler, IZeqCharacterAnimHandler& displayHandler);

    host::Ref<CharacterControl> character;
    /// Indexed by `Def::SkillAnimType`.
    std::array<host::Ref<BaseAttackAnimHandlerAbstract>, 6> animHandlers;
    host::Ref<BaseAttackAnimHandlerAbstract> currentAnimHandler;
    host::Ref<IZeqCharacterAnimHandler> currentDisplayHandler;
};

}  // namespace ruvo
