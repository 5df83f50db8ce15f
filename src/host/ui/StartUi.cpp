#include "host/ui/StartUi.h"

#include "base/Services.h"
#include "host/motion/Animator.h"
#include "host/motion/Bodies2D.h"
#include "host/motion/Collider.h"
#include "host/motion/ParticleRenderer.h"
#include "host/objects/ComponentRegistry.h"
#include "host/objects/Templates.h"
#include "host/render/CameraEffects.h"
#include "host/render/ModelRenderer.h"
#include "host/render/SpriteRenderer.h"
#include "host/ui/AnimatableProperties.h"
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

/// The position and size of a rectangle in a template. Each axis is specified separately, by
/// distances from the parent's edges, a length, or an offset from the parent's centre. Unspecified
/// edges are aligned with the parent's.
struct TemplateRect {
    std::optional<float> left, right, top, bottom, width, height, x, y, margin;
    std::optional<Vector2> size, pivot;

    static constexpr auto fields =
        Fields(Field("left", &TemplateRect::left), Field("right", &TemplateRect::right),
               Field("top", &TemplateRect::top), Field("bottom", &TemplateRect::bottom),
               Field("width", &TemplateRect::width), Field("height", &TemplateRect::height),
               Field("x", &TemplateRect::x), Field("y", &TemplateRect::y),
               Field("margin", &TemplateRect::margin), Field("size", &TemplateRect::size),
               Field("pivot", &TemplateRect::pivot));
};

struct Span {
    float anchorMin, anchorMax, offsetMin, offsetMax;
    float limit = RectTransform::unlimitedSize;
};

/// Returns the anchors and offsets of a rectangle along one axis. `low` and `high` are distances
/// from the parent's edges, and `offset` is relative to the parent's centre.
Span ComputeSpan(const Span& before, std::optional<float> low, std::optional<float> high,
                 std::optional<float> length, std::optional<float> offset) {
    if (low && high) return {0, 1, *low, -*high, length.value_or(RectTransform::unlimitedSize)};
    if (!low && !high && !length && !offset) return before;
    const bool isStretched = before.anchorMin != before.anchorMax;
    if (isStretched && !length) {
        // Unspecified edges keep their position.
        const float move = offset.value_or(0);
        return {0, 1, low.value_or(before.offsetMin + move),
                high ? -*high : before.offsetMax + move, before.limit};
    }
    if (!low && !high && !offset && before.limit < RectTransform::unlimitedSize) {
        return {0, 1, before.offsetMin, before.offsetMax, *length};
    }
    const float size = length.value_or(before.offsetMax - before.offsetMin);
    if (low) return {0, 0, *low, *low + size};
    if (high) return {1, 1, -*high - size, -*high};
    if (offset || isStretched) {
        const float center = offset.value_or(0);
        return {0.5f, 0.5f, center - size / 2, center + size / 2};
    }
    // Only the length is specified, so the edge or centre at the anchor keeps its position.
    const float anchor = before.anchorMin;
    const float fixedPosition = before.offsetMin + (before.offsetMax - before.offsetMin) * anchor;
    return {anchor, anchor, fixedPosition - size * anchor, fixedPosition + size * (1 - anchor)};
}

/// The transform of an object in a template, relative to its parent. Rectangles use `x` and `y`
/// instead of `position`.
struct TemplateTransform {
    std::optional<Vector3> position, rotation, scale;

    static constexpr auto fields = Fields(Field("position", &TemplateTransform::position),
                                          Field("rotation", &TemplateTransform::rotation),
                                          Field("scale", &TemplateTransform::scale));
};

/// True if `node` contains UI objects without their own canvas.
bool ContainsUi(const Node& node) {
    for (int i = 0; i < node.ChildCount(); ++i) {
        const Node& child = node.Child(i);
        if (RectTransform::Of(&child) ? !child.Peek<Canvas>() : ContainsUi(child)) return true;
    }
    return false;
}

