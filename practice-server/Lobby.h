#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/device/Network.h"

namespace ruvo::practice {

class Client;
struct Duel;

/// Brings two players together and passes on what they do in their battle. The players' own
/// programs compute it.
class Lobby {
public:
    explicit Lobby(host::Network& network) : network(network) {}

    /// Who has left, by a request or because the connection has ended.
    void Leave(Client& client);

private:
    friend struct LobbyRequests;

    struct Waiting {
        Client* client;
        /// The friend who was asked; empty for whoever comes.
        std::string friendId;
    };

    /// Whom the player has invited, or who else waits, hears of it.
    void StopWaiting(Client& client);
    /// Nobody hears of it.
    void Forget(const Client& client);
    void TellWaitingCount() const;
    /// Whether a player waits for this friend.
    bool IsInvited(const Client& by, const std::string& id) const;
    void OpenRoom(Client& one, Client& other);
    std::shared_ptr<Duel> FindDuel(const Client& client) const;
    void LeaveDuel(const Client& client);
    /// Ends the battle if it is over, or can't go on, and nobody takes another step.
    void EndSoon(const std::shared_ptr<Duel>& duel);

    host::Network& network;
    std::vector<Waiting> waiting;
    std::vector<std::shared_ptr<Duel>> duels;
    /// Who has called whom, and when.
    std::map<std::pair<std::string, std::string>, int64_t> calls;
};

}  // namespace ruvo::practice
