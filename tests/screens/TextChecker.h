#pragma once

#include <set>
#include <string>
#include <vector>

#include "host/Application.h"
#include "host/ui/Text.h"

namespace ruvo {

/// Checks all texts while the game runs, and records those that aren't completely readable:
/// truncated, broken inside a word, tiny, larger than their rectangle, or partly outside the screen
/// or a mask that can't be scrolled. Also records text keys without a text. Moving texts are
/// checked once they stop.
class TextChecker {
public:
    explicit TextChecker(host::Application& app);

    /// Allows line breaks inside this name, since players choose their own names.
    void AllowLineBreaksIn(std::string name) { names.push_back(std::move(name)); }
    /// Returns one line per problem, including the text's path.
    const std::set<std::string>& Problems() const { return problems; }

private:
    void CheckTexts();
    /// Returns a description of the problem, or an empty string.
    std::string FindProblem(const host::Text& text) const;

    std::vector<std::string> names;
    std::set<std::string> problems, last;
    double lastCheckTime = 0;
    Subscription subscription;
};

}  // namespace ruvo