void ReadLayout(Node& node, const Json& allMembers, const JsonPath& source) {
    Json members = allMembers, transformMembers = Json::object();
    for (const char* name : {"position", "rotation", "scale"}) {
        if (!members.contains(name)) continue;
        transformMembers[name] = members[name];
        members.erase(name);
    }
    TemplateTransform transform;
    ReadJson(transformMembers, transform, source);
    if (transform.rotation) node.transform.SetEulerAngles(*transform.rotation);
    if (transform.scale) node.transform.SetScale(*transform.scale);

    RectTransform* rect = RectTransform::Of(&node);
    const bool isNew = !rect || allMembers.empty();
    if (!rect) {
        if (members.empty() && !RectTransform::Of(node.Parent()) && !ContainsUi(node)) {
            if (transform.position) node.transform.SetPosition(*transform.position);
            return;
        }
        rect = static_cast<RectTransform*>(&node.AddPendingComponent(TypeOf<RectTransform>()));
    }
    if (isNew) {
        rect->SetAnchors({0, 0}, {1, 1});
        rect->SetOffsets({0, 0}, {0, 0});
    }
    TemplateRect layout;
    ReadJson(members, layout, source);
    if (transform.position)
        source.ThrowError("objects with a rectangle use x and y instead of position");
    if (layout.size) {
        if (!layout.width) layout.width = layout.size->x;
        if (!layout.height) layout.height = layout.size->y;
    }
    if (layout.margin) {
        for (auto* edge : {&layout.left, &layout.right, &layout.top, &layout.bottom}) {
            if (!*edge) *edge = layout.margin;
        }
    }
    if (layout.pivot) {
        const Vector2 min = rect->OffsetMin(), max = rect->OffsetMax();
        rect->SetPivot(*layout.pivot);
        rect->SetOffsets(min, max);
    }
    const Vector2 min = rect->OffsetMin(), max = rect->OffsetMax();
    const Vector2 anchorMin = rect->AnchorMin(), anchorMax = rect->AnchorMax();
    const Vector2 limit = rect->MaxSize();
    const Span horizontalSpan = ComputeSpan({anchorMin.x, anchorMax.x, min.x, max.x, limit.x},
                                            layout.left, layout.right, layout.width, layout.x);
    const Span verticalSpan = ComputeSpan({anchorMin.y, anchorMax.y, min.y, max.y, limit.y},
                                          layout.bottom, layout.top, layout.height, layout.y);
    rect->SetAnchors({horizontalSpan.anchorMin, verticalSpan.anchorMin},
                     {horizontalSpan.anchorMax, verticalSpan.anchorMax});
    rect->SetOffsets({horizontalSpan.offsetMin, verticalSpan.offsetMin},
                     {horizontalSpan.offsetMax, verticalSpan.offsetMax});
    rect->SetMaxSize({horizontalSpan.limit, verticalSpan.limit});
}

}  // namespace

void StartUi() {
    Service<ComponentRegistry>()
        .Register<RectTransform, Canvas, CanvasGroup, Mask, Image, RawImage, Polygon, Text, Outline,
                  LayoutElement, VerticalGroup, HorizontalGroup, GridGroup, Button, Toggle,
                  ToggleGroup, Slider, InputField, Dropdown, ScrollArea, SafeArea, Bleed,
                  Bystanders, Camera, BoxCollider, CapsuleCollider, BoxCollider2D, CircleCollider2D,
                  Animator, Particles, ParticleImage, ModelRenderer, Locator, Shadow, Sky,
                  SphereCollider, SpriteRenderer, ParticleRenderer, Room2D, Body2D, DepthOfField,
                  ScreenTransitionImageEffect, CameraTransition, ScreenFork, VideoPlayer>();
    RegisterAnimatableProperties();
    Service<Templates>().SetLayoutReader(ReadLayout);
    Service<Canvases>();
    Service<EventSystem>();
}

}  // namespace ruvo::host
