#pragma once

#include <vector>

#include "battle/rules/ZeqCharacter.h"
#include "host/motion/Collider.h"
#include "host/objects/Part.h"

namespace ruvo {

/// A creature's place on the battlefield, for effects, projectiles and cameras. `CharacterControl`
/// makes it act; the middle of a side has one of its own without a creature.
class CharacterBody : public host::Component {
public:
    /// The object itself when the model lacks that place.
    host::Node& GetLocator(Def::CharacterLocator locator) const;
    /// What beams and rushing attackers touch. None for a body without a shape.
    host::CapsuleCollider* OnHitCollider() const { return GetNode().Get<host::CapsuleCollider>(); }
    /// None for the middle of a side.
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

/// Finds the bodies that stand on the battlefield. The scene has one component that does.
class IBattleBodies {
public:
    virtual ~IBattleBodies() = default;
    /// None for a creature whose body has gone.
    virtual CharacterBody* GetBody(const ZeqCharacter& character) const = 0;
    virtual CharacterBody& GetTeamMidPoint(Def::TeamSide side) const = 0;
    /// All who are seen.
    virtual std::vector<CharacterBody*> GetBodies() const = 0;
};

}  // namespace ruvo
