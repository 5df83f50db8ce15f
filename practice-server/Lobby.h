#pragma once

#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <vector>

#include "host/device/Network.h"
#include "practice-server/Journal.h"

namespace ruvo {
enum class InnerGamePacketType : int32_t;
}

namespace ruvo::practice {

class Client;
struct Duel;

/// Brings two players together and passes on what they do in their battle. The players' own
/// programs compute it.
class Lobby {
public:
    Lobby(host::Network& network, Journal& journal) : network(network), journal(journal) {}

    /// Who has left, by a request or because the connection has ended.
    void Leave(Client& client);

private:
    friend struct LobbyRequests;

    struct Waiting {
        Client* client;
        /// The friend who was asked; empty for whoever comes.
        std::string friendId;
    };
    struct Calls {
        int64_t since = 0;
        int count = 0;
    };

    /// Whom the player has invited, or who else waits, hears of it.
    void StopWaiting(Client& client);
    /// Nobody hears of it.
    void Forget(const Client& client);
    void TellWaitingCount() const;
    /// Whether a player waits for this friend.
    bool IsInvited(const Client& by, const std::string& id) const;
    void OpenRoom(Client& one, Client& other);
    /// Counts that a player calls another one in this way. False when that was too often within a
    /// minute.
    bool CountCall(InnerGamePacketType how, const std::string& by, const std::string& other,
                   int most);
    /// The duel in which the client is, to be changed.
    std::shared_ptr<Duel> FindDuel(const Client& client) const;
    void LeaveDuel(const Client& client);
    /// Ends the battle if it is over, or can't go on, and nobody takes another step.
    void EndSoon(const std::shared_ptr<Duel>& duel);

    host::Network& network;
    Journal& journal;
    Undoable<std::vector<Waiting>> waiting{&journal};
    Undoable<std::vector<std::shared_ptr<Duel>>> duels{&journal};
    /// How in the last minute a player has called whom.
    Undoable<std::map<std::tuple<InnerGamePacketType, std::string, std::string>, Calls>> calls{
        &journal};
};

}  // namespace ruvo::practice
