#pragma once

#include <vector>

#include "battle/rules/ZeqCharacter.h"
#include "host/motion/Collider.h"
#include "host/objects/Part.h"

namespace ruvo {

/// A target on the battlefield for effects, projectiles and cameras. Creatures use the subclass
/// `CharacterControl`. Each side also has a plain body at its centre, for attacks on the whole
/// team.
class CharacterBody : public host::Component {
public:
    /// Returns the body's own node if the model doesn't have the locator.
    host::Node& GetLocator(Def::CharacterLocator locator) const;
    /// Returns the collider for beams and rushing attackers, or null if there is none.
    host::CapsuleCollider* OnHitCollider() const { return GetNode().Get<host::CapsuleCollider>(); }
    /// Returns null for the centre of a side.
    ZeqCharacter* CharacterModelData() const { return mModelData; }

protected:
    ZeqCharacter* mModelData = nullptr;

private:
    using Place = host::Part<host::Node>;

    Place bodyLocator{this, "LocatorBody", host::Need::Optional};
    Place headLocator{this, "LocatorHead", host::Need::Optional};
    Place groundLocator{this, "LocatorGround", host::Need::Optional};
    Place rangedLocator{this, "LocatorRange", host::Need::Optional};
    Place cameraLocator{this, "CameraLocator", host::Need::Optional};
    Place cameraLookAt{this, "LookAtTarget", host::Need::Optional};
};

/// The interface for looking up bodies on the battlefield, implemented by `ZeqCharacter3DManager`.
class IBattleBodies {
public:
    virtual ~IBattleBodies() = default;
    /// Returns null if the creature has no body.
    virtual CharacterBody* GetBody(const ZeqCharacter& character) const = 0;
    virtual CharacterBody& GetTeamMidPoint(Def::TeamSide side) const = 0;
    /// Returns all visible bodies.
    virtual std::vector<CharacterBody*> GetBodies() const = 0;
};

}  // namespace ruvo
