#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "battle/presentation/CharacterBody.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Tween.h"

/// Utilities for framing battle camera shots.
namespace ruvo {

/// An object's bounds, in world coordinates.
struct ObjectBounds {
    Vector3 center{0};
    /// Half the width and height.
    Vector2 halfSize{0};
};

/// Returns the bounds that the body would have at `position`.
ObjectBounds GetBounds(const CharacterBody& body, Vector3 position);
/// Returns the body's current bounds.
ObjectBounds GetBounds(const CharacterBody& body);
/// Returns the position of the body's slot in the formation, even if the body has left the slot.
Vector3 GetSlotPosition(const CharacterBody& body);
/// Returns the bounds of the node's model.
ObjectBounds GetBounds(const host::Node& node);

/// The shape of a creature, approximated by ellipsoids.
struct BodyShape {
    struct Ellipsoid {
        Vector3 center{0};
        /// The ellipsoid's semi-axes, as vectors from its centre.
        std::array<Vector3, 3> semiAxes{};
        bool isHead = false;
    };
    std::vector<Ellipsoid> ellipsoids;
    ObjectBounds bounds;
    /// The direction that the creature is facing.
    Vector3 forward{0, 0, 1};
};

/// Returns the body's shape in its current position and pose.
BodyShape GetBodyShape(const CharacterBody& body);
/// Returns the body's shape in its rest pose, as if at the given position and facing direction. If
/// `facing` is zero, uses the rotation of the body's slot.
BodyShape GetBodyShape(const CharacterBody& body, Vector3 position, Vector3 facing = Vector3(0));

/// Returns all creatures' bodies on the battlefield, including those hidden by `UnobstructedView`.
std::vector<CharacterBody*> GetBodies();

/// A camera's position and rotation.
struct View {
    Vector3 position{0};
    host::Quaternion rotation{1, 0, 0, 0};
};

/// Returns the closest view with the given rotation that fits all of `bounds` into `screenRect`.
/// `screenRect` is in normalised device coordinates (-1 to 1). `verticalAlignment` ranges from 0
/// (subjects at the bottom) to 1 (subjects at the top).
View FindClosestView(host::Quaternion rotation, std::span<const ObjectBounds> bounds,
                     const Rect& screenRect, float verticalAlignment);

/// Returns the fraction of a creature's head that is hidden by `others` or outside `screenRect`.
float GetHiddenHeadFraction(const View& view, const BodyShape& shape,
                            std::span<const BodyShape> others, const Rect& screenRect);

/// Returns the fraction of a creature that is outside `screenRect`.
float GetCutOffFraction(const View& view, const BodyShape& shape, const Rect& screenRect);

/// A rate limiter for checks that aren't needed every frame.
class RateLimiter {
public:
    /// Returns true at most once every `seconds` seconds.
    bool TryAcquire(double seconds);
    void Reset() { last.reset(); }

private:
    std::optional<double> last;
};

/// Hides objects that block the camera's view of its subjects. The destructor restores them.
class UnobstructedView {
public:
    /// The visibility of fighters that aren't subjects of the shot.
    enum class OtherFighterVisibility { Visible, Hidden };

    ~UnobstructedView() { ShowAll(); }
    /// Hides everything that blocks the view of `currentSubjects`. The first call after a camera
    /// cut hides objects immediately. Later calls fade them out. Previous subjects stay visible
    /// unless they are too close to the camera.
    ///
    /// `views` contains the current view. In the first call after a camera cut, it may also contain
    /// the views that the camera will move to.
    void HideObstacles(const std::vector<View>& views,
                       const std::vector<const CharacterBody*>& currentSubjects,
                       OtherFighterVisibility otherFighters);
    /// Shows all hidden objects again. Must be called before the camera cuts to another shot.
    void ShowAll();

private:
    bool WasSubject(const CharacterBody& body) const;
    bool IsHidden(const host::ModelRenderer& model) const;
    void Hide(host::ModelRenderer& model, float seconds);

    struct HiddenModel {
        host::Ref<host::ModelRenderer> model;
        host::TweenHandle fadeTween;
    };
    std::vector<HiddenModel> hiddenModels;
    /// All fighters that have been subjects since the last camera cut.
    std::vector<host::Ref<const CharacterBody>> pastSubjects;
    /// Objects hidden along with a model, such as buff effects.
    std::vector<host::Ref<host::Renderable>> hiddenAttachments;
    RateLimiter updateLimiter;
    bool isActive = false;
};

}  // namespace ruvo
