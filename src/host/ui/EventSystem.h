#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/Event.h"
#include "host/device/Input.h"
#include "host/objects/Node.h"
#include "host/render/Camera.h"

namespace ruvo::host {

/// The state of a finger or the mouse, from press to release. All events of a press share one
/// `Pointer`, which handlers may keep.
struct Pointer {
    int32_t id = 0;
    /// The current position in pixels from the lower left corner of the screen.
    Vector2 position{0};
    Vector2 pressPosition{0};
    /// The movement since the last event.
    Vector2 delta{0};
    bool isDragging = false;
    /// True if the press was cancelled, e.g. by the system. It then doesn't count as a tap.
    bool isCanceled = false;
    /// True for drags by the mouse wheel. Their position may be off-screen.
    bool isWheel = false;
    /// True if the press was ignored as an accidental tap (see `EventSystem::CanTapAt`). It can
    /// still start a drag.
    bool isIgnored = false;
    /// The object that received the press. Null once another object is being dragged.
    Ref<Node> pressed;
    Ref<Node> clickTarget;
    Ref<Node> dragged;
    /// The topmost touchable object under the pointer, or null.
    Ref<Node> hovered;
    /// The cameras that render the pressed object and the last entered object, for
    /// `RectTransform::FromScreen`. Null for overlay canvases.
    Ref<Camera> pressCamera;
    Ref<Camera> enterCamera;
};
using PointerPtr = std::shared_ptr<const Pointer>;

// Input handlers for components. Presses, clicks, drags and drops bubble up from the topmost object
// under the finger to the first object with a matching handler. If that object has several matching
// handlers, all of them are called.

class PointerDownHandler {
public:
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(const PointerPtr& pointer) = 0;
    /// If true, both taps of a double click are sent, e.g. for a plus button. If false, the second
    /// tap is ignored.
    virtual bool AcceptsDoubleTaps() const { return false; }
};
class PointerUpHandler {
public:
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(const PointerPtr& pointer) = 0;
};
/// A click is a press and a release on the same object, without dragging another object in between.
class PointerClickHandler {
public:
    virtual ~PointerClickHandler() = default;
    virtual void OnPointerClick(const PointerPtr& pointer) = 0;
};
/// Enter and exit events are sent to the object under the finger and to all its ancestors.
class PointerEnterHandler {
public:
    virtual ~PointerEnterHandler() = default;
    virtual void OnPointerEnter(const PointerPtr& pointer) = 0;
};
class PointerExitHandler {
public:
    virtual ~PointerExitHandler() = default;
    virtual void OnPointerExit(const PointerPtr& pointer) = 0;
};
/// An object can only be dragged if it has a `DragHandler`.
class DragHandler {
public:
    virtual ~DragHandler() = default;
    /// Called on a press that may become a drag.
    virtual void OnDragPossible(const PointerPtr&) {}
    virtual void OnDrag(const PointerPtr& pointer) = 0;
    /// Returns the drag distance in pixels per notch of the mouse wheel. If 0, the wheel drags an
    /// ancestor instead.
    virtual Vector2 WheelStep() const { return Vector2(0); }
};
class BeginDragHandler {
public:
    virtual ~BeginDragHandler() = default;
    virtual void OnBeginDrag(const PointerPtr& pointer) = 0;
};
class EndDragHandler {
public:
    virtual ~EndDragHandler() = default;
    virtual void OnEndDrag(const PointerPtr& pointer) = 0;
};
class DropHandler {
public:
    virtual ~DropHandler() = default;
    virtual void OnDrop(const PointerPtr& pointer) = 0;
};

/// Keyboard input is sent to the focused object or, if there is none, to the front popup.
class KeyboardHandler {
public:
    virtual ~KeyboardHandler() = default;
    virtual void OnKeyboardEvent(const KeyboardEvent& event) = 0;
    /// If true, the object keeps the focus when the player taps elsewhere, e.g. in a chat.
    virtual bool KeepsFocus() const { return false; }
};

/// Restricts which objects can be touched, e.g. during a tutorial. Rejected objects still block
/// touches on the objects behind them.
class TouchGuard {
public:
    virtual ~TouchGuard() = default;
    /// Called for presses and clicks.
    virtual bool CanPress(const Node& node) const = 0;
    virtual bool CanDrag(const Node& node) const = 0;
};

/// Dispatches touch, mouse and keyboard input to the UI.
///
/// Accidental taps are ignored, since players tend to double-click and to keep tapping when a popup
/// opens. The second tap of a double click is only sent if the same object received the first one,
/// and its handler's `AcceptsDoubleTaps` returns true. A new popup receives no taps until the
/// player has had time to see it.
class EventSystem : public Object {
public:
    EventSystem();

