#include "host/ui/EventSystem.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Input.h"
#include "host/device/Screen.h"
#include "host/time/Clock.h"
#include "host/ui/Canvases.h"

namespace ruvo::host {

namespace {

/// Those components of an object that can hear now.
template <class Handler>
std::vector<Handler*> Listeners(const Node& node) {
    std::vector<Handler*> handlers = node.GetAll<Handler>();
    std::erase_if(handlers,
                  [](Handler* handler) { return !dynamic_cast<Component&>(*handler).IsRunning(); });
    return handlers;
}

template <class Handler>
Node* Nearest(Node* node) {
    while (node && Listeners<Handler>(*node).empty()) node = node->Parent();
    return node;
}

/// Tells all components of an object. One may destroy the object; the others still hear.
template <class Handler, class What>
void Tell(const Ref<Node>& node, void (Handler::*event)(const What&),
          const std::type_identity_t<What>& what) {
    if (!node) return;
    for (Handler* handler : Listeners<Handler>(*node)) {
        try {
            (handler->*event)(what);
        } catch (...) {
            Log::CurrentException("A touch or a key failed");
        }
    }
}

constexpr int32_t mouseId = -1;

struct Replacement {
    Ref<EventSystem> system;
};

struct Guarding {
    Ref<TouchGuard> guard;
};

struct Ground {
    Ref<Node> node;
};

/// The object, or none when the guard is against it.
Node* IfAllowed(Node* node, bool (TouchGuard::*may)(const Node&) const) {
    const TouchGuard* const guard = Service<Guarding>().guard.Get();
    return node && guard && !(guard->*may)(*node) ? nullptr : node;
}

/// What a click on this object would reach, or none.
Node* ClickTarget(Node* touched) {
    return IfAllowed(Nearest<PointerClickHandler>(touched), &TouchGuard::MayPress);
}

/// What would hear a press on this object, or none.
Node* PressTarget(Node* touched) {
    Node* const pressed = IfAllowed(Nearest<PointerDownHandler>(touched), &TouchGuard::MayPress);
    return pressed ? pressed : ClickTarget(touched);
}

/// Whether it is drawn over the other one.
bool IsAbove(const Node& node, const Node& other) {
    const Canvas* const canvas = RectTransform::Of(&node)->GetSortingCanvas();
    const Canvas* const below = RectTransform::Of(&other)->GetSortingCanvas();
    return canvas && below && Service<Canvases>().IsAbove(*canvas, *below);
}

Vector2 WheelStep(const Node& node) {
    Vector2 step(0);
    for (const DragHandler* const handler : Listeners<DragHandler>(node)) {
        step = glm::max(step, handler->WheelStep());
    }
    return step;
}

}  // namespace

EventSystem::EventSystem()
    : turn(Application::Current().During(FramePhase::InterfaceEvents, [this] { Process(); })) {}

EventSystem& EventSystem::Current() {
    const auto& replacement = Service<Replacement>().system;
    return replacement ? *replacement : Service<EventSystem>();
}

void EventSystem::SetCurrent(EventSystem* value) {
    Service<Replacement>().system = value;
}

void EventSystem::SetGuard(Ref<TouchGuard> value) {
    Service<Guarding>().guard = std::move(value);
}

void EventSystem::SetGround(Ref<Node> value) {
    Service<Ground>().node = std::move(value);
}

void EventSystem::Click(const Node& node) {
    const auto pointer = std::make_shared<Pointer>();
    const auto* const rect = RectTransform::Of(&node);
    pointer->position = pointer->pressPosition = rect->ToScreen(rect->GetRect().Center());
    const Graphic* const top = Service<Canvases>().FindAt(pointer->position);
    Node* const clicked = Nearest<PointerClickHandler>(top ? &top->GetNode() : nullptr);
    if (clicked != &node || !IfAllowed(clicked, &TouchGuard::MayPress)) return;
    Tell(clicked, &PointerClickHandler::OnPointerClick, pointer);
}

std::shared_ptr<Pointer> EventSystem::Find(int32_t id) const {
    const auto found = std::ranges::find(pointers, id, &Pointer::id);
    return found == pointers.end() ? nullptr : *found;
}

bool EventSystem::IsOverInterface(int32_t pointerId) const {
    const auto& input = Service<Input>();
    const bool isMouse = pointerId == mouseId && input.HasTouch();
    const auto pointer = Find(isMouse ? input.MouseFinger() : pointerId);
    return pointer && (pointer->over || pointer->isUnheard);
}

void EventSystem::SetFocus(Node& node) {
    auto front = fronts.end() - 1;
    const auto holds = [&] { return front->popup && node.IsInside(*front->popup); };
    while (front != fronts.begin() && !holds()) --front;
    front->focus = &node;
}

void EventSystem::LoseFocus(const Node& node) {
    for (Front& front : fronts) {
        if (front.focus == &node) front.focus = nullptr;
        if (front.interrupted == &node) front.interrupted = nullptr;
    }
}

void EventSystem::PutInFront(Node& popup) {
    std::erase_if(fronts, [&](const Front& front) { return front.popup == &popup; });
    // Something else may lie over it, such as a film that plays.
    const auto above = std::find_if(fronts.begin() + 1, fronts.end(), [&](const Front& front) {
        return front.popup && IsAbove(*front.popup, popup);
    });
    Front& behind = *std::prev(above);
    if (!behind.focus) behind.focus = behind.interrupted;
    fronts.emplace(above, &popup);
}

void EventSystem::ForgetClosed() {
    // The first one is the screens.
    const auto closed = std::remove_if(fronts.begin() + 1, fronts.end(), [](const Front& front) {
        return !front.popup || !front.popup->IsActiveInHierarchy();
    });
    fronts.erase(closed, fronts.end());
}

void EventSystem::CountSeconds() {
    // Nobody sees anything during a long frame.
    const float frame = std::min(Service<Clock>().UnscaledDeltaTime(), Clock::maxFrameDelta);
    fronts.back().seenFor += frame;
    if (lastTap) lastTap->age += frame;
}

void EventSystem::TakeTyping() {
    for (const Typing& typing : Service<Input>().Typed()) {
        // One key may close a popup, and the next one is for what lies behind.
        ForgetClosed();
        const Front front = fronts.back();
        Tell(front.focus ? front.focus : front.popup, &TypingHandler::OnTyped, typing);
    }
}

void EventSystem::Process() {
    if (&Current() != this) {
        for (const auto& pointer : std::vector(pointers)) Release(pointer, true);
        return StopWheel();
    }
    ForgetClosed();
    CountSeconds();
    // What was typed before a press was meant for who had the keys then.
    TakeTyping();
    auto& input = Service<Input>();
    std::vector<Touch> touches = input.Touches();
    if (!input.HasTouch())
        std::erase_if(touches, [](const Touch& touch) { return touch.finger > 0; });
    for (Touch& touch : touches) {
        if (!input.HasTouch()) touch.finger = mouseId;
        if (touch.phase == Touch::Phase::Began) {
            Press(touch.finger, touch.position);
        } else if (const auto pointer = Find(touch.finger)) {
            Move(pointer, touch.position);
            const bool isCanceled = touch.phase == Touch::Phase::Canceled;
            if (isCanceled || touch.phase == Touch::Phase::Ended) Release(pointer, isCanceled);
        }
    }
    if (pointers.empty() && input.WheelTurn() != Vector2(0)) TurnWheel(input.WheelTurn());
    if (wheel) MoveWheel();
    // Also while a popup has the keys: once it closes, the very next one is a letter again.
    input.SetWantsText(
        std::ranges::any_of(fronts, [](const Front& front) { return bool(front.focus); }));
}

void EventSystem::Press(int32_t id, Vector2 position) {
    StopWheel();
    const auto pointer = pointers.emplace_back(std::make_shared<Pointer>());
    pointer->id = id;
    pointer->position = pointer->pressPosition = position;
    LookBelow(pointer);
    Node* const node = pointer->over.Get();
    pointer->pressCamera = pointer->enterCamera;

    pointer->dragged = IfAllowed(Nearest<DragHandler>(node), &TouchGuard::MayDrag);
    pointer->isUnheard = !MayTapAt(position);
    if (!pointer->isUnheard) {
        pointer->clickTarget = ClickTarget(node);
        pointer->pressed = PressTarget(node);
        TakeKeysFor(node);
    }
    Tell(pointer->dragged, &DragHandler::OnDragPossible, pointer);
    Tell(pointer->pressed, &PointerDownHandler::OnPointerDown, pointer);
}

void EventSystem::TakeKeysFor(const Node* tapped) {
    Front& front = fronts.back();
    front.interrupted = nullptr;
    if (!front.focus || (tapped && tapped->IsInside(*front.focus))) return;
    const auto writers = Listeners<TypingHandler>(*front.focus);
    if (std::ranges::any_of(writers, &TypingHandler::KeepsKeys)) return;
    front.interrupted = std::exchange(front.focus, nullptr);
}

bool EventSystem::MayTapAt(Vector2 position) const {
    // In seconds.
    constexpr float longestDoubleClick = 0.33f, shortestLook = 0.4f, shortestWay = 0.2f;
    // A finger that means one place seldom hits two so far apart. On a taller screen nothing is
    // larger.
    const Vector2 screen = Service<Screen>().Size();
    const float samePlace = 0.05f * std::min(screen.y, screen.x * 16 / 9);
    const auto isAsideOf = [&](Vector2 place) {
        return glm::distance(place, position) >= samePlace;
    };
    const Graphic* const hit = Service<Canvases>().FindAt(position);
    Node* const over = hit ? &hit->GetNode() : nullptr;
    const Front& front = fronts.back();
    // Whoever has gone to a button has seen it, unless they were running after things in the world.
    const bool hasGoneThere = lastTap && !lastTap->isInWorld && isAsideOf(lastPlace);
    const bool isNew = front.popup && front.seenFor < (hasGoneThere ? shortestWay : shortestLook);
    if (isNew && over && over->IsInside(*front.popup)) return false;

    if (!lastTap) return true;
    // What a popup uncovers when it closes is as new as one that comes.
    const bool isUncovered = front.popup && !lastTap->isInWorld && !lastTap->heardBy;
    if (lastTap->age >= (isUncovered ? shortestLook : longestDoubleClick)) return true;
    if (isAsideOf(lastTap->position)) return true;
    if (lastTap->isInWorld) return !over;
    Node* const pressed = PressTarget(over);
    return pressed && pressed == lastTap->heardBy &&
           std::ranges::any_of(Listeners<PointerDownHandler>(*pressed),
                               &PointerDownHandler::HearsEachTap);
}

void EventSystem::LookBelow(const std::shared_ptr<Pointer>& pointer) {
    const Graphic* const hit = Service<Canvases>().FindAt(pointer->position);
    if (hit) pointer->enterCamera = hit->GetRectTransform().GetCamera();
    SetOver(pointer, hit ? &hit->GetNode() : nullptr);
}

void EventSystem::SetOver(const std::shared_ptr<Pointer>& pointer, Node* node) {
    const Ref<Node> before = std::exchange(pointer->over, node);
    if (before == node) return;
    for (Node* left = before.Get(); left && !(node && node->IsInside(*left));) {
        Node* const next = left->Parent();
        Tell(left, &PointerExitHandler::OnPointerExit, pointer);
        left = next;
    }
    for (Node* entered = node; entered && !(before && before->IsInside(*entered));) {
        Node* const next = entered->Parent();
        Tell(entered, &PointerEnterHandler::OnPointerEnter, pointer);
        entered = next;
    }
}

void EventSystem::Move(const std::shared_ptr<Pointer>& pointer, Vector2 position) {
    pointer->delta = position - pointer->position;
    pointer->position = position;
    // Also for a finger that rests: what lies below it may have changed.
    LookBelow(pointer);
    if (pointer->delta == Vector2(0) || !pointer->dragged) return;
    if (!pointer->isDragging) {
        if (glm::distance(position, pointer->pressPosition) < dragThreshold) return;
        BeginDrag(pointer);
    }
    Tell(pointer->dragged, &DragHandler::OnDrag, pointer);
}

void EventSystem::BeginDrag(const std::shared_ptr<Pointer>& pointer) {
    pointer->isDragging = true;
    if (pointer->pressed != pointer->dragged) {
        const Ref<Node> pressed = std::exchange(pointer->pressed, nullptr);
        pointer->clickTarget = nullptr;
        Tell(pressed, &PointerUpHandler::OnPointerUp, pointer);
    }
    Tell(pointer->dragged, &BeginDragHandler::OnBeginDrag, pointer);
}

void EventSystem::Release(const std::shared_ptr<Pointer>& pointer, bool isCanceled) {
    std::erase(pointers, pointer);
    pointer->isCanceled = isCanceled;
    if (!isCanceled) lastPlace = pointer->position;
    if (!isCanceled && !pointer->isUnheard) RememberTap(*pointer);
    Tell(pointer->pressed, &PointerUpHandler::OnPointerUp, pointer);
    if (!isCanceled) {
        Node* const below = pointer->over.Get();
        if (pointer->clickTarget && Nearest<PointerClickHandler>(below) == pointer->clickTarget) {
            Tell(pointer->clickTarget, &PointerClickHandler::OnPointerClick, pointer);
        }
        if (pointer->isDragging) {
            Tell(Nearest<DropHandler>(pointer->over.Get()), &DropHandler::OnDrop, pointer);
        }
    }
    if (std::exchange(pointer->isDragging, false)) {
        Tell(pointer->dragged, &EndDragHandler::OnEndDrag, pointer);
    }
    SetOver(pointer, nullptr);
}

void EventSystem::RememberTap(const Pointer& pointer) {
    lastTap.reset();
    const bool isInWorld = !pointer.pressed && !pointer.over;
    // Nobody double-clicks what doesn't hear a press.
    if (pointer.isDragging || (!pointer.pressed && !isInWorld)) return;
    lastTap = {pointer.position, pointer.pressed, isInWorld};
}

void EventSystem::TurnWheel(Vector2 notches) {
    const Vector2 place = Service<Input>().MousePosition();
    const Graphic* const hit = Service<Canvases>().FindAt(place);
    Node* target = hit ? &hit->GetNode() : Service<Ground>().node.Get();
    while (target && WheelStep(*target) == Vector2(0)) target = target->Parent();
    if (!IfAllowed(target, &TouchGuard::MayDrag)) return StopWheel();
    if (!wheel || wheel->dragged != target) {
        StopWheel();
        wheel = std::make_shared<Pointer>();
        wheel->isWheel = true;
        wheel->position = wheel->pressPosition = place;
        wheel->dragged = target;
        BeginDrag(wheel);
    }
    const Vector2 step = WheelStep(*target);
    // What only moves sideways follows every wheel.
    const bool isUpright = std::abs(notches.y) > std::abs(notches.x);
    if (step.y == 0 && isUpright) notches = {-notches.y, 0};
    wheelRest -= notches * step;
}

void EventSystem::MoveWheel() {
    constexpr float haste = 15, shortest = 1;
    const bool isLast = glm::length(wheelRest) < shortest;
    const float share = isLast ? 1 : 1 - std::exp(-haste * Service<Clock>().UnscaledDeltaTime());
    wheel->delta = wheelRest * share;
    wheel->position += wheel->delta;
    wheelRest -= wheel->delta;
    Tell(wheel->dragged, &DragHandler::OnDrag, wheel);
    if (isLast) StopWheel();
}

void EventSystem::StopWheel() {
    wheelRest = Vector2(0);
    if (const auto stopped = std::exchange(wheel, nullptr)) Release(stopped, true);
}

}  // namespace ruvo::host
