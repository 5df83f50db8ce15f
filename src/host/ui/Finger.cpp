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

/// Whether the player would look longer. A game that stands still doesn't get ready.
bool MustWait(Vector2 point, int frames) {
    constexpr int most = 60;
    return frames < most && !EventSystem::Current().MayTapAt(point);
}

}  // namespace

Vector2 Finger::MiddleOf(const Node& node) {
    const RectTransform* rect = RectTransform::Of(&node);
    if (!rect || !node.IsActiveInHierarchy()) {
        throw std::logic_error("\"" + node.Name() + "\" cannot be touched.");
    }
    return rect->ToScreen(rect->GetRect().Center());
}

const Node& Finger::Find(std::string_view path) {
    const Node* node = Service<Scenes>().FindPath(path);
    if (!node) throw std::logic_error("There is no active \"" + std::string(path) + "\".");
    return *node;
}

void Finger::Press(Vector2 point) {
    place = point;
    Service<Input>().Press(point, number);
    Application::Current().Frame();
}

void Finger::MoveTo(Vector2 point, double seconds) {
    const Vector2 start = place;
    const int frames = std::max(1, static_cast<int>(std::lround(seconds * 60)));
    for (int i = 1; i <= frames; ++i) {
        place = start + (point - start) * (static_cast<float>(i) / static_cast<float>(frames));
        Service<Input>().Move(place, number);
        Application::Current().Frame(seconds / frames);
    }
}

void Finger::Release() {
    Service<Input>().Release(place, number);
    Application::Current().Frame();
}

void Finger::Tap(Vector2 point) {
    for (int frames = 0; MustWait(point, frames); ++frames) Application::Current().Frame();
    TapAtOnce(point);
}

void Finger::Tap(const Node& node) {
    const Ref<const Node> target = &node;
    Vector2 point = MiddleOf(node);
    for (int frames = 0; MustWait(point, frames); ++frames) {
        Application::Current().Frame();
        if (!target || !target->IsActiveInHierarchy()) return;
        point = MiddleOf(*target);
    }
    TapAtOnce(point);
}

void Finger::TapAtOnce(Vector2 point) {
    Press(point);
    Release();
}

void Finger::DoubleClick(const Node& node, double pause) {
    const Vector2 point = MiddleOf(node);
    Tap(point);
    Application::Current().PlayFor(pause);
    TapAtOnce(point);
}

}  // namespace ruvo::host
