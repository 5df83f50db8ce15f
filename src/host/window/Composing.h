#pragma once

#include <string>
#include <string_view>

namespace ruvo::host {

/// Writes for an input method, with which players compose words of several keys. The game shows
/// such a word from its first key on.
class Composing {
public:
    /// What there is so far of a word. Without text it is taken back.
    void Show(std::string_view text);
    /// Writes a text for good, in place of the word that was shown.
    void Write(std::string_view text);

    /// The player goes on elsewhere and leaves the word as it is. False when there is none.
    ///
    /// The input method has to forget it now. Some send it nevertheless, maybe in pieces and after
    /// other text, and it isn't written again.
    bool Leave();
    /// The same when the game hears nothing of it, as when another window gets the keys. So the
    /// word is written for good.
    bool LeaveUnheard();
    /// The player has pressed a key. What comes now is new, even if it reads the same.
    void ExpectNew() { left.clear(); }

private:
    std::string shown;
    /// What may still come of the word that was left.
    std::string left;
};

}  // namespace ruvo::host
