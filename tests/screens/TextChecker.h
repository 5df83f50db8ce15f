#pragma once

#include <set>
#include <string>
#include <vector>

#include "host/Application.h"
#include "host/ui/Text.h"

namespace ruvo {

/// Checks all texts while the game runs, and records those that aren't fully readable: truncated,
/// broken inside a word, too small, or cut off by their rectangle, a mask or the screen. Also
/// records text keys without a translation. Moving texts are checked once they stop.
class TextChecker {
public:
    explicit TextChecker(host::Application& app);

    /// Allows breaks inside words in texts with this name, since names may contain very long words.
    void AllowLineBreaksIn(std::string name) { names.push_back(std::move(name)); }
    /// Returns a description of each problem, including the path of the text object.
    const std::set<std::string>& Problems() const { return problems; }

private:
    void CheckTexts();
    /// Returns a description of the text's problem, or an empty string if it has none.
    std::string FindProblem(const host::Text& text) const;

    std::vector<std::string> names;
    std::set<std::string> problems, last;
    double lastCheckTime = 0;
    Subscription subscription;
};

}  // namespace ruvo
