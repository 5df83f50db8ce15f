#pragma once

#include <string>
#include <string_view>

namespace ruvo::host {

/// Forwards preedit and committed text from an input method (IME) to the game.
class TextComposition {
public:
    /// Shows the preedit text, or removes it if `text` is empty.
    void Show(std::string_view text);
    /// Inserts committed text, replacing the preedit text.
    void InsertText(std::string_view text);

    /// Ends the composition, keeping the preedit text in the text field. Returns false if there was
    /// no composition.
    ///
    /// If this returns true, the caller must reset the input method. Some input methods then send
    /// the same text again, possibly in pieces. `InsertText` ignores it.
    bool Finish();
    /// Like `Finish`, but also commits the preedit text.
    bool Commit();
    /// Must be called on key presses that type text, so that `InsertText` doesn't ignore the text.
    void OnKeyPress() { left.clear(); }

private:
    std::string preeditText;
    /// The part of the previous composition that the input method may still send again.
    /// `InsertText` ignores it.
    std::string left;
};

}  // namespace ruvo::host
