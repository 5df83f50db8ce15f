#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/Event.h"
#include "core/AnyRef.h"

namespace ruvo {

class Player;
class HUD;

/// A log of changes to the player's data, the events that report them, and the popups that open.
/// Changes without an event are listed before the next event:
///
///     coins: 1000 -> 1200
///     notified: Coins 1200
///     event: net/socket/ruvoCoupleSuccess a1
class ClientTrace {
public:
    ClientTrace();

    /// Returns the lines logged since the last call.
    std::vector<std::string> TakeLines();

    /// A snapshot of the player's data, keyed by value name.
    using State = std::map<std::string, std::string>;
    static State GetCurrentState();

private:
    void LogChanges();
    /// Logs all changes so far, and then appends a line.
    void LogLine(std::string line);
    void LogEvent(std::string_view name, const AnyRef& data);
    void LogPopup(const HUD& popup);
    void SubscribeToPlayer(Player& player);

    State lastState;
    std::vector<std::string> lines;
    std::vector<Subscription> subscriptions, playerSubscriptions;
};

}  // namespace ruvo
