#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Event.h"
#include "core/AnyRef.h"

namespace ruvo {

class Player;
class HUD;

/// Writes down in order what changes in the player's things, which events tell of it, and which
/// popups open. What changes without an event stands before the next one:
///
///     coins: 1000 -> 1200
///     told: Coins 1200
///     event: net/socket/ruvoCoupleSuccess a1
class ClientTrace {
public:
    ClientTrace();

    /// What has happened since the last call.
    std::vector<std::string> Take();

    /// What the player has, by name.
    using State = std::map<std::string, std::string>;
    static State Now();

private:
    void NoteChanges();
    /// Whatever has changed until now stands before it.
    void Note(std::string line);
    void NoteEvent(std::string_view name, const AnyRef& data);
    void NotePopup(const HUD& popup);
    void Follow(Player& player);

    State known;
    std::vector<std::string> lines;
    std::vector<Subscription> subscriptions, ofPlayer;
};

}  // namespace ruvo
