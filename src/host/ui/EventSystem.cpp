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
template <class Handler, class EventData>
void SendEvent(const Ref<Node>& node, void (Handler::*method)(const EventData&),
               const std::type_identity_t<EventData>& eventData) {
    if (!node) return;
    for (Handler* handler : GetActiveHandlers<Handler>(*node)) {
        try {
            (handler->*method)(eventData);
        } catch (...) {
            Log::CurrentException("An input handler failed");
        }
    }
}

constexpr int32_t mouseId = -1;

struct EventSystemOverride {
    Ref<EventSystem> system;
};

struct ActiveTouchFilter {
    Ref<TouchFilter> filter;
};

/// The object that the mouse wheel drags while the cursor isn't over the UI.
struct Ground {
    Ref<Node> node;
};

/// Returns `node`, or null if the touch filter rejects it.
Node* ApplyTouchFilter(Node* node, bool (TouchFilter::*canReceive)(const Node&) const) {
    const TouchFilter* const filter = Service<ActiveTouchFilter>().filter.Get();
    return node && filter && !(filter->*canReceive)(*node) ? nullptr : node;
}

/// Returns the object that would receive a click on `touchedNode`, or null.
Node* FindClickTarget(Node* touchedNode) {
    return ApplyTouchFilter(FindNearestHandler<PointerClickHandler>(touchedNode),
                            &TouchFilter::CanPress);
}

/// Returns the object that would receive a press on `touchedNode`, or null.
Node* FindPressTarget(Node* touchedNode) {
    Node* const pressTarget = ApplyTouchFilter(FindNearestHandler<PointerDownHandler>(touchedNode),
                                               &TouchFilter::CanPress);
    return pressTarget ? pressTarget : FindClickTarget(touchedNode);
}

/// True if `node` is drawn above `other`.
bool IsAbove(const Node& node, const Node& other) {
    const Canvas* const canvas = RectTransform::Of(&node)->GetSortingCanvas();
    const Canvas* const otherCanvas = RectTransform::Of(&other)->GetSortingCanvas();
    return canvas && otherCanvas && Service<Canvases>().IsAbove(*canvas, *otherCanvas);
}

Vector2 GetWheelStep(const Node& node) {
    Vector2 step(0);
    for (const DragHandler* const handler : GetActiveHandlers<DragHandler>(node)) {
        step = glm::max(step, handler->WheelStep());
    }
    return step;
}

}  // namespace

EventSystem::EventSystem()
    : uiEventSubscription(
          Application::Current().Subscribe(FramePhase::UiEvents, [this] { ProcessInput(); })) {}

EventSystem& EventSystem::Current() {
    const auto& replacement = Service<EventSystemOverride>().system;
    return replacement ? *replacement : Service<EventSystem>();
}

void EventSystem::SetCurrent(EventSystem* value) {
    Service<EventSystemOverride>().system = value;
}

void EventSystem::SetTouchFilter(Ref<TouchFilter> value) {
    Service<ActiveTouchFilter>().filter = std::move(value);
}

void EventSystem::SetWheelFallbackTarget(Ref<Node> value) {
    Service<Ground>().node = std::move(value);
}

void EventSystem::Click(const Node& node) {
    const auto pointer = std::make_shared<Pointer>();
    const auto* const rect = RectTransform::Of(&node);
    pointer->position = pointer->pressPosition = rect->LocalToScreen(rect->GetRect().Center());
    const Graphic* const topGraphic = Service<Canvases>().HitTest(pointer->position);
    Node* const clickTarget =
        FindNearestHandler<PointerClickHandler>(topGraphic ? &topGraphic->GetNode() : nullptr);
    if (clickTarget != &node || !ApplyTouchFilter(clickTarget, &TouchFilter::CanPress)) return;
    SendEvent(clickTarget, &PointerClickHandler::OnPointerClick, pointer);
}

std::shared_ptr<Pointer> EventSystem::Find(int32_t id) const {
    const auto found = std::ranges::find(pointers, id, &Pointer::id);
    return found == pointers.end() ? nullptr : *found;
}

bool EventSystem::IsPointerOverUi(int32_t pointerId) const {
    const auto& input = Service<Input>();
    const bool isMouse = pointerId == mouseId && input.IsTouchEnabled();
    const auto pointer = Find(isMouse ? input.MouseFingerId() : pointerId);
    return pointer && (pointer->hoverTarget || pointer->isIgnored);
}

