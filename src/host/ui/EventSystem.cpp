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

/// Returns an object's running components that implement `Handler`.
template <class Handler>
std::vector<Handler*> GetActiveHandlers(const Node& node) {
    std::vector<Handler*> handlers = node.GetAll<Handler>();
    std::erase_if(handlers,
                  [](Handler* handler) { return !dynamic_cast<Component&>(*handler).IsRunning(); });
    return handlers;
}

template <class Handler>
Node* FindNearestHandler(Node* node) {
    while (node && GetActiveHandlers<Handler>(*node).empty()) node = node->Parent();
    return node;
}

/// Sends an event to all handlers of an object, even if one destroys the object. Logs exceptions.
template <class Handler, class What>
void SendEvent(const Ref<Node>& node, void (Handler::*event)(const What&),
               const std::type_identity_t<What>& what) {
    if (!node) return;
    for (Handler* handler : GetActiveHandlers<Handler>(*node)) {
        try {
            (handler->*event)(what);
        } catch (...) {
            Log::CurrentException("An input handler failed");
        }
    }
}

constexpr int32_t mouseId = -1;

struct CurrentOverride {
    Ref<EventSystem> system;
};

struct ActiveTouchGuard {
    Ref<TouchGuard> guard;
};

struct Ground {
    Ref<Node> node;
};

/// Returns `node`, or null if the guard rejects it.
Node* FilterByGuard(Node* node, bool (TouchGuard::*may)(const Node&) const) {
    const TouchGuard* const guard = Service<ActiveTouchGuard>().guard.Get();
    return node && guard && !(guard->*may)(*node) ? nullptr : node;
}

/// Returns the object that would receive a click on `touched`, or null.
Node* FindClickTarget(Node* touched) {
    return FilterByGuard(FindNearestHandler<PointerClickHandler>(touched), &TouchGuard::CanPress);
}

/// Returns the object that would receive a press on `touched`, or null.
Node* FindPressTarget(Node* touched) {
    Node* const pressed =
        FilterByGuard(FindNearestHandler<PointerDownHandler>(touched), &TouchGuard::CanPress);
    return pressed ? pressed : FindClickTarget(touched);
}

/// True if `node` is drawn above `other`.
bool IsAbove(const Node& node, const Node& other) {
    const Canvas* const canvas = RectTransform::Of(&node)->GetSortingCanvas();
    const Canvas* const below = RectTransform::Of(&other)->GetSortingCanvas();
    return canvas && below && Service<Canvases>().IsAbove(*canvas, *below);
}

Vector2 WheelStep(const Node& node) {
    Vector2 step(0);
    for (const DragHandler* const handler : GetActiveHandlers<DragHandler>(node)) {
        step = glm::max(step, handler->WheelStep());
    }
    return step;
}

}  // namespace

EventSystem::EventSystem()
    : uiEventPhase(Application::Current().Subscribe(FramePhase::UiEvents, [this] { Process(); })) {}

EventSystem& EventSystem::Current() {
    const auto& replacement = Service<CurrentOverride>().system;
    return replacement ? *replacement : Service<EventSystem>();
}

void EventSystem::SetCurrent(EventSystem* value) {
    Service<CurrentOverride>().system = value;
}

void EventSystem::SetGuard(Ref<TouchGuard> value) {
    Service<ActiveTouchGuard>().guard = std::move(value);
}

void EventSystem::SetWheelFallback(Ref<Node> value) {
    Service<Ground>().node = std::move(value);
}

void EventSystem::Click(const Node& node) {
    const auto pointer = std::make_shared<Pointer>();
    const auto* const rect = RectTransform::Of(&node);
    pointer->position = pointer->pressPosition = rect->ToScreen(rect->GetRect().Center());
    const Graphic* const top = Service<Canvases>().FindAt(pointer->position);
    Node* const clicked = FindNearestHandler<PointerClickHandler>(top ? &top->GetNode() : nullptr);
    if (clicked != &node || !FilterByGuard(clicked, &TouchGuard::CanPress)) return;
    SendEvent(clicked, &PointerClickHandler::OnPointerClick, pointer);
}

std::shared_ptr<Pointer> EventSystem::Find(int32_t id) const {
    const auto found = std::ranges::find(pointers, id, &Pointer::id);
    return found == pointers.end() ? nullptr : *found;
}

