#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/Event.h"
#include "host/device/Input.h"
#include "host/objects/Node.h"
#include "host/render/Camera.h"

namespace ruvo::host {

/// One finger or the mouse, from its press to its release. It stays the same object all the time,
/// and may be kept longer.
struct Pointer {
    int32_t id = 0;
    /// In pixels, from the lower left.
    Vector2 position{0};
    Vector2 pressPosition{0};
    /// Since the last event.
    Vector2 delta{0};
    bool isDragging = false;
    /// It was taken from the player, and means no tap.
    bool isCanceled = false;
    /// It is no finger, and no edge of the screen ends its way.
    bool isWheel = false;
    /// Its press meant nothing that is there now, and nobody hears it. It can still drag.
    bool isUnheard = false;
    /// The object that heard the press, until a drag takes it away.
    Ref<Node> pressed;
    Ref<Node> clickTarget;
    Ref<Node> dragged;
    /// The topmost object under the pointer that takes touches.
    Ref<Node> over;
    /// The cameras that saw what was pressed and what was entered last; none for what lies over
    /// everything. `RectTransform::FromScreen` takes them.
    Ref<Camera> pressCamera;
    Ref<Camera> enterCamera;
};
using PointerPtr = std::shared_ptr<const Pointer>;

// What components may hear. A press, click, drag or drop goes to the nearest object, from the
// topmost one under the finger upwards, that has a component for it; all such components of that
// object hear it.

class PointerDownHandler {
public:
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(const PointerPtr& pointer) = 0;
    /// Whether a double click is two taps, such as on a plus; else its second half isn't heard.
    virtual bool HearsEachTap() const { return false; }
};
class PointerUpHandler {
public:
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(const PointerPtr& pointer) = 0;
};
/// Pressed and released over the same object, without a drag of another one in between.
class PointerClickHandler {
public:
    virtual ~PointerClickHandler() = default;
    virtual void OnPointerClick(const PointerPtr& pointer) = 0;
};
/// Entering and leaving concern the object under the finger and all above it.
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
/// Only this one makes an object the target of drags.
class DragHandler {
public:
    virtual ~DragHandler() = default;
    /// At the press, when a drag may follow.
    virtual void OnDragPossible(const PointerPtr&) {}
    virtual void OnDrag(const PointerPtr& pointer) = 0;
    /// How far a notch of the wheel drags it, in pixels; 0 leaves the wheel to what is above it.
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

/// Hears what the player types while its object has the keys.
class TypingHandler {
public:
    virtual ~TypingHandler() = default;
    virtual void OnTyped(const Typing& typing) = 0;
    /// Whether a tap beside it leaves it the keys, as where players do little but write.
    virtual bool KeepsKeys() const { return false; }
};

/// Decides which objects hear a finger that comes down. The others still keep it from what lies
/// behind them.
class TouchGuard {
public:
    virtual ~TouchGuard() = default;
    /// Asked about a press and about a click.
    virtual bool MayPress(const Node& node) const = 0;
    virtual bool MayDrag(const Node& node) const = 0;
};

/// Turns fingers and keys into events for the interface.
///
/// Players double-click everything, and tap on when a popup comes. So the second half of a double
/// click reaches only what hears each tap, if the first half reached the same, and a popup hears no
/// tap before it has been seen.
class EventSystem : public Object {
public:
    EventSystem();

    /// The one that hears the fingers now: the program's own, unless another has taken its place.
    static EventSystem& Current();
    /// None gives the place back.
    static void SetCurrent(EventSystem* value);
    /// It is asked for as long as it lives.
    static void SetGuard(Ref<TouchGuard> value);
    /// What the wheel drags where nothing of the interface lies under the mouse.
    static void SetGround(Ref<Node> value);
    /// Clicks an object as a finger would: not when something lies over it.
    static void Click(const Node& node);

    /// False for a tap that can't mean what is there now: the second half of a double click, or one
    /// on a popup that has only just come.
    bool MayTapAt(Vector2 position) const;

    /// Whether the finger is over anything that takes touches; -1 is the mouse.
    bool IsOverInterface(int32_t pointerId) const;

    /// How far a finger moves before it drags, in pixels.
    float DragThreshold() const { return dragThreshold; }
    void SetDragThreshold(float pixels) { dragThreshold = pixels; }

    /// Who gets what the player types. Without a focus, that is the popup in front.
    Node* Focus() const { return fronts.back().focus.Get(); }
    /// What lies behind a popup has the keys once that is closed.
    void SetFocus(Node& node);
    void LoseFocus(const Node& node);
    /// Until it is closed, a popup or a film keeps the keys from all that lies behind it. A field
    /// that lost them to the tap before it has them again then.
    void PutInFront(Node& popup);
    /// How long what is in front has been there, in seconds that a player notices.
    float SecondsInFront() const { return fronts.back().seenFor; }

private:
    /// The screens, which are no popup, or a popup or film over them. Each remembers its own focus.
    struct Front {
        Ref<Node> popup, focus;
        /// Has lost the keys to the last tap.
        Ref<Node> interrupted;
        /// In seconds, with nothing in front of it.
        float seenFor = 0;
    };
    /// What was tapped last.
    struct Tap {
        Vector2 position{0};
        /// None when it was the world behind the interface.
        Ref<Node> heardBy;
        bool isInWorld = false;
        /// In seconds, since its end.
        float age = 0;
    };

    void Process();
    void CountSeconds();
    void ForgetClosed();
    void TakeTyping();
    void Press(int32_t id, Vector2 position);
    /// From the field beside which this is tapped.
    void TakeKeysFor(const Node* tapped);
    void Move(const std::shared_ptr<Pointer>& pointer, Vector2 position);
    void Release(const std::shared_ptr<Pointer>& pointer, bool isCanceled);
    void RememberTap(const Pointer& pointer);
    void BeginDrag(const std::shared_ptr<Pointer>& pointer);
    void TurnWheel(Vector2 notches);
    void MoveWheel();
    void StopWheel();
    static void SetOver(const std::shared_ptr<Pointer>& pointer, Node* node);
    /// Looks anew for what lies under the pointer.
    static void LookBelow(const std::shared_ptr<Pointer>& pointer);
    std::shared_ptr<Pointer> Find(int32_t id) const;

    std::vector<std::shared_ptr<Pointer>> pointers;
    /// Drags while the wheel turns and a little longer, and how far it still has to go.
    std::shared_ptr<Pointer> wheel;
    Vector2 wheelRest{0};
    std::optional<Tap> lastTap;
    /// Where the last one was, also if nobody heard it.
    Vector2 lastPlace{0};
    float dragThreshold = 10;
    /// From the lowest to the topmost.
    std::vector<Front> fronts{1};
    Subscription turn;
};

}  // namespace ruvo::host
