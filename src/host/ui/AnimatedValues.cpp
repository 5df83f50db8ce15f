#include "host/ui/AnimatedValues.h"

#include "base/Services.h"
#include "host/motion/AnimatorController.h"
#include "host/render/World.h"
#include "host/ui/Canvas.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

namespace {

template <class Part>
Part* Find(Node& node) {
    if constexpr (std::is_same_v<Part, Transform>) {
        return &node.transform;
    } else {
        return node.Get<Part>();
    }
}

/// Creates an animated value from a getter and a setter of `Part`.
template <class Part, class Get, class Set>
AnimatedValue Of(Get, Set) {
    return {[](Node& node) -> std::optional<float> {
                Part* const part = Find<Part>(node);
                if (!part) return std::nullopt;
                return Get()(*part);
            },
            [](Node& node, float value) {
                if (Part* const part = Find<Part>(node)) Set()(*part, value);
            }};
}

template <int axis>
AnimatedValue RectPosition() {
    return Of<RectTransform>([](auto& rect) { return rect.AnchoredPosition()[axis]; },
                             [](auto& rect, float value) {
                                 Vector2 position = rect.AnchoredPosition();
                                 position[axis] = value;
                                 rect.SetAnchoredPosition(position);
                             });
}

template <int axis>
AnimatedValue Position() {
    return Of<Transform>([](auto& transform) { return transform.Position()[axis]; },
                         [](auto& transform, float value) {
                             Vector3 position = transform.Position();
                             position[axis] = value;
                             transform.SetPosition(position);
                         });
}

template <int axis>
AnimatedValue Rotation() {
    return Of<Transform>([](auto& transform) { return transform.EulerAngles()[axis]; },
                         [](auto& transform, float value) {
                             Vector3 degrees = transform.EulerAngles();
                             degrees[axis] = value;
                             transform.SetEulerAngles(degrees);
                         });
}

/// Animates a colour channel of an object's `Graphic` or `Renderable`.
template <float Color::* channel>
AnimatedValue Tint() {
    return {[](Node& node) -> std::optional<float> {
                if (const auto* const graphic = node.Get<Graphic>()) {
                    return graphic->GetColor().*channel;
                }
                const auto* const visible = node.Get<Renderable>();
                if (!visible) return std::nullopt;
                return visible->material.color.*channel;
            },
            [](Node& node, float value) {
                if (auto* const graphic = node.Get<Graphic>()) {
                    Color color = graphic->GetColor();
                    color.*channel = value;
                    graphic->SetColor(color);
                } else if (auto* const visible = node.Get<Renderable>()) {
                    visible->material.color.*channel = value;
                }
            }};
}

}  // namespace

void RegisterAnimatedValues() {
    Service<AnimatedValues>() = {
        {"x", RectPosition<0>()},
        {"y", RectPosition<1>()},
        {"scale", Of<Transform>([](auto& transform) { return transform.Scale().x; },
                                [](auto& transform, float value) {
                                    const bool isFlat = transform.GetPlacement() != nullptr;
                                    transform.SetScale({value, value, isFlat ? 1 : value});
                                })},
        {"turn",
         Of<Transform>(
             [](auto& transform) {
                 // Wraps the angle to ±180°, so that objects rotate back the short way.
                 const float degrees = transform.EulerAngles().z;
                 return degrees > 180 ? degrees - 360 : degrees;
             },
             [](auto& transform, float value) { transform.SetEulerAngles({0, 0, value}); })},
        {"alpha", Of<CanvasGroup>([](auto& group) { return group.Alpha(); },
                                  [](auto& group, float value) { group.SetAlpha(value); })},
        {"position.x", Position<0>()},
        {"position.y", Position<1>()},
        {"position.z", Position<2>()},
        {"rotation.x", Rotation<0>()},
        {"rotation.y", Rotation<1>()},
        {"rotation.z", Rotation<2>()},
        {"fieldOfView", Of<Camera>([](auto& camera) { return camera.fieldOfView; },
                                   [](auto& camera, float value) { camera.fieldOfView = value; })},
        {"color.r", Tint<&Color::r>()},
        {"color.g", Tint<&Color::g>()},
        {"color.b", Tint<&Color::b>()},
        {"color.a", Tint<&Color::a>()},
    };
}

}  // namespace ruvo::host
