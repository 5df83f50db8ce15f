#pragma once

#include <vector>

#include "battle/rules/ZeqCharacter.h"
#include "host/motion/Collider.h"
#include "host/objects/Part.h"

namespace ruvo {

/// A target for effects, projectiles and cameras on the battlefield. Represents either a creature
/// or the centre of a team.
class CharacterBody : public host::Component {
public:
    /// Returns the node of an attachment point, such as the head. Falls back to the body's own node
    /// if the model doesn't have that attachment point.
    host::Node& GetLocator(Def::CharacterLocator locator) const;
    /// Returns the collider that detects hits by beams and rushing attackers, or null if there is
    /// none.
    host::CapsuleCollider* OnHitCollider() const { return GetNode().Get<host::CapsuleCollider>(); }
    /// Returns the creature that the body represents, or null if the body is the centre of a team.
    ZeqCharacter* CharacterModelData() const { return mModelData; }

protected:
    ZeqCharacter* mModelData = nullptr;

private:
    using NodePart = host::Part<host::Node>;

    NodePart bodyLocator{this, "LocatorBody", host::Presence::Optional};
    NodePart headLocator{this, "LocatorHead", host::Presence::Optional};
    NodePart groundLocator{this, "LocatorGround", host::Presence::Optional};
    NodePart rangedLocator{this, "LocatorRange", host::Presence::Optional};
    NodePart cameraLocator{this, "CameraLocator", host::Presence::Optional};
    NodePart cameraLookAt{this, "LookAtTarget", host::Presence::Optional};
};

/// Interface for looking up the bodies on the battlefield.
class IBodyRegistry {
public:
    virtual ~IBodyRegistry() = default;
    /// Returns the creature's body, or null if it has none.
    virtual CharacterBody* GetBody(const ZeqCharacter& character) const = 0;
    virtual CharacterBody& GetTeamMidPoint(Def::TeamSide side) const = 0;
    /// Returns the bodies of all creatures that haven't faded out.
    virtual std::vector<CharacterBody*> GetBodies() const = 0;
};

}  // namespace ruvo
