#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "battle/presentation/CharacterBody.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Tween.h"

/// Functions for framing the battle camera's subjects as closely as possible.
namespace ruvo {

/// The bounds of an object, in world coordinates.
struct ObjectBounds {
    Vector3 center{0};
    /// Half the width and height.
    Vector2 halfSize{0};
};

/// Returns the bounds that the body would have at `place`.
ObjectBounds GetBounds(const CharacterBody& body, Vector3 position);
/// Returns the body's current bounds.
ObjectBounds GetBounds(const CharacterBody& body);
/// Returns the position of the body's slot. The body may leave it during an attack.
Vector3 GetSlotPosition(const CharacterBody& body);
/// Returns the bounds of the node's model.
ObjectBounds GetBounds(const host::Node& node);

/// The shape of a creature, approximated by ellipsoids.
struct BodyShape {
    struct Part {
        Vector3 center{0};
        /// The three semi-axes.
        std::array<Vector3, 3> semiAxes{};
        bool isHead = false;
    };
    std::vector<Part> parts;
    ObjectBounds bounds;
    /// The direction in which the creature is facing.
    Vector3 forward{0, 0, 1};
};

/// Returns the body's shape in its current position and pose.
BodyShape GetBodyShape(const CharacterBody& body);
/// Returns the shape the body would have in its rest pose at `place`, facing in the direction
/// `facing`. If `facing` is zero, uses the rotation of the body's slot.
BodyShape GetBodyShape(const CharacterBody& body, Vector3 position, Vector3 facing = Vector3(0));

/// Returns all visible bodies on the battlefield.
std::vector<CharacterBody*> GetVisibleBodies();

/// A camera's position and rotation.
struct View {
    Vector3 eye{0};
    host::Quaternion rotation{1, 0, 0, 0};
};

/// Returns the closest view with this rotation that fits all of `seen` into `part` of the screen.
/// Screen coordinates range from -1 to 1. `verticalAlignment` is the vertical alignment if there is
/// space left, from 0 (bottom) to 1 (top).
View FindClosestView(host::Quaternion rotation, std::span<const ObjectBounds> bounds,
                     const Rect& screenRect, float verticalAlignment);

/// Returns the fraction of the creature's head that is hidden by `others` or outside `part` of the
/// screen.
float HiddenFraction(const View& view, const BodyShape& shape, std::span<const BodyShape> others,
                     const Rect& screenRect);

/// Returns the fraction of the creature that is outside `part` of the screen.
float CutOffFraction(const View& view, const BodyShape& shape, const Rect& screenRect);

/// A rate limiter for checks that aren't needed in every frame.
class RateLimiter {
public:
    /// Returns true at most once every `seconds`.
    bool IsDue(double seconds);
    void Reset() { last.reset(); }

private:
    std::optional<double> last;
};

/// An RAII helper that hides objects blocking the camera's view of its subjects. The destructor
/// shows them again.
class UnobstructedView {
public:
    /// Whether fighters other than the subjects may be visible.
    enum class OtherFighters { Visible, Hidden };

    ~UnobstructedView() { ShowAll(); }
    /// Hides everything that blocks the view of the fighters in `shown`. The first call hides
    /// objects immediately, and later calls fade them out.
    ///
    /// `views` contains the current view. In the first call, it also contains the views that the
    /// camera will reach later. Fighters that were in `shown` before stay visible, even if the edge
    /// of the screen cuts them off.
    void HideObstacles(const std::vector<View>& views,
                       const std::vector<const CharacterBody*>& shown, OtherFighters others);
    /// Shows all hidden objects again. Must be called before a cut.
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
    /// All fighters that have been in `shown` since the cut.
    std::vector<host::Ref<const CharacterBody>> subjects;
    /// Objects hidden together with their model, such as buff effects.
    std::vector<host::Ref<host::Renderable>> hiddenParts;
    RateLimiter visibilityCheck;
    bool isActive = false;
};

}  // namespace ruvo
