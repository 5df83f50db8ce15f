#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "battle/presentation/CharacterBody.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Tween.h"

/// Finds the place from which a camera shows something as large as can be.
namespace ruvo {

/// The room that something takes in the world.
struct Extent {
    Vector3 center{0};
    /// Half of its width and height.
    Vector2 half{0};
};

/// Of a body, if it stood there.
Extent ExtentOf(const CharacterBody& body, Vector3 place);
/// Of a body where it is now.
Extent ExtentOf(const CharacterBody& body);
/// Where a body belongs, since it may be away on an attack.
Vector3 HomeOf(const CharacterBody& body);
/// Of a model in the world.
Extent ExtentOf(const host::Node& node);

/// Somebody with its shape: rounded parts, of which some are its head.
struct Figure {
    struct Part {
        Vector3 center{0};
        /// From there to its surface.
        std::array<Vector3, 3> reach{};
        bool isHead = false;
    };
    std::vector<Part> parts;
    Extent extent;
    /// Where it looks.
    Vector3 front{0, 0, 1};
};

/// A body where it is now.
Figure FigureOf(const CharacterBody& body);
/// If it rested there and looked that way; without a way, as it does at home.
Figure FigureOf(const CharacterBody& body, Vector3 place, Vector3 way = Vector3(0));

/// All who stand on the battlefield.
std::vector<CharacterBody*> BodiesOnField();

/// Where a camera is and how it looks.
struct View {
    Vector3 eye{0};
    host::Quaternion turn{1, 0, 0, 0};
};

/// The nearest view, turned like this, that has all of them in a part of the battle's picture,
/// which reaches from -1 to 1 on both axes. If that is higher than they need, they stand at its
/// lower edge with a `rise` of 0 and in its middle with 0.5.
View NearestView(host::Quaternion turn, std::span<const Extent> seen, const Rect& part, float rise);

/// The share of somebody's head that is not seen, because others are before it or it is outside of
/// that part of the picture.
float Unseen(const View& view, const Figure& one, std::span<const Figure> others, const Rect& part);

/// The share of somebody that is outside of that part of the picture.
float CutOff(const View& view, const Figure& one, const Rect& part);

/// Nobody on the battlefield moves far in a moment, so nobody has to look at it in every frame.
class Glance {
public:
    /// Whether the last one is so many seconds ago. Then this is the next.
    bool IsDue(double seconds);
    void Reset() { last.reset(); }

private:
    std::optional<double> last;
};

/// Leaves out of the world what comes between a camera and those whom it shows.
class FreeView {
public:
    /// Whether other fighters may be seen beside them.
    enum class Others { Stay, Leave };

    ~FreeView() { End(); }
    /// At first this happens at once, with the cut to the first of the views, and the others are
    /// those that the camera comes to later; from then on, whoever gets in the way fades. Whoever
    /// has been shown may leave the picture by its edge.
    void Keep(const std::vector<View>& views, const std::vector<const CharacterBody*>& shown,
              Others others);
    /// All is there again.
    void End();

private:
    bool Belongs(const CharacterBody& body) const;
    bool IsLeftOut(const host::ModelRenderer& model) const;
    void LeaveOut(host::ModelRenderer& model, float seconds);

    struct LeftOut {
        host::Ref<host::ModelRenderer> model;
        host::TweenHandle fading;
    };
    std::vector<LeftOut> leftOut;
    /// Whoever has been shown since it began.
    std::vector<host::Ref<const CharacterBody>> known;
    /// What moves along with them, such as the effects of buffs.
    std::vector<host::Ref<host::Visible>> belongings;
    Glance glance;
    bool hasBegun = false;
};

}  // namespace ruvo
