#include "host/ui/Finger.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Input.h"
#include "host/objects/Scenes.h"
#include "host/ui/EventSystem.h"
#include "host/ui/RectTransform.h"

namespace ruvo::host {

namespace {

/// True if a tap would still be ignored as accidental. Gives up after 60 frames.
bool ShouldKeepWaiting(Vector2 point, int frames) {
    constexpr int maxFrames = 60;
    return frames < maxFrames && !EventSystem::Current().CanTapAt(point);
}

}  // namespace

Vector2 Finger::GetCenter(const Node& node) {
    const RectTransform* rect = RectTransform::Of(&node);
    if (!rect || !node.IsActiveInHierarchy()) {
        throw std::logic_error("Can't tap \"" + node.Name() +
                               "\", because it is inactive or has no rectangle");
    }
    return rect->LocalToScreen(rect->GetRect().Center());
}

const Node& Finger::Find(std::string_view path) {
    const Node* node = Service<Scenes>().FindNodeByPath(path);
    if (!node) throw std::logic_error("Can't find an active object \"" + std::string(path) + "\"");
    return *node;
}

void Finger::Press(Vector2 point) {
    position = point;
    Service<Input>().Press(point, number);
    Application::Current().AdvanceFrame();
}

void Finger::MoveTo(Vector2 point, double seconds) {
    const Vector2 start = position;
    const int frames = std::max(1, static_cast<int>(std::lround(seconds * 60)));
    for (int i = 1; i <= frames; ++i) {
        position = start + (point - start) * (static_cast<float>(i) / static_cast<float>(frames));
        Service<Input>().Move(position, number);
        Application::Current().AdvanceFrame(seconds / frames);
    }
}

void Finger::Release() {
    Service<Input>().Release(position, number);
    Application::Current().AdvanceFrame();
}

void Finger::Tap(Vector2 point) {
    for (int frames = 0; ShouldKeepWaiting(point, frames); ++frames)
        Application::Current().AdvanceFrame();
    TapImmediately(point);
}

void Finger::Tap(const Node& node) {
    const Ref<const Node> target = &node;
    Vector2 point = GetCenter(node);
    for (int frames = 0; ShouldKeepWaiting(point, frames); ++frames) {
        Application::Current().AdvanceFrame();
        if (!target || !target->IsActiveInHierarchy()) return;
        point = GetCenter(*target);
    }
    TapImmediately(point);
}

void Finger::TapImmediately(Vector2 point) {
    Press(point);
    Release();
}

void Finger::DoubleTap(const Node& node, double pause) {
    const Vector2 point = GetCenter(node);
    Tap(point);
    Application::Current().RunFor(pause);
    TapImmediately(point);
}

}  // namespace ruvo::host
