#include "battle/presentation/Framing.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/vector_relational.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

/// A point of the world as a camera has it: to its right, above it and before it.
Vector3 SeenFrom(const View& view, Vector3 point) {
    return glm::conjugate(view.turn) * (point - view.eye);
}

/// Whether something comes before something else, be it with a corner.
bool IsBefore(const View& view, const Extent& other, const Extent& one) {
    const Vector3 near = SeenFrom(view, other.center), far = SeenFrom(view, one.center);
    if (near.z <= 0 || near.z >= far.z) return false;
    // Bodies are round: what only meets at the corners hides little.
    constexpr float body = 0.88f;
    const Vector2 reach = (one.half / far.z + other.half / near.z) * body;
    return glm::all(glm::lessThan(glm::abs(Vector2(near) / near.z - Vector2(far) / far.z), reach));
}

/// How far a body reaches from its middle along a way. It is round, with ears and a tail.
float ReachOf(const Extent& one, Vector3 way) {
    constexpr float corners = 1.1f;
    return corners * glm::length(way * Vector3(one.half.x, one.half.y, one.half.x));
}

bool IsInFace(const View& view, const Extent& one) {
    const Vector3 at = SeenFrom(view, one.center);
    constexpr float face = 1.5f;
    return std::abs(at.z) < one.half.x + face && std::abs(at.x) < one.half.x + 1;
}

/// Half of what the battle's camera sees at a distance of 1.
Vector2 HalfPicture() {
    const host::Camera& camera = CameraMotionMgr::Instance().MainCam();
    const Vector2 screen = camera.ScreenPart().Size();
    return Vector2(screen.x / screen.y, 1) * camera.HeightAt(1) / 2.0f;
}

/// A part of the battle's picture, at a distance of 1.
Rect FrameOf(const Rect& part) {
    const Vector2 half = HalfPicture();
    return {part.min * half, part.max * half};
}

/// Whether something stands large in the foreground, before or beside what is at `distance`.
bool IsForeground(const View& view, const Extent& one, float distance) {
    constexpr float large = 0.12f, beside = 1.3f;
    const float away = SeenFrom(view, one.center).z;
    return away > 0 && away < beside * distance && one.half.x / away > large * HalfPicture().y;
}

/// A rounded part as it is seen, at a distance of 1.
struct Oval {
    Vector2 center{0}, half{0};
    /// From the camera.
    float distance = 0;

    Oval(const View& view, const Figure::Part& part) {
        const Vector3 at = SeenFrom(view, part.center);
        distance = std::max(at.z, 0.1f);
        center = Vector2(at) / distance;
        const host::Quaternion turn = glm::conjugate(view.turn);
        for (const Vector3& reach : part.reach) {
            const Vector2 seen(turn * reach);
            half += seen * seen;
        }
        half = glm::sqrt(half) / distance;
    }
    bool Contains(Vector2 point) const {
        const Vector2 way = (point - center) / half;
        return glm::dot(way, way) < 1;
    }
    /// All over it.
    std::array<Vector2, 13> Points() const {
        std::array<Vector2, 13> points;
        for (std::size_t i = 0; i < points.size(); ++i) {
            const float angle = static_cast<float>(i) * 2.4f;
            const float out = std::sqrt((static_cast<float>(i) + 0.5f) / points.size());
            points[i] = center + half * out * Vector2(std::cos(angle), std::sin(angle));
        }
        return points;
    }
    float Size() const { return half.x * half.y; }
    /// Whether it may hide some of the other one.
    bool IsBefore(const Oval& other) const {
        return distance < other.distance &&
               glm::all(glm::lessThan(glm::abs(center - other.center), half + other.half));
    }
};

/// The share of the parts that count which is not seen, because others are before them or they are
/// outside of that part of the picture.
template <class Counts>
float Unseen(const View& view, const Figure& one, std::span<const Figure> others, const Rect& part,
             Counts counts) {
    std::vector<Oval> ovals, before;
    for (const Figure& other : others) {
        for (const Figure::Part& piece : other.parts) ovals.emplace_back(view, piece);
    }
    const Rect frame = FrameOf(part);
    float all = 0, unseen = 0;
    for (const Figure::Part& piece : one.parts) {
        if (!counts(piece)) continue;
        const Oval oval(view, piece);
        before.clear();
        std::ranges::copy_if(ovals, std::back_inserter(before),
                             [&](const Oval& other) { return other.IsBefore(oval); });
        for (const Vector2 point : oval.Points()) {
            const bool isHidden =
                !frame.Contains(point) || std::ranges::any_of(before, [&](const Oval& other) {
                    return other.Contains(point);
                });
            all += oval.Size();
            unseen += isHidden ? oval.Size() : 0;
        }
    }
    return all > 0 ? unseen / all : 0;
}

