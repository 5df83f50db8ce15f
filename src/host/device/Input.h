#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// The state of a finger on the screen in one frame.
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
    /// True if an input method is still composing the text. The next event then replaces it.
    bool isComposing = false;
    Key key = Key::Enter;
    /// True for repeats while the key is held down.
    bool isRepeat = false;
    bool shift = false;
    /// True if Ctrl or Command is held. The key then moves or deletes by whole words.
    bool control = false;
    /// The lower-case letter of a shortcut, such as 'c' for copy, or 0.
    char command = 0;

    /// True if the given key was pressed. False for repeats.
    bool IsPress(Key pressed) const;
};

/// Touch, mouse and keyboard input. Positions are in pixels from the lower left corner.
///
/// The mouse is also reported as a finger. A new finger gets the lowest free number, so the mouse
/// is finger 0 unless another finger was down first.
class Input {
public:
    Input();

    /// The fingers in this frame, sorted by number. A lifted finger is listed for one more frame,
    /// with the phase `Ended` or `Canceled`.
    const std::vector<Touch>& Touches() const { return touches; }
    /// If false, the game only reacts to the mouse.
    bool IsTouchSupported() const { return isTouchSupported; }
    void SetTouchSupported(bool value) { isTouchSupported = value; }

    Vector2 MousePosition() const { return mouse; }
    /// Returns the mouse's finger number in `Touches`, or -1 if the mouse isn't listed there.
    int32_t MouseFingerId() const;
    bool IsMouseDown() const { return mouseDown; }
    bool WasMousePressed() const { return mousePressed; }
    bool WasMouseReleased() const { return mouseReleased; }
    /// The movement of the mouse wheel in this frame, in notches. Positive means right and up.
    Vector2 ScrollDelta() const { return scrollDelta; }

    bool WasPressed(Key key) const;
    const std::vector<KeyboardEvent>& KeyEvents() const { return keyEvents; }

    // Called by the window and by headless programs to report events. `source` is `mouseSource` or
    // any other number that identifies a finger.
    //
    // Events take effect in the next frame. A release is delayed by another frame if it would
    // coincide with its press, or with the last movement of a drag.
    static constexpr int64_t mouseSource = -1;
    void Press(Vector2 position, int64_t source = mouseSource);
    void Move(Vector2 position, int64_t source = mouseSource);
    void Release(Vector2 position, int64_t source = mouseSource);
    void Cancel(int64_t source = mouseSource);
    void CancelAll();
    void Scroll(Vector2 notches) { pendingScroll += notches; }
    void Type(KeyboardEvent event) { pendingKeyEvents.push_back(std::move(event)); }
    void Type(std::string_view text) { Type(KeyboardEvent{.text = std::string(text)}); }
    void Type(Key key) { Type(KeyboardEvent{.text = {}, .key = key}); }

    /// True while the player edits text. The device then shows its on-screen keyboard.
    bool IsTextInputActive() const { return isTextInputActive; }
    void SetTextInputActive(bool value) { isTextInputActive = value; }
    /// The screen area at the start of the word that is being typed. Input methods open their
    /// window below it.
    const Rect& TextArea() const { return textArea; }
    void SetTextArea(const Rect& value) { textArea = value; }

private:
    struct PointerEvent {
        int64_t source;
        Vector2 position;
        Touch::Phase phase;
    };
    struct Finger {
        int64_t source;
        Touch touch;
        /// The position of the press.
        Vector2 start;
    };

    void BeginFrame();
    /// Applies an event, or returns false if it has to wait for the next frame.
    bool Apply(const PointerEvent& event);
    int32_t FindFreeFingerId() const;

    std::vector<PointerEvent> pendingPointerEvents;
    std::vector<KeyboardEvent> pendingKeyEvents;
    std::vector<Finger> fingers;
    std::vector<Touch> touches;
    std::vector<KeyboardEvent> keyEvents;
    Vector2 mouse{0};
    bool mouseDown = false;
    bool mousePressed = false;
    bool mouseReleased = false;
    Vector2 scrollDelta{0}, pendingScroll{0};
    bool isTouchSupported = true;
    bool isTextInputActive = false;
    Rect textArea;
    Subscription inputPhase;
};

}  // namespace ruvo::host
