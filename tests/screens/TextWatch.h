#pragma once

#include <set>
#include <string>
#include <vector>

#include "host/Application.h"
#include "host/ui/Text.h"

namespace ruvo {

/// Looks at all texts while the game plays, and notes those that players can't read as a whole: cut
/// off, broken inside a word, tiny, larger than their rectangle, or partly outside the screen or a
/// mask that nobody can scroll. It also notes keys that have no text. What moves is looked at when
/// it has come to rest.
class TextWatch {
public:
    explicit TextWatch(host::Application& app);

    /// Lines may end inside this name, since players choose their names.
    void AllowToBreak(std::string name) { names.push_back(std::move(name)); }
    /// One line for each text, with its path.
    const std::set<std::string>& Problems() const { return problems; }

private:
    void Look();
    /// What is wrong with the text, or nothing.
    std::string Examine(const host::Text& text) const;

    std::vector<std::string> names;
    std::set<std::string> problems, last;
    double lastLook = 0;
    Subscription looking;
};

}  // namespace ruvo
