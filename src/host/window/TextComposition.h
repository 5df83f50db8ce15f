#pragma once

#include <string>
#include <string_view>

namespace ruvo::host {

/// Forwards text from an input method (IME) to the game. Input methods compose a word from several
/// key presses, and the game shows the unfinished word in the meantime.
class TextComposition {
public:
    /// Shows the unfinished word, or removes it if `text` is empty.
    void Show(std::string_view text);
    /// Replaces the unfinished word with the finished text.
    void EnterText(std::string_view text);

    /// Ends the composition and leaves the word as it is, e.g. when the player taps elsewhere.
    /// Returns false if no word was being composed.
    ///
    /// If it returns true, the caller must reset the input method. Some input methods still send
    /// the word afterwards, possibly in pieces and after other text. `EnterText` then ignores it.
    bool Finish();
    /// Like `Finish`, but also enters the word as finished text. Needed if no other input ends the
    /// composition, e.g. when the window loses the focus.
    bool Commit();
    /// Called when the player presses a key. The next text is then entered even if it equals the
    /// previous word.
    void OnKeyPress() { left.clear(); }

private:
    std::string shownText;
    /// The part of the previous word that the input method may still send. `EnterText` ignores it.
    std::string left;
};

}  // namespace ruvo::host