/// Whether a tree or a stone comes before those who are shown, or stands large beside them.
bool IsThingInTheWay(const View& view, const Extent& thing, std::span<const Figure> shown) {
    // Neither the ground nor what grows out of it.
    constexpr float widest = 5, lowest = 0.3f;
    if (thing.half.x > widest || thing.half.y < lowest) return false;
    float nearest = 1e9f;
    for (const Figure& one : shown) {
        if (IsBefore(view, thing, one.extent)) return true;
        nearest = std::min(nearest, SeenFrom(view, one.extent.center).z);
    }
    return IsInFace(view, thing) || IsForeground(view, thing, nearest);
}

/// As much of somebody may be hidden.
constexpr float little = 0.15f;

/// Whether somebody would be shown half.
bool IsCut(const View& view, const Figure& one, const Rect& part) {
    return CutOff(view, one, part) > little || Unseen(view, one, {}, part) > little;
}

/// Whether somebody comes before the head of one of those who are shown.
bool Hides(const View& view, const Figure& other, std::span<const Figure> shown) {
    constexpr Rect all{{-9, -9}, {9, 9}};
    return std::ranges::any_of(
        shown, [&](const Figure& one) { return Unseen(view, one, {&other, 1}, all) > little; });
}

bool IsOnHead(host::Joint joint) {
    using enum host::Joint;
    return joint == Head || joint == Eyes || joint == Crest || joint == LeftEar ||
           joint == RightEar;
}

Extent ExtentAt(const host::Node& node, Vector3 place, host::Quaternion turn) {
    const auto* const shape = node.Get<host::ModelRenderer>();
    if (!shape || !shape->HasModel()) return {place, Vector2(1)};
    const host::Model& model = shape->GetModel();
    const float size = model.Size() * node.transform.Scale().x;
    const Vector3 middle = (model.High() + model.Low()) * size / 2.0f;
    const Vector3 half = (model.High() - model.Low()) * size / 2.0f;
    return {place + turn * middle, {std::max(half.x, half.z), half.y}};
}

/// At rest or in its present pose.
Figure FigureAt(const CharacterBody& body, Vector3 place, host::Quaternion turn, bool isAtRest) {
    const host::Node& node = body.GetNode();
    Figure figure{{}, ExtentAt(node, place, turn), turn * Vector3(0, 0, 1)};
    const auto* const shape = node.Get<host::ModelRenderer>();
    if (!shape || !shape->HasModel()) return figure;
    const float scale = node.transform.Scale().x, size = shape->GetModel().Size() * scale;
    for (const host::Model::Part& part : shape->GetModel().Parts()) {
        const auto placeOf = [&](Vector3 point) {
            return turn * (isAtRest ? point * size : shape->PlaceOf(part.joint, point) * scale);
        };
        const Vector3 center = (part.low + part.high) / 2.0f, half = (part.high - part.low) / 2.0f;
        const Vector3 middle = placeOf(center);
        // Whoever has fallen lies down, and so do its parts.
        const auto reachTo = [&](Vector3 way) { return placeOf(center + way) - middle; };
        figure.parts.push_back(
            {place + middle,
             {reachTo({half.x, 0, 0}), reachTo({0, half.y, 0}), reachTo({0, 0, half.z})},
             IsOnHead(part.joint)});
    }
    return figure;
}

const host::Transform& HomePlace(const CharacterBody& body) {
    const host::Node& node = body.GetNode();
    return (node.Parent() ? *node.Parent() : node).transform;
}

}  // namespace

Extent ExtentOf(const host::Node& node) {
    return ExtentAt(node, node.transform.WorldPosition(), node.transform.WorldRotation());
}

Extent ExtentOf(const CharacterBody& body) {
    return ExtentOf(body.GetNode());
}

Extent ExtentOf(const CharacterBody& body, Vector3 place) {
    return ExtentAt(body.GetNode(), place, body.GetNode().transform.WorldRotation());
}

Vector3 HomeOf(const CharacterBody& body) {
    return HomePlace(body).WorldPosition();
}

Figure FigureOf(const CharacterBody& body) {
    const host::Transform& place = body.GetNode().transform;
    return FigureAt(body, place.WorldPosition(), place.WorldRotation(), false);
}

Figure FigureOf(const CharacterBody& body, Vector3 place, Vector3 way) {
    way.y = 0;
    const host::Quaternion turn =
        glm::length(way) < 0.01f ? HomePlace(body).WorldRotation()
                                 : host::FromEuler({0, glm::degrees(std::atan2(way.x, way.z)), 0});
    return FigureAt(body, place, turn, true);
}

std::vector<CharacterBody*> BodiesOnField() {
    const IBattleBodies* const bodies = CameraMotionMgr::Instance().Bodies();
    return bodies ? bodies->GetBodies() : std::vector<CharacterBody*>();
}