    /// Returns the event system that currently receives input.
    static EventSystem& Current();
    /// Replaces the event system that receives input. Null restores the default one.
    static void SetCurrent(EventSystem* value);
    /// Sets the touch guard, which stays active until it is destroyed.
    static void SetGuard(Ref<TouchGuard> value);
    /// Sets the object that the mouse wheel drags while the mouse isn't over the UI.
    static void SetWheelFallback(Ref<Node> value);
    /// Simulates a click on an object's centre. Does nothing if another object covers it.
    static void Click(const Node& node);

    /// Returns false if a tap at this position would be ignored as accidental: the second tap of a
    /// double click, or a tap on a popup that has just opened.
    bool CanTapAt(Vector2 position) const;

    /// True if the pointer (-1 for the mouse) is over touchable UI, or if its press was ignored.
    bool IsOverUi(int32_t pointerId) const;

    /// The distance in pixels that a finger must move to start a drag.
    float DragThreshold() const { return dragThreshold; }
    void SetDragThreshold(float pixels) { dragThreshold = pixels; }

    /// Returns the object with keyboard focus. If null, the front popup receives keyboard input.
    Node* Focus() const { return focusLayers.back().focus.Get(); }
    /// Gives an object keyboard focus. If it is behind a popup, it receives the focus when the
    /// popup closes.
    void SetFocus(Node& node);
    void ReleaseFocus(const Node& node);
    /// Blocks keyboard input to everything behind a popup or cutscene until it closes. The previous
    /// text field then regains the focus, even if the tap that opened the popup had cleared it.
    void PushFocusLayer(Node& popup);
    /// Returns how long the front popup has been in front. Each frame counts as at most
    /// `Clock::maxFrameDelta`.
    float SecondsSinceFocused() const { return focusLayers.back().secondsSinceFocused; }

private:
    /// The keyboard focus within a popup or cutscene, or within all screens if `popup` is null.
    struct FocusLayer {
        Ref<Node> popup, focus;
        /// The object that lost the focus to the last tap, if any.
        Ref<Node> previousFocus;
        float secondsSinceFocused = 0;
    };
    /// The last tap that wasn't ignored.
    struct Tap {
        Vector2 position{0};
        /// The object that received the tap. Null if the tap hit the world behind the UI, or if the
        /// object has since been destroyed.
        Ref<Node> receiver;
        bool isInWorld = false;
        /// Seconds since the release.
        float age = 0;
    };

    void Process();
    void UpdateTimes();
    void RemoveClosedLayers();
    void SendKeyboardEvents();
    void Press(int32_t id, Vector2 position);
    /// Clears the focus if the player tapped outside the focused object.
    void ClearFocusOutside(const Node* tapped);
    void Move(const std::shared_ptr<Pointer>& pointer, Vector2 position);
    void Release(const std::shared_ptr<Pointer>& pointer, bool isCanceled);
    void RecordTap(const Pointer& pointer);
    void BeginDrag(const std::shared_ptr<Pointer>& pointer);
    void AddWheelDrag(Vector2 notches);
    void UpdateWheelDrag();
    void EndWheelDrag();
    static void SetHovered(const std::shared_ptr<Pointer>& pointer, Node* node);
    /// Updates the object under the pointer, and sends enter and exit events.
    static void UpdateHover(const std::shared_ptr<Pointer>& pointer);
    std::shared_ptr<Pointer> Find(int32_t id) const;

    std::vector<std::shared_ptr<Pointer>> pointers;
    /// The current mouse wheel drag, if any, and its remaining distance.
    std::shared_ptr<Pointer> wheelPointer;
    Vector2 remainingWheelDrag{0};
    std::optional<Tap> lastTap;
    /// The position of the last release, even if the tap was ignored.
    Vector2 lastReleasePosition{0};
    float dragThreshold = 10;
    /// Sorted from back to front. The first layer represents the screens.
    std::vector<FocusLayer> focusLayers{1};
    Subscription uiEventPhase;
};

}  // namespace ruvo::host
