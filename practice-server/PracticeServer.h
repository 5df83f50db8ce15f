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
    const Account& Me() const;
    /// The same, to be changed by the player's own deed.
    Account& ChangeMe() const;
    /// Does something for the player. All its changes are stored together before anybody hears of
    /// them. If they can't be, or the deed is refused, nothing has happened but that the player
    /// reads why. Any other failure undoes it as well, and goes on to the caller.
    void Do(const std::function<void()>& deed);
    bool IsLoggedIn() const { return account != nullptr; }
    /// The player in the log, which holds no ids: they help to log in.
    std::string Name() const;

    PracticeServer& server;
    /// What the offers cost that the player sees, by creature.
    std::map<std::string, int32_t> seenPrices;

private:
    friend class PracticeServer;

    void Send(const Packet& packet);
    void Refuse(Refusal refusal);
    /// Who doesn't take the answers can't ask for more.
    void ReadNext();
    void Read();

    std::shared_ptr<host::TcpSocket> socket;
    SocketConnection connection;
    const Account* account = nullptr;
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
    const Account& FindPlayer(const NullableText& id) const;
    /// The program with which a player is logged in, or none.
    Client* FindClient(const std::string& id) const;
    /// Tells a player something if they are there.
    template <class Record>
    void Tell(const std::string& id, InnerGamePacketType type, const Record& record) const {
        if (Client* const client = FindClient(id)) client->Send(type, record);
    }
    /// From now on the program speaks for the account, and no other one does. That counts, with
    /// all that was done before.
    void LogIn(Client& client, const Account& account);
    /// Stores what has been done so far, and lets everybody hear of it. It counts even if the rest
    /// is refused. Whoever changes more asks for it anew.
    void Keep();
    const std::vector<std::shared_ptr<Client>>& Clients() const { return clients; }

    Accounts accounts;
    Alliances alliances;
    Chat chat;
    Lobby lobby{network, journal};

private:
    friend class Client;

    /// Nothing has happened since the last time that something was kept.
    void Undo() noexcept;
    void PingClients();
    void Leave(Client& client);

    std::chrono::milliseconds pingInterval;
    /// Messages wait while something is done that may yet be refused.
    bool isBusy = false;
    std::vector<std::pair<std::shared_ptr<host::TcpSocket>, std::vector<uint8_t>>> news;
    std::vector<std::shared_ptr<Client>> clients;
    // These end first, so that nothing is answered any more while the rest goes.
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo::practice
