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

/// Matches players for duels and relays messages between their clients, which simulate the battles.
class Lobby {
public:
    Lobby(host::Network& network, Journal& journal) : network(network), journal(journal) {}

    /// Removes a client that has signed out or disconnected.
    void RemoveClient(Client& client);

private:
    friend struct LobbyRequests;

    struct QueueEntry {
        Client* client;
        /// The ID of the invited friend. Empty if the player accepts any opponent.
        std::string invitedFriendId;
    };
    struct InvitationCount {
        int64_t startTime = 0;
        int count = 0;
    };

    /// Removes the player from the queue. Notifies the invited friend or, if there is none, the
    /// players still waiting for an opponent.
    void LeaveQueue(Client& client);
    /// Removes the player from the queue without notifying anyone.
    void RemoveFromQueue(const Client& client);
    void BroadcastWaitingCount() const;
    /// Returns true if the sender has a pending invitation to the friend with the given ID.
    bool HasInvited(const Client& sender, const std::string& id) const;
    void CreateDuel(Client& client, Client& other);
    /// Records an invitation. Returns false if the sender has invited the recipient more than
    /// `limit` times within a minute.
    bool RecordInvitation(InnerGamePacketType type, const std::string& senderId,
                          const std::string& other, int limit);
    /// Returns the client's current duel for modification, or null if there is none.
    std::shared_ptr<Duel> FindDuel(const Client& client) const;
    void LeaveDuel(const Client& client);
    /// Schedules a check that closes the duel if the battle is over or the clients are out of sync.
    /// Receiving another battle step cancels the check.
    void ScheduleDuelEndCheck(const std::shared_ptr<Duel>& duel);

    host::Network& network;
    Journal& journal;
    Revertible<std::vector<QueueEntry>> queue{&journal};
    Revertible<std::vector<std::shared_ptr<Duel>>> duels{&journal};
    /// Recent invitation counts, keyed by type, sender and recipient.
    Revertible<std::map<std::tuple<InnerGamePacketType, std::string, std::string>, InvitationCount>>
        invitations{&journal};
};

}  // namespace ruvo::practice
