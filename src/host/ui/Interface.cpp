#include "host/ui/Interface.h"

#include "base/Services.h"
#include "host/motion/Animator.h"
#include "host/motion/Bodies2D.h"
#include "host/motion/Collider.h"
#include "host/motion/ParticleRenderer.h"
#include "host/objects/ComponentTypes.h"
#include "host/objects/Templates.h"
#include "host/render/CameraEffects.h"
#include "host/render/ModelRenderer.h"
#include "host/render/SpriteRenderer.h"
#include "host/ui/AnimatedValues.h"
#include "host/ui/Canvases.h"
#include "host/ui/Dropdown.h"
#include "host/ui/InputField.h"
#include "host/ui/LayoutGroup.h"
#include "host/ui/ParticleImage.h"
#include "host/ui/SafeArea.h"
#include "host/ui/ScrollArea.h"
#include "host/ui/VideoPlayer.h"

namespace ruvo::host {

namespace {

/// How a template places a rectangle, for each axis on its own: the distances from the parent's
/// edges, a length, or the distance of its centre from the parent's centre. An edge of which
/// nothing is said is the parent's.
struct RectPlace {
    std::optional<float> left, right, top, bottom, width, height, x, y, margin;
    std::optional<Vector2> size, pivot;

    static constexpr auto fields = Fields(
        Field("left", &RectPlace::left), Field("right", &RectPlace::right),
        Field("top", &RectPlace::top), Field("bottom", &RectPlace::bottom),
        Field("width", &RectPlace::width), Field("height", &RectPlace::height),
        Field("x", &RectPlace::x), Field("y", &RectPlace::y), Field("margin", &RectPlace::margin),
        Field("size", &RectPlace::size), Field("pivot", &RectPlace::pivot));
};

struct Span {
    float anchorMin, anchorMax, offsetMin, offsetMax;
    float limit = RectTransform::unlimited;
};

/// `low` and `high` are distances from the parent's edges, `shift` that of the centres.
Span Place(const Span& before, std::optional<float> low, std::optional<float> high,
           std::optional<float> length, std::optional<float> shift) {
    if (low && high) return {0, 1, *low, -*high, length.value_or(RectTransform::unlimited)};
    if (!low && !high && !length && !shift) return before;
    const bool isStretched = before.anchorMin != before.anchorMax;
    if (isStretched && !length) {
        // The edges that are not named stay where they are.
        const float move = shift.value_or(0);
        return {0, 1, low.value_or(before.offsetMin + move),
                high ? -*high : before.offsetMax + move, before.limit};
    }
    if (!low && !high && !shift && before.limit < RectTransform::unlimited) {
        return {0, 1, before.offsetMin, before.offsetMax, *length};
    }
    const float size = length.value_or(before.offsetMax - before.offsetMin);
    if (low) return {0, 0, *low, *low + size};
    if (high) return {1, 1, -*high - size, -*high};
    if (shift || isStretched) {
        const float center = shift.value_or(0);
        return {0.5f, 0.5f, center - size / 2, center + size / 2};
    }
    // Only the length is new: the edge or centre that holds the rectangle stays.
    const float anchor = before.anchorMin;
    const float held = before.offsetMin + (before.offsetMax - before.offsetMin) * anchor;
    return {anchor, anchor, held - size * anchor, held + size * (1 - anchor)};
}

/// How an object stands in the space of the one above it. A rectangle has no `position`.
struct Stand {
    std::optional<Vector3> position, rotation, scale;

    static constexpr auto fields =
        Fields(Field("position", &Stand::position), Field("rotation", &Stand::rotation),
               Field("scale", &Stand::scale));
};

/// Whether something below an object is drawn on the canvas that the object itself stands on.
bool HoldsInterface(const Node& node) {
    for (int i = 0; i < node.ChildCount(); ++i) {
        const Node& child = node.Child(i);
        if (RectTransform::Of(&child) ? !child.Peek<Canvas>() : HoldsInterface(child)) return true;
    }
    return false;
}

void ReadPlace(Node& node, const Json& allMembers, const JsonPlace& source) {
    Json members = allMembers, standing = Json::object();
    for (const char* name : {"position", "rotation", "scale"}) {
        if (!members.contains(name)) continue;
        standing[name] = members[name];
        members.erase(name);
    }
    Stand stand;
    ReadJson(standing, stand, source);
    if (stand.rotation) node.transform.SetEulerAngles(*stand.rotation);
    if (stand.scale) node.transform.SetScale(*stand.scale);

    RectTransform* rect = RectTransform::Of(&node);
    const bool isNew = !rect || allMembers.empty();
    if (!rect) {
        if (members.empty() && !RectTransform::Of(node.Parent()) && !HoldsInterface(node)) {
            if (stand.position) node.transform.SetPosition(*stand.position);
            return;
        }
        rect = static_cast<RectTransform*>(&node.AddPending(TypeOf<RectTransform>()));
    }
    if (isNew) {
        rect->SetAnchors({0, 0}, {1, 1});
        rect->SetOffsets({0, 0}, {0, 0});
    }
    RectPlace place;
    ReadJson(members, place, source);
    if (stand.position) source.Fail("a rectangle is placed by x and y, not by a position");
    if (place.size) {
        if (!place.width) place.width = place.size->x;
        if (!place.height) place.height = place.size->y;
    }
    if (place.margin) {
        for (auto* edge : {&place.left, &place.right, &place.top, &place.bottom}) {
            if (!*edge) *edge = place.margin;
        }
    }
    if (place.pivot) {
        const Vector2 min = rect->OffsetMin(), max = rect->OffsetMax();
        rect->SetPivot(*place.pivot);
        rect->SetOffsets(min, max);
    }
    const Vector2 min = rect->OffsetMin(), max = rect->OffsetMax();
    const Vector2 anchorMin = rect->AnchorMin(), anchorMax = rect->AnchorMax();
    const Vector2 limit = rect->SizeLimit();
    const Span across = Place({anchorMin.x, anchorMax.x, min.x, max.x, limit.x}, place.left,
                              place.right, place.width, place.x);
    const Span up = Place({anchorMin.y, anchorMax.y, min.y, max.y, limit.y}, place.bottom,
                          place.top, place.height, place.y);
    rect->SetAnchors({across.anchorMin, up.anchorMin}, {across.anchorMax, up.anchorMax});
    rect->SetOffsets({across.offsetMin, up.offsetMin}, {across.offsetMax, up.offsetMax});
    rect->SetSizeLimit({across.limit, up.limit});
}

}  // namespace

void StartInterface() {
    Service<ComponentTypes>()
        .Register<RectTransform, Canvas, CanvasGroup, Mask, Image, RawImage, Polygon, Text, Outline,
                  LayoutElement, VerticalGroup, HorizontalGroup, GridGroup, Button, Toggle,
                  ToggleGroup, Slider, InputField, Dropdown, ScrollArea, SafeArea, Bleed,
                  Bystanders, Camera, BoxCollider, CapsuleCollider, BoxCollider2D, CircleCollider2D,
                  Animator, Particles, ParticleImage, ModelRenderer, Locator, Shadow, Sky,
                  SphereCollider, SpriteRenderer, ParticleRenderer, Room2D, Body2D, DepthOfField,
                  ScreenTransitionImageEffect, CameraTransition, ScreenFork, VideoPlayer>();
    RegisterAnimatedValues();
    Service<Templates>().SetPlaceReader(ReadPlace);
    Service<Canvases>();
    Service<EventSystem>();
}

}  // namespace ruvo::host
