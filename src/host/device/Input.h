#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Event.h"
#include "base/Vectors.h"

namespace ruvo::host {

/// A finger on the screen, as the game sees it during one frame.
struct Touch {
    enum class Phase { Began, Moved, Stationary, Ended, Canceled };

    int32_t finger = 0;
    Vector2 position{0};
    Phase phase = Phase::Began;
};

enum class Key { Back, Enter, Backspace, Delete, Left, Right, Up, Down, Home, End, Tab };

/// A key press or typed characters, in the order in which they came.
struct Typing {
    /// Empty for a key.
    std::string text;
    /// The text is still being composed by an input method, and gives way to what comes next.
    bool isComposed = false;
    Key key = Key::Enter;
    /// The key went down earlier, and repeats itself.
    bool isHeld = false;
    bool shift = false;
    /// The key takes a whole word.
    bool control = false;
    /// A command such as select all ("a"), copy ("c"), cut ("x") or paste ("v").
    char command = 0;

    /// Whether this key went down.
    bool IsPress(Key pressed) const;
};

/// What the player does with fingers, mouse and keys. Positions are pixels from the bottom left.
///
/// The mouse is a finger and mouse button 0 at once. Every finger that comes down gets the smallest
/// number that is free, so the mouse is finger 0 unless another one was there before it.
class Input {
public:
    Input();

    /// The fingers of this frame, in the order of their numbers; lifted ones stay for one frame.
    const std::vector<Touch>& Touches() const { return touches; }
    /// False leaves the game only the mouse.
    bool HasTouch() const { return hasTouch; }
    void SetHasTouch(bool value) { hasTouch = value; }

    Vector2 MousePosition() const { return mouse; }
    /// Its number among the fingers of this frame, or -1.
    int32_t MouseFinger() const;
    bool IsMouseDown() const { return mouseDown; }
    bool WasMousePressed() const { return mousePressed; }
    bool WasMouseReleased() const { return mouseReleased; }
    /// How far the wheel was turned in this frame, in notches: to the right, and upwards.
    Vector2 WheelTurn() const { return wheelTurn; }

    bool WasPressed(Key key) const;
    const std::vector<Typing>& Typed() const { return typed; }

    // For the window and for headless programs. A source tells its fingers apart by any number;
    // the mouse is `mouseSource`. What happens now is seen in the next frame, and a release never
    // in the same one as the press or the end of a drag's way.
    static constexpr int64_t mouseSource = -1;
    void Press(Vector2 position, int64_t source = mouseSource);
    void Move(Vector2 position, int64_t source = mouseSource);
    void Release(Vector2 position, int64_t source = mouseSource);
    void Cancel(int64_t source = mouseSource);
    void CancelAll();
    void Turn(Vector2 notches) { waitingTurn += notches; }
    void Type(Typing typing) { waitingTyping.push_back(std::move(typing)); }
    void Type(std::string_view text) { Type(Typing{.text = std::string(text)}); }
    void Type(Key key) { Type(Typing{.text = {}, .key = key}); }

    /// Whether the player is typing a text, so that the device shows its keyboard.
    bool WantsText() const { return wantsText; }
    void SetWantsText(bool value) { wantsText = value; }
    /// Where the next word begins; what helps the player to write it opens below.
    const Rect& TextPlace() const { return textPlace; }
    void SetTextPlace(const Rect& value) { textPlace = value; }

private:
    struct Happening {
        int64_t source;
        Vector2 position;
        Touch::Phase phase;
    };
    struct Finger {
        int64_t source;
        Touch touch;
        /// Where it came down.
        Vector2 start;
    };

    void BeginFrame();
    /// False when it has to wait for the next frame.
    bool Take(const Happening& happening);
    int32_t FreeNumber() const;

    std::vector<Happening> waiting;
    std::vector<Typing> waitingTyping;
    std::vector<Finger> fingers;
    std::vector<Touch> touches;
    std::vector<Typing> typed;
    Vector2 mouse{0};
    bool mouseDown = false;
    bool mousePressed = false;
    bool mouseReleased = false;
    Vector2 wheelTurn{0}, waitingTurn{0};
    bool hasTouch = true;
    bool wantsText = false;
    Rect textPlace;
    Subscription inputTurn;
};

}  // namespace ruvo::host