bool EventSystem::IsOverUi(int32_t pointerId) const {
    const auto& input = Service<Input>();
    const bool isMouse = pointerId == mouseId && input.IsTouchSupported();
    const auto pointer = Find(isMouse ? input.MouseFingerId() : pointerId);
    return pointer && (pointer->hovered || pointer->isIgnored);
}

void EventSystem::SetFocus(Node& node) {
    auto layer = focusLayers.end() - 1;
    const auto holds = [&] { return layer->popup && node.IsInside(*layer->popup); };
    while (layer != focusLayers.begin() && !holds()) --layer;
    layer->focus = &node;
}

void EventSystem::ReleaseFocus(const Node& node) {
    for (FocusLayer& layer : focusLayers) {
        if (layer.focus == &node) layer.focus = nullptr;
        if (layer.previousFocus == &node) layer.previousFocus = nullptr;
    }
}

void EventSystem::PushFocusLayer(Node& popup) {
    std::erase_if(focusLayers, [&](const FocusLayer& layer) { return layer.popup == &popup; });
    // Another layer may be above the popup, e.g. a running cutscene.
    const auto above = std::find_if(
        focusLayers.begin() + 1, focusLayers.end(),
        [&](const FocusLayer& layer) { return layer.popup && IsAbove(*layer.popup, popup); });
    FocusLayer& behind = *std::prev(above);
    if (!behind.focus) behind.focus = behind.previousFocus;
    focusLayers.emplace(above, &popup);
}

void EventSystem::RemoveClosedLayers() {
    // Skips the first layer, which represents the screens and never closes.
    const auto closed =
        std::remove_if(focusLayers.begin() + 1, focusLayers.end(), [](const FocusLayer& layer) {
            return !layer.popup || !layer.popup->IsActiveInHierarchy();
        });
    focusLayers.erase(closed, focusLayers.end());
}

void EventSystem::UpdateTimes() {
    // Clamps long frames, since the player sees nothing new during them.
    const float frame = std::min(Service<Clock>().UnscaledDeltaTime(), Clock::maxFrameDelta);
    focusLayers.back().secondsSinceFocused += frame;
    if (lastTap) lastTap->age += frame;
}

void EventSystem::SendKeyboardEvents() {
    for (const KeyboardEvent& event : Service<Input>().KeyEvents()) {
        // The previous key may have closed a popup. The layer behind it then receives this key.
        RemoveClosedLayers();
        const FocusLayer front = focusLayers.back();
        SendEvent(front.focus ? front.focus : front.popup, &KeyboardHandler::OnKeyboardEvent,
                  event);
    }
}

void EventSystem::Process() {
    if (&Current() != this) {
        for (const auto& pointer : std::vector(pointers)) Release(pointer, true);
        return EndWheelDrag();
    }
    RemoveClosedLayers();
    UpdateTimes();
    // Keys are handled before touches, since a touch in the same frame may change the focus.
    SendKeyboardEvents();
    auto& input = Service<Input>();
    std::vector<Touch> touches = input.Touches();
    if (!input.IsTouchSupported())
        std::erase_if(touches, [](const Touch& touch) { return touch.fingerId > 0; });
    for (Touch& touch : touches) {
        if (!input.IsTouchSupported()) touch.fingerId = mouseId;
        if (touch.phase == Touch::Phase::Began) {
            Press(touch.fingerId, touch.position);
        } else if (const auto pointer = Find(touch.fingerId)) {
            Move(pointer, touch.position);
            const bool isCanceled = touch.phase == Touch::Phase::Canceled;
            if (isCanceled || touch.phase == Touch::Phase::Ended) Release(pointer, isCanceled);
        }
    }
    if (pointers.empty() && input.ScrollDelta() != Vector2(0)) AddWheelDrag(input.ScrollDelta());
    if (wheelPointer) UpdateWheelDrag();
    // Includes text fields behind a popup, so that they receive text as soon as it closes.
    input.SetTextInputActive(std::ranges::any_of(
        focusLayers, [](const FocusLayer& layer) { return bool(layer.focus); }));
}