View NearestView(host::Quaternion turn, std::span<const Extent> seen, const Rect& part,
                 float rise) {
    const Vector2 half = HalfPicture();
    // What may be used of the picture, at a distance of 1.
    const Vector2 low = half * part.min, high = half * part.max;
    // How far the camera may go to each side, along its own axes, if it stood at depth 0.
    Vector2 least(-1e9f), most(1e9f);
    for (const Extent& one : seen) {
        const Vector3 at = SeenFrom({{}, turn}, one.center);
        // Up to the edges of the picture, which is the wider, the farther away one looks.
        const auto reachTo = [&](Vector2 edge) {
            return Vector2(ReachOf(one, turn * Vector3(1, 0, -edge.x)),
                           ReachOf(one, turn * Vector3(0, 1, -edge.y)));
        };
        least = glm::max(least, Vector2(at) + reachTo(high) - high * at.z);
        most = glm::min(most, Vector2(at) - reachTo(low) - low * at.z);
    }
    const Vector2 depths = (most - least) / (high - low);
    const float depth = std::min(depths.x, depths.y);
    const Vector2 place = glm::mix(most + low * depth, least + high * depth, Vector2(0.5f, rise));
    return {turn * Vector3(place, depth), turn};
}

float Unseen(const View& view, const Figure& one, std::span<const Figure> others,
             const Rect& part) {
    return Unseen(view, one, others, part, [](const Figure::Part& piece) { return piece.isHead; });
}

float CutOff(const View& view, const Figure& one, const Rect& part) {
    return Unseen(view, one, {}, part, [](const Figure::Part&) { return true; });
}

bool Glance::IsDue(double seconds) {
    const double now = Service<host::Clock>().Time();
    if (last && now - *last < seconds) return false;
    last = now;
    return true;
}

void FreeView::Keep(const std::vector<View>& views, const std::vector<const CharacterBody*>& shown,
                    Others others) {
    const auto& cameras = CameraMotionMgr::Instance();
    const host::Node* const field = cameras.GetNode().Parent();
    if (!field || shown.empty() || !glance.IsDue(0.05)) return;
    std::vector<Figure> seen;
    for (const CharacterBody* const body : shown) {
        seen.push_back(FigureOf(*body));
        if (!Belongs(*body)) known.emplace_back(body);
    }
    // Whoever stands close to the edge at the cut would fade soon after.
    const float air = hasBegun ? 0 : 0.06f;
    const Rect clear{cameras.clear.min + air, cameras.clear.max - air};
    const auto isInTheWay = [&](const View& view, const host::Node& node) {
        const auto* const body = node.Get<CharacterBody>();
        if (!body) return IsThingInTheWay(view, ExtentOf(node), seen);
        if (IsInFace(view, ExtentOf(node))) return true;
        // Whoever has been in the picture leaves it by its edge.
        if (Belongs(*body)) return false;
        const Figure figure = FigureOf(*body);
        return others == Others::Leave || IsCut(view, figure, clear) || Hides(view, figure, seen);
    };
    // The camera's own moves take it nearer.
    const Vector3 moved = cameras.MainCam().GetNode().transform.Position();
    constexpr float seconds = 0.15f;
    for (auto* const model : field->GetAllBelow<host::ModelRenderer>()) {
        const auto* const body = model->GetNode().Get<CharacterBody>();
        const bool isShown = std::ranges::find(shown, body) != shown.end();
        if (!model->IsEnabled() || isShown || IsLeftOut(*model)) continue;
        const bool leaves = std::ranges::any_of(views, [&](const View& view) {
            return isInTheWay({view.eye + view.turn * moved, view.turn}, model->GetNode());
        });
        if (leaves) LeaveOut(*model, hasBegun ? seconds : 0);
    }
    hasBegun = true;
}

bool FreeView::Belongs(const CharacterBody& body) const {
    return std::ranges::any_of(known, [&](const auto& one) { return one.Get() == &body; });
}

bool FreeView::IsLeftOut(const host::ModelRenderer& model) const {
    return std::ranges::any_of(leftOut,
                               [&](const LeftOut& one) { return one.model.Get() == &model; });
}

void FreeView::LeaveOut(host::ModelRenderer& model, float seconds) {
    for (host::Visible* const part : model.GetNode().GetAllBelow<host::Visible>()) {
        if (part == &model || !part->IsEnabled()) continue;
        part->SetEnabled(false);
        belongings.push_back(part);
    }
    if (seconds == 0) model.presence = 0;
    leftOut.push_back({&model, host::Play(host::Change(
                                   model, [&model] { return model.presence; },
                                   [&model](float now) { model.presence = now; }, 0.0f, seconds))});
}

void FreeView::End() {
    hasBegun = false;
    known.clear();
    glance.Reset();
    for (LeftOut& one : leftOut) {
        one.fading.Stop();
        if (one.model) one.model->presence = 1;
    }
    leftOut.clear();
    for (const auto& part : std::exchange(belongings, {})) {
        if (part) part->SetEnabled(true);
    }
}

}  // namespace ruvo
