#pragma once

#include <deque>
#include <functional>

#include "host/device/Network.h"
#include "practice-server/Account.h"
#include "practice-server/Alliances.h"
#include "practice-server/Journal.h"
#include "practice-server/Lobby.h"
#include "wire/Message.h"
#include "wire/Packet.h"

/// A small game server to practise and to test with. It answers from its own state, which lies in a
/// folder.
namespace ruvo::practice {

class PracticeServer;

/// One connected program.
class Client : public std::enable_shared_from_this<Client> {
public:
    Client(PracticeServer& server, std::shared_ptr<host::TcpSocket> socket)
        : server(server), socket(std::move(socket)) {}

    template <class Record>
    void Send(InnerGamePacketType type, const Record& record) {
        Send({PacketType::kStreamPacket, EncodeAnswer(type, record)});
    }
    void Send(InnerGamePacketType type) { Send({PacketType::kStreamPacket, EncodeAnswer(type)}); }

    /// Refuses when nobody has logged in.
    Account& Me() const;
    /// After every change of the player's account.
    void Save() const;
    /// Does something for the player. All its changes are stored together before anybody hears of
    /// them, and if they can't be, nothing has happened. A refusal reaches the player.
    void Do(const std::function<void()>& deed);
    bool IsLoggedIn() const { return account != nullptr; }

    PracticeServer& server;

private:
    friend class PracticeServer;

    void Send(const Packet& packet);
    void Refuse(Refusal refusal);
    /// Who doesn't take the answers can't ask for more.
    void ReadNext();
    void Read();

    std::shared_ptr<host::TcpSocket> socket;
    SocketConnection connection;
    Account* account = nullptr;
    bool hasAnswered = true;
};

/// Plays the server from its making to its end. All its work is done on a thread of its own. It
/// reads the game's tables and the program's clock.
class PracticeServer {
    /// Finishes what was cut off before anything is read.
    Journal journal;

public:
    struct Options {
        std::filesystem::path folder;
        /// Only programs on this computer can reach it, unless told otherwise.
        std::string address = "127.0.0.1";
        /// 0 takes a free one.
        uint16_t port = 0;
        std::chrono::milliseconds pingInterval = std::chrono::seconds(20);
    };

    explicit PracticeServer(const Options& options);

    uint16_t Port() const { return listener.Port(); }
    /// Does something between two requests, such as changing the game's tables.
    void Run(std::function<void()> work) { network.Run(std::move(work)); }

    // For the functions that answer requests.

    /// The account of another player; refuses when there is none.
    Account& FindPlayer(const NullableText& id) const;
    /// The program with which a player is logged in, or none.
    Client* FindClient(const std::string& id) const;
    /// Tells a player something if they are there.
    template <class Record>
    void Tell(const std::string& id, InnerGamePacketType type, const Record& record) const {
        if (Client* const client = FindClient(id)) client->Send(type, record);
    }
    /// From now on the program speaks for the account, and no other one does.
    void LogIn(Client& client, Account& account);
    const std::vector<std::shared_ptr<Client>>& Clients() const { return clients; }

    Accounts accounts;
    Alliances alliances;
    /// The last lines that all may read.
    std::deque<ChatMessage> chat;
    Lobby lobby{network};

private:
    friend class Client;

    /// Stores what has changed, and then lets everybody hear of it. Refuses when it can't.
    void Keep();
    /// All is as it was stored last. If that can't be read, nobody may go on with what was refused:
    /// the program ends here.
    void Undo() noexcept;
    void PingClients();
    void Leave(Client& client);

    std::filesystem::path folder;
    std::chrono::milliseconds pingInterval;
    /// Messages wait while something is done that isn't stored yet.
    bool isBusy = false;
    std::vector<std::pair<std::shared_ptr<host::TcpSocket>, std::vector<uint8_t>>> news;
    std::vector<std::shared_ptr<Client>> clients;
    // These end first, so that nothing is answered any more while the rest goes.
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo::practice