void EventSystem::SetFocus(Node& node) {
    auto layer = focusLayers.end() - 1;
    const auto containsNode = [&] { return layer->popup && node.IsInSubtreeOf(*layer->popup); };
    while (layer != focusLayers.begin() && !containsNode()) --layer;
    layer->focusedNode = &node;
}

void EventSystem::ReleaseFocus(const Node& node) {
    for (FocusLayer& layer : focusLayers) {
        if (layer.focusedNode == &node) layer.focusedNode = nullptr;
        if (layer.previousFocusedNode == &node) layer.previousFocusedNode = nullptr;
    }
}

void EventSystem::PushFocusLayer(Node& popup) {
    std::erase_if(focusLayers, [&](const FocusLayer& layer) { return layer.popup == &popup; });
    // Another layer may be above the popup, e.g. a running cutscene.
    const auto layerAbove = std::find_if(
        focusLayers.begin() + 1, focusLayers.end(),
        [&](const FocusLayer& layer) { return layer.popup && IsAbove(*layer.popup, popup); });
    FocusLayer& layerBelow = *std::prev(layerAbove);
    if (!layerBelow.focusedNode) layerBelow.focusedNode = layerBelow.previousFocusedNode;
    focusLayers.emplace(layerAbove, &popup);
}

void EventSystem::RemoveClosedFocusLayers() {
    // Skips the first layer, which represents the screens and never closes.
    const auto closedLayers =
        std::remove_if(focusLayers.begin() + 1, focusLayers.end(), [](const FocusLayer& layer) {
            return !layer.popup || !layer.popup->IsActiveInHierarchy();
        });
    focusLayers.erase(closedLayers, focusLayers.end());
}

void EventSystem::AdvanceTimers() {
    // Clamps long frames, since the player sees nothing new during them.
    const float frameTime = std::min(Service<Clock>().UnscaledDeltaTime(), Clock::maxFrameDelta);
    focusLayers.back().secondsOnTop += frameTime;
    if (lastTap) lastTap->age += frameTime;
}

void EventSystem::DispatchKeyboardEvents() {
    for (const KeyboardEvent& event : Service<Input>().KeyEvents()) {
        // The previous key may have closed a popup. The layer behind it then receives this key.
        RemoveClosedFocusLayers();
        const FocusLayer topLayer = focusLayers.back();
        SendEvent(topLayer.focusedNode ? topLayer.focusedNode : topLayer.popup,
                  &KeyboardHandler::OnKeyboardEvent, event);
    }
}

void EventSystem::ProcessInput() {
    if (&Current() != this) {
        for (const auto& pointer : std::vector(pointers)) HandlePointerUp(pointer, true);
        return EndWheelDrag();
    }
    RemoveClosedFocusLayers();
    AdvanceTimers();
    // Keys are handled before touches, since a touch in the same frame may change the focus.
    DispatchKeyboardEvents();
    auto& input = Service<Input>();
    std::vector<Touch> touches = input.Touches();
    if (!input.IsTouchEnabled())
        std::erase_if(touches, [](const Touch& touch) { return touch.fingerId > 0; });
    for (Touch& touch : touches) {
        if (!input.IsTouchEnabled()) touch.fingerId = mouseId;
        if (touch.phase == Touch::Phase::Began) {
            HandlePointerDown(touch.fingerId, touch.position);
        } else if (const auto pointer = Find(touch.fingerId)) {
            Move(pointer, touch.position);
            const bool isCanceled = touch.phase == Touch::Phase::Canceled;
            if (isCanceled || touch.phase == Touch::Phase::Ended)
                HandlePointerUp(pointer, isCanceled);
        }
    }
    if (pointers.empty() && input.ScrollDelta() != Vector2(0)) AddWheelDrag(input.ScrollDelta());
    if (wheelPointer) UpdateWheelDrag();
    // Includes text fields behind a popup, so that they receive text as soon as it closes.
    input.SetTextInputActive(std::ranges::any_of(
        focusLayers, [](const FocusLayer& layer) { return bool(layer.focusedNode); }));
}

void EventSystem::HandlePointerDown(int32_t id, Vector2 position) {
    EndWheelDrag();
    const auto pointer = pointers.emplace_back(std::make_shared<Pointer>());
    pointer->id = id;
    pointer->position = pointer->pressPosition = position;
    UpdateHoverTarget(pointer);
    Node* const node = pointer->hoverTarget.Get();
    pointer->pressCamera = pointer->hoverCamera;

    pointer->dragTarget =
        ApplyTouchFilter(FindNearestHandler<DragHandler>(node), &TouchFilter::CanDrag);
    pointer->isIgnored = !CanTapAt(position);
    if (!pointer->isIgnored) {
        pointer->clickTarget = FindClickTarget(node);
        pointer->pressTarget = FindPressTarget(node);
        ClearFocusOutside(node);
    }
    SendEvent(pointer->dragTarget, &DragHandler::OnPotentialDrag, pointer);
    SendEvent(pointer->pressTarget, &PointerDownHandler::OnPointerDown, pointer);
}

