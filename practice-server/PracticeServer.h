#pragma once

#include <functional>
#include <map>

#include "host/device/Network.h"
#include "practice-server/Account.h"
#include "practice-server/Alliances.h"
#include "practice-server/Chat.h"
#include "practice-server/Journal.h"
#include "practice-server/Lobby.h"
#include "wire/Message.h"
#include "wire/Packet.h"

/// A small game server for practice and tests. It stores its state in a folder.
namespace ruvo::practice {

class PracticeServer;

/// A connected client and the account that it is logged in to, if any.
class Client : public std::enable_shared_from_this<Client> {
public:
    Client(PracticeServer& server, std::shared_ptr<host::TcpSocket> socket)
        : server(server), socket(std::move(socket)) {}

    template <class Record>
    void Send(InnerGamePacketType type, const Record& record) {
        Send({PacketType::kStreamPacket, EncodeServerMessage(type, record)});
    }
    void Send(InnerGamePacketType type) {
        Send({PacketType::kStreamPacket, EncodeServerMessage(type)});
    }

    /// Returns the player's account. Throws a `RequestError` if the client isn't logged in.
    const Account& Me() const;
    /// Returns the account for modification by the player. Also resets `isUntouched`.
    Account& MutableMe() const;
    /// Runs `action` as a transaction. Its messages are sent only after all changes have been
    /// stored. If storing fails or `action` throws a `RequestError`, everything is rolled back, and
    /// the player is shown the reason. Other exceptions are rethrown after the rollback.
    void Do(const std::function<void()>& action);
    bool IsLoggedIn() const { return account != nullptr; }
    /// Returns the player's name for the log. IDs aren't logged, because they are part of the
    /// credentials.
    std::string Name() const;

    PracticeServer& server;
    /// The market prices that the player has seen, keyed by the creature's UID.
    std::map<std::string, int32_t> seenPrices;

private:
    friend class PracticeServer;

    void Send(const Packet& packet);
    void SendError(RequestError error);
    /// Reads the next request once the client has received all responses.
    void ReadNext();
    void Read();

    std::shared_ptr<host::TcpSocket> socket;
    SocketConnection connection;
    const Account* account = nullptr;
    bool hasAnsweredPing = true;
};

/// The practice server. Runs on its own thread for as long as the object exists, and uses the
/// application's static data and clock.
class PracticeServer {
    /// Declared first, because it has to complete an interrupted commit before any files are read.
    Journal journal;

public:
    struct Options {
        std::filesystem::path folder;
        /// The IP address to listen on. By default, only programs on this computer can connect.
        std::string address = "127.0.0.1";
        /// 0 selects a free port.
        uint16_t port = 0;
        std::chrono::milliseconds pingInterval = std::chrono::seconds(20);
    };

    explicit PracticeServer(const Options& options);

    uint16_t Port() const { return listener.Port(); }
    /// Runs a function on the server's thread, between two requests.
    void Post(std::function<void()> work) { network.Run(std::move(work)); }

    // For request handlers.

    /// Returns another player's account. Throws a `RequestError` if there is none.
    const Account& GetPlayer(const NullableText& id) const;
    /// Returns the player's client, or null if the player is offline.
    Client* FindClient(const std::string& id) const;
    /// Sends a message to a player if they are online.
    template <class Record>
    void SendTo(const std::string& id, InnerGamePacketType type, const Record& record) const {
        if (Client* const client = FindClient(id)) client->Send(type, record);
    }
    /// Logs a client in to an account, and disconnects any other client that uses the account.
    /// Commits the login immediately, together with all previous changes.
    void LogIn(Client& client, const Account& account);
    /// Commits all changes so far, and sends the queued messages. The changes persist even if the
    /// request is rejected later. Mutable references must be requested again afterwards.
    void Commit();
    const std::vector<std::shared_ptr<Client>>& Clients() const { return clients; }

    Accounts accounts;
    Alliances alliances;
    Chat chat;
    Lobby lobby{network, journal};

private:
    friend class Client;

    /// Rolls back everything since the last commit.
    void Rollback() noexcept;
    void PingClients();
    void Leave(Client& client);

    std::chrono::milliseconds pingInterval;
    /// True during a transaction. Its messages are queued in `pendingMessages` until the commit.
    bool isInTransaction = false;
    std::vector<std::pair<std::shared_ptr<host::TcpSocket>, std::vector<uint8_t>>> pendingMessages;
    std::vector<std::shared_ptr<Client>> clients;
    // Declared last, so that no requests are handled while the other members are destroyed.
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo::practice