void EventSystem::Press(int32_t id, Vector2 position) {
    EndWheelDrag();
    const auto pointer = pointers.emplace_back(std::make_shared<Pointer>());
    pointer->id = id;
    pointer->position = pointer->pressPosition = position;
    UpdateHover(pointer);
    Node* const node = pointer->hovered.Get();
    pointer->pressCamera = pointer->enterCamera;

    pointer->dragged = FilterByGuard(FindNearestHandler<DragHandler>(node), &TouchGuard::CanDrag);
    pointer->isIgnored = !CanTapAt(position);
    if (!pointer->isIgnored) {
        pointer->clickTarget = FindClickTarget(node);
        pointer->pressed = FindPressTarget(node);
        ClearFocusOutside(node);
    }
    SendEvent(pointer->dragged, &DragHandler::OnDragPossible, pointer);
    SendEvent(pointer->pressed, &PointerDownHandler::OnPointerDown, pointer);
}

void EventSystem::ClearFocusOutside(const Node* tapped) {
    FocusLayer& front = focusLayers.back();
    front.previousFocus = nullptr;
    if (!front.focus || (tapped && tapped->IsInside(*front.focus))) return;
    const auto handlers = GetActiveHandlers<KeyboardHandler>(*front.focus);
    if (std::ranges::any_of(handlers, &KeyboardHandler::KeepsFocus)) return;
    front.previousFocus = std::exchange(front.focus, nullptr);
}

bool EventSystem::CanTapAt(Vector2 position) const {
    // In seconds.
    constexpr float maxDoubleClickTime = 0.33f, minViewTime = 0.4f, minViewTimeAfterMove = 0.2f;
    // Two taps on the same target are rarely further apart than this. The limit doesn't grow on
    // very tall screens, because the targets don't either.
    const Vector2 screen = Service<Screen>().Size();
    const float maxTapDistance = 0.05f * std::min(screen.y, screen.x * 16 / 9);
    const auto isAsideOf = [&](Vector2 place) {
        return glm::distance(place, position) >= maxTapDistance;
    };
    const Graphic* const hit = Service<Canvases>().FindAt(position);
    Node* const over = hit ? &hit->GetNode() : nullptr;
    const FocusLayer& front = focusLayers.back();
    // A player who has moved to a button has probably seen it, unless they were chasing objects in
    // the world.
    const bool hasGoneThere = lastTap && !lastTap->isInWorld && isAsideOf(lastReleasePosition);
    const bool isNew = front.popup && front.secondsSinceFocused <
                                          (hasGoneThere ? minViewTimeAfterMove : minViewTime);
    if (isNew && over && over->IsInside(*front.popup)) return false;

    if (!lastTap) return true;
    // A popup that reappears when another one closes needs as much time as a new popup.
    const bool isUncovered = front.popup && !lastTap->isInWorld && !lastTap->receiver;
    if (lastTap->age >= (isUncovered ? minViewTime : maxDoubleClickTime)) return true;
    if (isAsideOf(lastTap->position)) return true;
    if (lastTap->isInWorld) return !over;
    Node* const pressed = FindPressTarget(over);
    return pressed && pressed == lastTap->receiver &&
           std::ranges::any_of(GetActiveHandlers<PointerDownHandler>(*pressed),
                               &PointerDownHandler::AcceptsDoubleTaps);
}

void EventSystem::UpdateHover(const std::shared_ptr<Pointer>& pointer) {
    const Graphic* const hit = Service<Canvases>().FindAt(pointer->position);
    if (hit) pointer->enterCamera = hit->GetRectTransform().GetCamera();
    SetHovered(pointer, hit ? &hit->GetNode() : nullptr);
}

void EventSystem::SetHovered(const std::shared_ptr<Pointer>& pointer, Node* node) {
    const Ref<Node> before = std::exchange(pointer->hovered, node);
    if (before == node) return;
    for (Node* left = before.Get(); left && !(node && node->IsInside(*left));) {
        Node* const next = left->Parent();
        SendEvent(left, &PointerExitHandler::OnPointerExit, pointer);
        left = next;
    }
    for (Node* entered = node; entered && !(before && before->IsInside(*entered));) {
        Node* const next = entered->Parent();
        SendEvent(entered, &PointerEnterHandler::OnPointerEnter, pointer);
        entered = next;
    }
}