void EventSystem::ClearFocusOutside(const Node* tappedNode) {
    FocusLayer& topLayer = focusLayers.back();
    topLayer.previousFocusedNode = nullptr;
    if (!topLayer.focusedNode || (tappedNode && tappedNode->IsInSubtreeOf(*topLayer.focusedNode)))
        return;
    const auto handlers = GetActiveHandlers<KeyboardHandler>(*topLayer.focusedNode);
    if (std::ranges::any_of(handlers, &KeyboardHandler::KeepsFocus)) return;
    topLayer.previousFocusedNode = std::exchange(topLayer.focusedNode, nullptr);
}

bool EventSystem::CanTapAt(Vector2 position) const {
    // In seconds.
    constexpr float maxDoubleClickTime = 0.33f, minViewTime = 0.4f, minViewTimeAfterMove = 0.2f;
    // The maximum distance between two taps on the same target. It doesn't grow on very tall
    // screens, because the targets don't either.
    const Vector2 screen = Service<Screen>().Size();
    const float maxTapDistance = 0.05f * std::min(screen.y, screen.x * 16 / 9);
    const auto isFarFrom = [&](Vector2 otherPosition) {
        return glm::distance(otherPosition, position) >= maxTapDistance;
    };
    const Graphic* const hit = Service<Canvases>().HitTest(position);
    Node* const hitNode = hit ? &hit->GetNode() : nullptr;
    const FocusLayer& topLayer = focusLayers.back();
    // A player who has moved to a button has probably seen it, unless they were chasing objects in
    // the world.
    const bool hasMovedToTarget = lastTap && !lastTap->isInWorld && isFarFrom(lastReleasePosition);
    const bool isTooNew =
        topLayer.popup &&
        topLayer.secondsOnTop < (hasMovedToTarget ? minViewTimeAfterMove : minViewTime);
    if (isTooNew && hitNode && hitNode->IsInSubtreeOf(*topLayer.popup)) return false;

    if (!lastTap) return true;
    // A popup that reappears when another one closes needs as much time as a new popup.
    const bool isReappearing = topLayer.popup && !lastTap->isInWorld && !lastTap->receiver;
    if (lastTap->age >= (isReappearing ? minViewTime : maxDoubleClickTime)) return true;
    if (isFarFrom(lastTap->position)) return true;
    if (lastTap->isInWorld) return !hitNode;
    Node* const pressTarget = FindPressTarget(hitNode);
    return pressTarget && pressTarget == lastTap->receiver &&
           std::ranges::any_of(GetActiveHandlers<PointerDownHandler>(*pressTarget),
                               &PointerDownHandler::AcceptsDoubleTaps);
}

void EventSystem::UpdateHoverTarget(const std::shared_ptr<Pointer>& pointer) {
    const Graphic* const hit = Service<Canvases>().HitTest(pointer->position);
    if (hit) pointer->hoverCamera = hit->GetRectTransform().GetCamera();
    SetHoverTarget(pointer, hit ? &hit->GetNode() : nullptr);
}

void EventSystem::SetHoverTarget(const std::shared_ptr<Pointer>& pointer, Node* node) {
    const Ref<Node> previousTarget = std::exchange(pointer->hoverTarget, node);
    if (previousTarget == node) return;
    for (Node* left = previousTarget.Get(); left && !(node && node->IsInSubtreeOf(*left));) {
        Node* const next = left->Parent();
        SendEvent(left, &PointerExitHandler::OnPointerExit, pointer);
        left = next;
    }
    for (Node* entered = node;
         entered && !(previousTarget && previousTarget->IsInSubtreeOf(*entered));) {
        Node* const next = entered->Parent();
        SendEvent(entered, &PointerEnterHandler::OnPointerEnter, pointer);
        entered = next;
    }
}

void EventSystem::Move(const std::shared_ptr<Pointer>& pointer, Vector2 position) {
    pointer->delta = position - pointer->position;
    pointer->position = position;
    // Updated even if the pointer hasn't moved, since the objects under it may have changed.
    UpdateHoverTarget(pointer);
    if (pointer->delta == Vector2(0) || !pointer->dragTarget) return;
    if (!pointer->isDragging) {
        if (glm::distance(position, pointer->pressPosition) < dragThreshold) return;
        BeginDrag(pointer);
    }
    SendEvent(pointer->dragTarget, &DragHandler::OnDrag, pointer);
}

