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

/// A small game server for practice and testing. Its state is persisted in a folder.
namespace ruvo::practice {

class PracticeServer;

/// A connected client and its account, if signed in.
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

    /// Returns the player's account. Throws a `RequestError` if the client isn't signed in.
    const Account& GetAccount() const;
    /// Returns the player's account for modification and clears `Account::isUntouched`.
    Account& GetMutableAccount() const;
    /// Runs `action` as a transaction. If `action` throws or the commit fails, all uncommitted
    /// changes are rolled back. The client receives commit failures and `RequestError`s as error
    /// responses. Other exceptions are rethrown. Messages are sent after the commit.
    void RunTransaction(const std::function<void()>& action);
    bool IsLoggedIn() const { return account != nullptr; }
    /// Returns a description of the player for log messages. Omits the player ID, because it is
    /// part of the credentials.
    std::string Name() const;

    PracticeServer& server;
    /// The market prices shown to the player, keyed by creature UID.
    std::map<std::string, int32_t> displayedPrices;

private:
    friend class PracticeServer;

    void Send(const Packet& packet);
    void SendError(RequestError error);
    /// Reads the next request once all responses have been sent.
    void ReadNextRequest();
    void ReadRequests();

    std::shared_ptr<host::TcpSocket> socket;
    SocketConnection connection;
    const Account* account = nullptr;
    bool hasResponded = true;
};

/// A game server that runs on its own thread until it is destroyed. Uses the application's static
/// data and clock.
class PracticeServer {
    /// The server's transaction log. Declared first so that an interrupted commit is completed
    /// before the other members read files.
    Journal journal;

public:
    struct Options {
        std::filesystem::path folder;
        /// The IP address to listen on.
        std::string address = "127.0.0.1";
        /// The port to listen on, or 0 to select a free port.
        uint16_t port = 0;
        std::chrono::milliseconds pingInterval = std::chrono::seconds(20);
    };

    explicit PracticeServer(const Options& options);

    uint16_t Port() const { return listener.Port(); }
    /// Schedules a function to run on the server thread between requests.
    void Post(std::function<void()> task) { network.Post(std::move(task)); }

    // For request handlers and functions passed to `Post`, which run on the server thread.

    /// Returns a player's account. Throws a `RequestError` if the player doesn't exist.
    const Account& GetAccount(const NullableText& id) const;
    /// Returns the player's client, or null if the player is offline.
    Client* FindClient(const std::string& id) const;
    /// Sends a message to a player if they are online.
    template <class Record>
    void SendToPlayer(const std::string& id, InnerGamePacketType type, const Record& record) const {
        if (Client* const client = FindClient(id)) client->Send(type, record);
    }
    /// Logs a client in to an account and disconnects any other client using it. Commits the login
    /// immediately, together with all previous changes.
    void LogIn(Client& client, const Account& account);
    /// Commits all changes so far and sends the queued messages. A later rollback doesn't undo
    /// these changes. Invalidates mutable references to stored objects, such as accounts. Throws a
    /// `RequestError` if the changes can't be stored.
    void Commit();
    const std::vector<std::shared_ptr<Client>>& Clients() const { return clients; }

    Accounts accounts;
    Alliances alliances;
    Chat chat;
    Lobby lobby{network, journal};

private:
    friend class Client;

    /// Discards all changes made and messages queued since the last commit.
    void Rollback() noexcept;
    void PingClients();
    void RemoveClient(Client& client);

    std::chrono::milliseconds pingInterval;
    /// Whether a transaction is in progress. If so, outgoing messages are queued until the commit.
    bool isInTransaction = false;
    std::vector<std::pair<std::shared_ptr<host::TcpSocket>, std::vector<uint8_t>>> pendingMessages;
    std::vector<std::shared_ptr<Client>> clients;
    // Declared last so that no requests are handled while the other members are being destroyed.
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo::practice