void EventSystem::Move(const std::shared_ptr<Pointer>& pointer, Vector2 position) {
    pointer->delta = position - pointer->position;
    pointer->position = position;
    // Needed even if the finger hasn't moved, since the objects under it may have changed.
    UpdateHover(pointer);
    if (pointer->delta == Vector2(0) || !pointer->dragged) return;
    if (!pointer->isDragging) {
        if (glm::distance(position, pointer->pressPosition) < dragThreshold) return;
        BeginDrag(pointer);
    }
    SendEvent(pointer->dragged, &DragHandler::OnDrag, pointer);
}

void EventSystem::BeginDrag(const std::shared_ptr<Pointer>& pointer) {
    pointer->isDragging = true;
    if (pointer->pressed != pointer->dragged) {
        const Ref<Node> pressed = std::exchange(pointer->pressed, nullptr);
        pointer->clickTarget = nullptr;
        SendEvent(pressed, &PointerUpHandler::OnPointerUp, pointer);
    }
    SendEvent(pointer->dragged, &BeginDragHandler::OnBeginDrag, pointer);
}

void EventSystem::Release(const std::shared_ptr<Pointer>& pointer, bool isCanceled) {
    std::erase(pointers, pointer);
    pointer->isCanceled = isCanceled;
    if (!isCanceled) lastReleasePosition = pointer->position;
    if (!isCanceled && !pointer->isIgnored) RecordTap(*pointer);
    SendEvent(pointer->pressed, &PointerUpHandler::OnPointerUp, pointer);
    if (!isCanceled) {
        Node* const below = pointer->hovered.Get();
        if (pointer->clickTarget &&
            FindNearestHandler<PointerClickHandler>(below) == pointer->clickTarget) {
            SendEvent(pointer->clickTarget, &PointerClickHandler::OnPointerClick, pointer);
        }
        if (pointer->isDragging) {
            SendEvent(FindNearestHandler<DropHandler>(pointer->hovered.Get()), &DropHandler::OnDrop,
                      pointer);
        }
    }
    if (std::exchange(pointer->isDragging, false)) {
        SendEvent(pointer->dragged, &EndDragHandler::OnEndDrag, pointer);
    }
    SetHovered(pointer, nullptr);
}

void EventSystem::RecordTap(const Pointer& pointer) {
    lastTap.reset();
    const bool isInWorld = !pointer.pressed && !pointer.hovered;
    // Drags, and taps that no object received, can't start a double click.
    if (pointer.isDragging || (!pointer.pressed && !isInWorld)) return;
    lastTap = {pointer.position, pointer.pressed, isInWorld};
}

void EventSystem::AddWheelDrag(Vector2 notches) {
    const Vector2 place = Service<Input>().MousePosition();
    const Graphic* const hit = Service<Canvases>().FindAt(place);
    Node* target = hit ? &hit->GetNode() : Service<Ground>().node.Get();
    while (target && WheelStep(*target) == Vector2(0)) target = target->Parent();
    if (!FilterByGuard(target, &TouchGuard::CanDrag)) return EndWheelDrag();
    if (!wheelPointer || wheelPointer->dragged != target) {
        EndWheelDrag();
        wheelPointer = std::make_shared<Pointer>();
        wheelPointer->isWheel = true;
        wheelPointer->position = wheelPointer->pressPosition = place;
        wheelPointer->dragged = target;
        BeginDrag(wheelPointer);
    }
    const Vector2 step = WheelStep(*target);
    // A vertical wheel also scrolls objects that only move horizontally.
    const bool isUpright = std::abs(notches.y) > std::abs(notches.x);
    if (step.y == 0 && isUpright) notches = {-notches.y, 0};
    remainingWheelDrag -= notches * step;
}

void EventSystem::UpdateWheelDrag() {
    constexpr float haste = 15, shortest = 1;
    const bool isLast = glm::length(remainingWheelDrag) < shortest;
    const float fraction = isLast ? 1 : 1 - std::exp(-haste * Service<Clock>().UnscaledDeltaTime());
    wheelPointer->delta = remainingWheelDrag * fraction;
    wheelPointer->position += wheelPointer->delta;
    remainingWheelDrag -= wheelPointer->delta;
    SendEvent(wheelPointer->dragged, &DragHandler::OnDrag, wheelPointer);
    if (isLast) EndWheelDrag();
}

void EventSystem::EndWheelDrag() {
    remainingWheelDrag = Vector2(0);
    if (const auto stopped = std::exchange(wheelPointer, nullptr)) Release(stopped, true);
}

}  // namespace ruvo::host
