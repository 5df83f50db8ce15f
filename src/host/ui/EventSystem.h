#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/Event.h"
#include "host/device/Input.h"
#include "host/objects/Node.h"
#include "host/render/Camera.h"

namespace ruvo::host {

/// The state of a finger or the mouse from press to release. All events of a press share one
/// `Pointer`, which handlers may store.
struct Pointer {
    int32_t id = 0;
    /// The current screen position in pixels, relative to the bottom-left corner.
    Vector2 position{0};
    Vector2 pressPosition{0};
    /// The movement in pixels since the previous frame.
    Vector2 delta{0};
    bool isDragging = false;
    /// True if the press was cancelled, e.g. by the operating system. A cancelled press doesn't
    /// trigger a click.
    bool isCanceled = false;
    /// True if the pointer simulates a drag for the mouse wheel. Its position may then be
    /// off-screen.
    bool isMouseWheel = false;
    /// True if the press was ignored as an accidental tap (see `EventSystem::CanTapAt`). An ignored
    /// press can still start a drag.
    bool isIgnored = false;
    /// The object that received the press, or null. Reset when the pointer starts dragging another
    /// object.
    Ref<Node> pressTarget;
    /// The object that receives the click if the pointer is released over it, or null.
    Ref<Node> clickTarget;
    /// The object that receives drag events, or null.
    Ref<Node> dragTarget;
    /// The topmost touchable object under the pointer, or null.
    Ref<Node> hoverTarget;
    /// The camera that renders the pressed object, or null for overlay canvases. Can be passed to
    /// `RectTransform::ScreenToLocal`.
    Ref<Camera> pressCamera;
    /// The camera that renders the object that the pointer last entered, or null for overlay
    /// canvases.
    Ref<Camera> hoverCamera;
};
using PointerPtr = std::shared_ptr<const Pointer>;

// Input handlers for components. Presses, clicks, drags and drops bubble up from the topmost object
// under the pointer to the first object with a matching handler. If that object has several
// matching handlers, all of them are called.

class PointerDownHandler {
public:
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(const PointerPtr& pointer) = 0;
    /// Returns true if the object accepts both taps of a double tap. If false, the second tap is
    /// ignored as accidental.
    virtual bool AcceptsDoubleTaps() const { return false; }
};
class PointerUpHandler {
public:
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(const PointerPtr& pointer) = 0;
};
/// Handles clicks. A click is a press and a release on the same object, without dragging another
/// object in between.
class PointerClickHandler {
public:
    virtual ~PointerClickHandler() = default;
    virtual void OnPointerClick(const PointerPtr& pointer) = 0;
};
/// Handles the pointer entering an object. Enter and exit events are sent to the topmost object
/// under the pointer and to all its ancestors.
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
/// Handles drags. Only objects with a `DragHandler` can be dragged.
class DragHandler {
public:
    virtual ~DragHandler() = default;
    /// Called when the object is pressed, before the pointer has moved far enough to start a drag.
    virtual void OnPotentialDrag(const PointerPtr&) {}
    virtual void OnDrag(const PointerPtr& pointer) = 0;
    /// Returns the drag distance per mouse wheel notch, in pixels, or 0 to let the wheel drag an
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

/// Receives keyboard events while its object has keyboard focus. If no object has keyboard focus,
/// the topmost popup receives the events.
class KeyboardHandler {
public:
    virtual ~KeyboardHandler() = default;
    virtual void OnKeyboardEvent(const KeyboardEvent& event) = 0;
    /// Returns true if the object, e.g. a chat's text field, keeps keyboard focus when the player
    /// taps elsewhere.
    virtual bool KeepsFocus() const { return false; }
};

/// Restricts which objects can be touched, e.g. during a tutorial. Rejected objects still block
/// touches on the objects behind them.
class TouchFilter {
public:
    virtual ~TouchFilter() = default;
    /// Returns true if an object may receive presses and clicks.
    virtual bool CanPress(const Node& node) const = 0;
    virtual bool CanDrag(const Node& node) const = 0;
};

/// Dispatches touch, mouse and keyboard input to the UI.
///
/// Ignores taps that are probably accidental, such as taps on a popup that has only just opened.
/// The second tap of a double tap is also ignored, unless both taps hit the world behind the UI, or
/// the same object and it accepts double taps (see `PointerDownHandler::AcceptsDoubleTaps`).
class EventSystem : public Object {
public:
    EventSystem();

