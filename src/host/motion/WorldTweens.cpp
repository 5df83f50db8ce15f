#include "host/motion/WorldTweens.h"

#include <glm/gtc/quaternion.hpp>

namespace ruvo::host {

Tween MoveToWorldPosition(Node& node, Vector3 position, float seconds) {
    Transform& transform = node.transform;
    return Change(
        node, [&] { return transform.WorldPosition(); },
        [&](Vector3 value) { transform.SetWorldPosition(value); }, position, seconds);
}

Tween RotateTowards(Node& node, Vector3 point, float seconds) {
    return Tween(node, seconds, [&node, point] {
        Transform& transform = node.transform;
        const Quaternion start = transform.WorldRotation();
        transform.LookAlong(point - transform.WorldPosition());
        const Quaternion end = transform.WorldRotation();
        transform.SetWorldRotation(start);
        return [&transform, start, end](float progress) {
            transform.SetWorldRotation(glm::slerp(start, end, progress));
        };
    });
}

Tween FadeTo(Renderable& renderable, float alpha, float seconds) {
    float& value = renderable.material.color.a;
    return Change(
        renderable, [&] { return value; }, [&](float newAlpha) { value = newAlpha; }, alpha,
        seconds);
}

}  // namespace ruvo::host
