#pragma once

#include <array>

#include "battle/presentation/BaseAttackAnimHandler.h"
#include "definitions/rows/Creatures.h"

namespace ruvo {

/// Listener interface for the attack animations in a battle step.
class IZeqCharacterAnimHandler {
public:
    virtual ~IZeqCharacterAnimHandler() = default;
    /// Called when the attack hits.
    virtual void AnimEvent_OnHit(CharacterControl& charControl) = 0;
    /// Called when the attacker has returned to its original position.
    virtual void OnAnimationEnd(CharacterControl& charControl) = 0;
};

/// Manages a creature's attack animations.
class ZeqCharacterAnimManager final : public host::Component, public IBattleAttackAnimHandler {
public:
    void OnCreated() override;

    /// Returns true if the creature's attacks can be animated. If not, only their results are
    /// shown.
    bool CanAnimateAttacks() const;
    /// Starts an attack and reports its progress to `displayHandler`. Returns false if the creature
    /// can't currently attack.
    bool PlayAttackAnim(const RuvoAnimStaticData& charAnimData, const ZeqCharacter& target,
                        IZeqCharacterAnimHandler& displayHandler);
    /// Starts a fever attack, in which the creature runs to `target`. Returns false if the creature
    /// can't currently attack.
    bool PlayFeverAttackAnim(host::Node& target, IZeqCharacterAnimHandler& displayHandler);
    /// Cancels the attack and returns the creature to its original position, without notifying the
    /// display handler.
    void ResetAnim();

    /// Returns the handler for an attack type, or null if the type is unknown.
    BaseAttackAnimHandlerAbstract* GetHandler(Def::SkillAnimType type) const;
    BaseAttackAnimHandlerAbstract* CurrentAnimHandler() const { return currentAnimHandler.Get(); }

    void OnAttackAnimEnd() override;
    void EventAnim_OnHit() override;

private:
    void Play(BaseAttackAnimHandlerAbstract& handler, IZeqCharacterAnimHandler& displayHandler);

    host::Ref<CharacterControl> character;
    /// The attack handlers, indexed by `Def::SkillAnimType`.
    std::array<host::Ref<BaseAttackAnimHandlerAbstract>, 6> animHandlers;
    host::Ref<BaseAttackAnimHandlerAbstract> currentAnimHandler;
    host::Ref<IZeqCharacterAnimHandler> currentDisplayHandler;
};

}  // namespace ruvo
