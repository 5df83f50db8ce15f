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

/// Matches players for duels, and forwards messages between them during the battle. The clients
/// calculate the battle.
class Lobby {
public:
    Lobby(host::Network& network, Journal& journal) : network(network), journal(journal) {}

    /// Removes a player who has left or lost the connection.
    void Leave(Client& client);

private:
    friend struct LobbyRequests;

    struct QueueEntry {
        Client* client;
        /// The invited friend, or empty if the player accepts any rival.
        std::string friendId;
    };
    struct InvitationCount {
        int64_t since = 0;
        int count = 0;
    };

    /// Removes the player from the queue, and notifies the invited friend or the others who are
    /// waiting.
    void LeaveQueue(Client& client);
    /// Removes the player from the queue without notifying anybody.
    void RemoveFromQueue(const Client& client);
    void SendWaitingCount() const;
    /// Returns whether the player `by` has invited the friend `id`.
    bool HasInvited(const Client& by, const std::string& id) const;
    void OpenRoom(Client& one, Client& other);
    /// Counts an invitation. Returns false if the sender has invited the other player more than
    /// `limit` times within a minute.
    bool CountInvitation(InnerGamePacketType how, const std::string& by, const std::string& other,
                         int limit);
    /// Returns the client's duel for modification, or null if there is none.
    std::shared_ptr<Duel> FindDuel(const Client& client) const;
    void LeaveDuel(const Client& client);
    /// After a short delay, ends the duel if it is over or the clients are out of sync. Does
    /// nothing if another step arrives first.
    void ScheduleEndCheck(const std::shared_ptr<Duel>& duel);

    host::Network& network;
    Journal& journal;
    Revertible<std::vector<QueueEntry>> queue{&journal};
    Revertible<std::vector<std::shared_ptr<Duel>>> duels{&journal};
    /// The number of invitations in the last minute, keyed by type, sender and recipient.
    Revertible<std::map<std::tuple<InnerGamePacketType, std::string, std::string>, InvitationCount>>
        invitations{&journal};
};

}  // namespace ruvo::practice
