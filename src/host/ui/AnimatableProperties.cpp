#include "host/ui/AnimatableProperties.h"

#include "base/Services.h"
#include "host/motion/AnimatorController.h"
#include "host/render/World.h"
#include "host/ui/Canvas.h"
#include "host/ui/Graphic.h"

namespace ruvo::host {

namespace {

template <class T>
T* Find(Node& node) {
    if constexpr (std::is_same_v<T, Transform>) {
        return &node.transform;
    } else {
        return node.Get<T>();
    }
}

/// Creates a property from a getter and a setter for components of type `T`.
template <class T, class Get, class Set>
AnimatableProperty MakeProperty(Get, Set) {
    return {[](Node& node) -> std::optional<float> {
                T* const component = Find<T>(node);
                if (!component) return std::nullopt;
                return Get()(*component);
            },
            [](Node& node, float value) {
                if (T* const component = Find<T>(node)) Set()(*component, value);
            }};
}

template <int axis>
AnimatableProperty AnchoredPosition() {
    return MakeProperty<RectTransform>([](auto& rect) { return rect.AnchoredPosition()[axis]; },
                                       [](auto& rect, float value) {
                                           Vector2 position = rect.AnchoredPosition();
                                           position[axis] = value;
                                           rect.SetAnchoredPosition(position);
                                       });
}

template <int axis>
AnimatableProperty Position() {
    return MakeProperty<Transform>([](auto& transform) { return transform.Position()[axis]; },
                                   [](auto& transform, float value) {
                                       Vector3 position = transform.Position();
                                       position[axis] = value;
                                       transform.SetPosition(position);
                                   });
}

template <int axis>
AnimatableProperty Rotation() {
    return MakeProperty<Transform>([](auto& transform) { return transform.EulerAngles()[axis]; },
                                   [](auto& transform, float value) {
                                       Vector3 degrees = transform.EulerAngles();
                                       degrees[axis] = value;
                                       transform.SetEulerAngles(degrees);
                                   });
}

/// Animates a colour channel of an object's `Graphic` or `Renderable`.
template <float Color::* channel>
AnimatableProperty ColorChannel() {
    return {[](Node& node) -> std::optional<float> {
                if (const auto* const graphic = node.Get<Graphic>()) {
                    return graphic->GetColor().*channel;
                }
                const auto* const renderable = node.Get<Renderable>();
                if (!renderable) return std::nullopt;
                return renderable->material.color.*channel;
            },
            [](Node& node, float value) {
                if (auto* const graphic = node.Get<Graphic>()) {
                    Color color = graphic->GetColor();
                    color.*channel = value;
                    graphic->SetColor(color);
                } else if (auto* const renderable = node.Get<Renderable>()) {
                    renderable->material.color.*channel = value;
                }
            }};
}

}  // namespace

void RegisterAnimatableProperties() {
    Service<AnimatableProperties>() = {
        {"x", AnchoredPosition<0>()},
        {"y", AnchoredPosition<1>()},
        {"scale",
         MakeProperty<Transform>([](auto& transform) { return transform.Scale().x; },
                                 [](auto& transform, float value) {
                                     const bool isFlat = transform.GetOverride() != nullptr;
                                     transform.SetScale({value, value, isFlat ? 1 : value});
                                 })},
        {"turn",
         MakeProperty<Transform>(
             [](auto& transform) {
                 // Wraps the angle to ±180°, so that objects take the shortest way back.
                 const float degrees = transform.EulerAngles().z;
                 return degrees > 180 ? degrees - 360 : degrees;
             },
             [](auto& transform, float value) { transform.SetEulerAngles({0, 0, value}); })},
        {"alpha",
         MakeProperty<CanvasGroup>([](auto& group) { return group.Alpha(); },
                                   [](auto& group, float value) { group.SetAlpha(value); })},
        {"position.x", Position<0>()},
        {"position.y", Position<1>()},
        {"position.z", Position<2>()},
        {"rotation.x", Rotation<0>()},
        {"rotation.y", Rotation<1>()},
        {"rotation.z", Rotation<2>()},
        {"fieldOfView",
         MakeProperty<Camera>([](auto& camera) { return camera.fieldOfView; },
                              [](auto& camera, float value) { camera.fieldOfView = value; })},
        {"color.r", ColorChannel<&Color::r>()},
        {"color.g", ColorChannel<&Color::g>()},
        {"color.b", ColorChannel<&Color::b>()},
        {"color.a", ColorChannel<&Color::a>()},
    };
}

}  // namespace ruvo::host