void EventSystem::BeginDrag(const std::shared_ptr<Pointer>& pointer) {
    pointer->isDragging = true;
    if (pointer->pressTarget != pointer->dragTarget) {
        const Ref<Node> pressTarget = std::exchange(pointer->pressTarget, nullptr);
        pointer->clickTarget = nullptr;
        SendEvent(pressTarget, &PointerUpHandler::OnPointerUp, pointer);
    }
    SendEvent(pointer->dragTarget, &BeginDragHandler::OnBeginDrag, pointer);
}

void EventSystem::HandlePointerUp(const std::shared_ptr<Pointer>& pointer, bool isCanceled) {
    std::erase(pointers, pointer);
    pointer->isCanceled = isCanceled;
    if (!isCanceled) lastReleasePosition = pointer->position;
    if (!isCanceled && !pointer->isIgnored) RecordTap(*pointer);
    SendEvent(pointer->pressTarget, &PointerUpHandler::OnPointerUp, pointer);
    if (!isCanceled) {
        Node* const releaseTarget = pointer->hoverTarget.Get();
        if (pointer->clickTarget &&
            FindNearestHandler<PointerClickHandler>(releaseTarget) == pointer->clickTarget) {
            SendEvent(pointer->clickTarget, &PointerClickHandler::OnPointerClick, pointer);
        }
        if (pointer->isDragging) {
            SendEvent(FindNearestHandler<DropHandler>(pointer->hoverTarget.Get()),
                      &DropHandler::OnDrop, pointer);
        }
    }
    if (std::exchange(pointer->isDragging, false)) {
        SendEvent(pointer->dragTarget, &EndDragHandler::OnEndDrag, pointer);
    }
    SetHoverTarget(pointer, nullptr);
}

void EventSystem::RecordTap(const Pointer& pointer) {
    lastTap.reset();
    const bool isInWorld = !pointer.pressTarget && !pointer.hoverTarget;
    // Drags, and taps that no object received, can't start a double tap.
    if (pointer.isDragging || (!pointer.pressTarget && !isInWorld)) return;
    lastTap = {pointer.position, pointer.pressTarget, isInWorld};
}

void EventSystem::AddWheelDrag(Vector2 notches) {
    const Vector2 cursorPosition = Service<Input>().MousePosition();
    const Graphic* const hit = Service<Canvases>().HitTest(cursorPosition);
    Node* target = hit ? &hit->GetNode() : Service<Ground>().node.Get();
    while (target && GetWheelStep(*target) == Vector2(0)) target = target->Parent();
    if (!ApplyTouchFilter(target, &TouchFilter::CanDrag)) return EndWheelDrag();
    if (!wheelPointer || wheelPointer->dragTarget != target) {
        EndWheelDrag();
        wheelPointer = std::make_shared<Pointer>();
        wheelPointer->isMouseWheel = true;
        wheelPointer->position = wheelPointer->pressPosition = cursorPosition;
        wheelPointer->dragTarget = target;
        BeginDrag(wheelPointer);
    }
    const Vector2 step = GetWheelStep(*target);
    // A vertical wheel also scrolls objects that only move horizontally.
    const bool isVertical = std::abs(notches.y) > std::abs(notches.x);
    if (step.y == 0 && isVertical) notches = {-notches.y, 0};
    remainingWheelDrag -= notches * step;
}

void EventSystem::UpdateWheelDrag() {
    constexpr float decayRate = 15, minDistance = 1;
    const bool isLast = glm::length(remainingWheelDrag) < minDistance;
    const float fraction =
        isLast ? 1 : 1 - std::exp(-decayRate * Service<Clock>().UnscaledDeltaTime());
    wheelPointer->delta = remainingWheelDrag * fraction;
    wheelPointer->position += wheelPointer->delta;
    remainingWheelDrag -= wheelPointer->delta;
    SendEvent(wheelPointer->dragTarget, &DragHandler::OnDrag, wheelPointer);
    if (isLast) EndWheelDrag();
}

void EventSystem::EndWheelDrag() {
    remainingWheelDrag = Vector2(0);
    if (const auto endedPointer = std::exchange(wheelPointer, nullptr))
        HandlePointerUp(endedPointer, true);
}

}  // namespace ruvo::host