    /// Returns the event system that currently receives input.
    static EventSystem& Current();
    /// Replaces the event system that receives input. Pass null to restore the default one.
    static void SetCurrent(EventSystem* value);
    /// Sets the filter that restricts touch input. It remains active until it is destroyed or
    /// replaced.
    static void SetTouchFilter(Ref<TouchFilter> value);
    /// Sets the object, e.g. the 3D scene, that the mouse wheel drags while the cursor isn't over
    /// the UI.
    static void SetWheelFallbackTarget(Ref<Node> value);
    /// Simulates a click on the centre of an object. Does nothing if another object covers the
    /// centre, or if the touch filter rejects the object.
    static void Click(const Node& node);

    /// Returns true unless a tap at a screen position would be ignored as accidental, e.g. because
    /// a popup has just opened there.
    bool CanTapAt(Vector2 position) const;

    /// Returns true if a pressed pointer is over touchable UI, or if its press was ignored as
    /// accidental. Pass -1 for the mouse.
    bool IsPointerOverUi(int32_t pointerId) const;

    /// Returns the distance in pixels that a pointer must move to start a drag.
    float DragThreshold() const { return dragThreshold; }
    void SetDragThreshold(float pixels) { dragThreshold = pixels; }

    /// Returns the object with keyboard focus. If null, the topmost popup receives keyboard input.
    Node* FocusedNode() const { return focusLayers.back().focusedNode.Get(); }
    /// Gives an object keyboard focus. If a popup is in front of the object, the object receives no
    /// keyboard input until the popup closes.
    void SetFocus(Node& node);
    void ReleaseFocus(const Node& node);
    /// Adds a focus layer for a popup or cutscene. The layer blocks keyboard input to everything
    /// behind it. When the popup closes, the previously focused object regains focus, even if the
    /// tap that opened the popup had cleared the focus.
    void PushFocusLayer(Node& popup);
    /// Returns how long the topmost popup has been on top, in seconds. Each frame counts for at
    /// most `Clock::maxFrameDelta`.
    float TopmostPopupAge() const { return focusLayers.back().secondsOnTop; }

private:
    /// The keyboard focus within a popup or cutscene. If `popup` is null, the layer represents the
    /// screens behind all popups.
    struct FocusLayer {
        Ref<Node> popup, focusedNode;
        /// The object that lost keyboard focus when the player last tapped elsewhere, or null.
        Ref<Node> previousFocusedNode;
        float secondsOnTop = 0;
    };
    /// An accepted tap, i.e. one that wasn't ignored as accidental.
    struct Tap {
        Vector2 position{0};
        /// The object that received the tap. Null if the tap hit the world behind the UI, or if the
        /// object has since been destroyed.
        Ref<Node> receiver;
        bool isInWorld = false;
        /// The time since the pointer was released, in seconds.
        float age = 0;
    };

    void ProcessInput();
    void AdvanceTimers();
    void RemoveClosedFocusLayers();
    void DispatchKeyboardEvents();
    void HandlePointerDown(int32_t id, Vector2 position);
    /// Clears the focus if the player tapped outside the focused object, unless its
    /// `KeyboardHandler` keeps the focus.
    void ClearFocusOutside(const Node* tappedNode);
    void Move(const std::shared_ptr<Pointer>& pointer, Vector2 position);
    void HandlePointerUp(const std::shared_ptr<Pointer>& pointer, bool isCanceled);
    void RecordTap(const Pointer& pointer);
    void BeginDrag(const std::shared_ptr<Pointer>& pointer);
    void AddWheelDrag(Vector2 notches);
    void UpdateWheelDrag();
    void EndWheelDrag();
    static void SetHoverTarget(const std::shared_ptr<Pointer>& pointer, Node* node);
    /// Updates the hovered object. Sends exit and enter events if it has changed.
    static void UpdateHoverTarget(const std::shared_ptr<Pointer>& pointer);
    std::shared_ptr<Pointer> Find(int32_t id) const;

    std::vector<std::shared_ptr<Pointer>> pointers;
    /// The pointer that simulates a drag while the player is using the mouse wheel, or null.
    std::shared_ptr<Pointer> wheelPointer;
    /// The remaining drag distance of `wheelPointer`, in pixels.
    Vector2 remainingWheelDrag{0};
    std::optional<Tap> lastTap;
    /// The screen position where a pointer was last released, even if its tap was ignored.
    Vector2 lastReleasePosition{0};
    float dragThreshold = 10;
    /// The focus layers from back to front. The first one represents the screens and always exists.
    std::vector<FocusLayer> focusLayers{1};
    Subscription uiEventSubscription;
};

}  // namespace ruvo::host
