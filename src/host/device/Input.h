#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// The state of a finger or the mouse in the current frame.
struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Canceled };

    int32_t fingerId = 0;
    Vector2 position{0};
    Phase phase = Phase::Began;
};

enum class Key { Back, Enter, Backspace, Delete, Left, Right, Up, Down, Home, End, Tab };

/// A keyboard event: a key press, typed text or a shortcut.
struct KeyboardEvent {
    /// The typed text. Empty for key presses and shortcuts.
    std::string text;
    /// True while an input method is still composing the text. If the next event is also text, it
    /// replaces this text.
    bool isComposing = false;
    Key key = Key::Enter;
    /// True if the event is an auto-repeat caused by holding down the key.
    bool isRepeat = false;
    bool isShiftHeld = false;
    /// True if Ctrl or Command is held.
    bool isControlHeld = false;
    /// The lower-case letter of a keyboard shortcut, e.g. 'c' for copy, or 0 if the event isn't a
    /// shortcut.
    char command = 0;

    /// Returns true if the event is the initial press of the given key, not an auto-repeat.
    bool IsPress(Key expectedKey) const;
};

/// Provides touch, mouse and keyboard input. Positions are in pixels from the bottom-left corner of
/// the screen.
///
/// The mouse is also reported as a touch. Each new touch gets the lowest free finger ID.
class Input {
public:
    Input();

    /// Returns the current frame's touches, sorted by finger ID. In its last frame, a touch has the
    /// phase `Ended` or `Canceled`.
    const std::vector<Touch>& Touches() const { return touches; }
    /// Returns true if the game accepts touches (the default), or false if only the mouse works.
    bool IsTouchEnabled() const { return isTouchEnabled; }
    void SetTouchEnabled(bool value) { isTouchEnabled = value; }

    Vector2 MousePosition() const { return mousePosition; }
    /// Returns the finger ID of the mouse's touch, or -1 if none.
    int32_t MouseFingerId() const;
    bool IsMouseDown() const { return isMouseDown; }
    bool WasMousePressed() const { return wasMousePressed; }
    bool WasMouseReleased() const { return wasMouseReleased; }
    /// Returns how far the scroll wheel moved in the current frame, in notches. Positive values are
    /// right and up.
    Vector2 ScrollDelta() const { return scrollDelta; }

    bool WasKeyPressed(Key key) const;
    const std::vector<KeyboardEvent>& KeyEvents() const { return keyEvents; }

    // Functions for reporting input events. Called by the window, or directly in headless mode.
    // `source` is `mouseSource` for the mouse, or any other number that identifies a finger.
    //
    // Events take effect in the next frame. If a touch starts or is dragged in that frame, its
    // release is delayed by another frame.
    static constexpr int64_t mouseSource = -1;
    void Press(Vector2 position, int64_t source = mouseSource);
    void Move(Vector2 position, int64_t source = mouseSource);
    void Release(Vector2 position, int64_t source = mouseSource);
    void Cancel(int64_t source = mouseSource);
    void CancelAllTouches();
    void Scroll(Vector2 notches) { pendingScrollDelta += notches; }
    void Type(KeyboardEvent event) { pendingKeyEvents.push_back(std::move(event)); }
    void Type(std::string_view text) { Type(KeyboardEvent{.text = std::string(text)}); }
    void Type(Key key) { Type(KeyboardEvent{.text = {}, .key = key}); }

    /// Returns true while the player is editing text. The device then shows its on-screen keyboard.
    bool IsTextInputActive() const { return isTextInputActive; }
    void SetTextInputActive(bool value) { isTextInputActive = value; }
    /// Returns the screen rectangle of the caret at the start of the text being composed. Input
    /// methods show their candidate window below it.
    const Rect& TextInputArea() const { return textInputArea; }
    void SetTextInputArea(const Rect& value) { textInputArea = value; }

private:
    struct PointerEvent {
        int64_t source;
        Vector2 position;
        Touch::Phase phase;
    };
    struct Finger {
        int64_t source;
        Touch touch;
        /// The position where the pointer went down.
        Vector2 start;
    };

    void BeginFrame();
    /// Applies a pointer event. Returns false if the event must be deferred to the next frame.
    bool Apply(const PointerEvent& event);
    int32_t FindFreeFingerId() const;

    std::vector<PointerEvent> pendingPointerEvents;
    std::vector<KeyboardEvent> pendingKeyEvents;
    std::vector<Finger> fingers;
    std::vector<Touch> touches;
    std::vector<KeyboardEvent> keyEvents;
    Vector2 mousePosition{0};
    bool isMouseDown = false;
    bool wasMousePressed = false;
    bool wasMouseReleased = false;
    Vector2 scrollDelta{0}, pendingScrollDelta{0};
    bool isTouchEnabled = true;
    bool isTextInputActive = false;
    Rect textInputArea;
    Subscription frameSubscription;
};

}  // namespace ruvo::host
