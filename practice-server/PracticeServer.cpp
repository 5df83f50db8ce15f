#include "practice-server/PracticeServer.h"

#include "base/Log.h"
#include "base/Text.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/InnerGamePacketType.h"

namespace ruvo::practice {

const Account& Client::Me() const {
    if (!account) throw Refusal::NotLoggedIn;
    return *account;
}

Account& Client::ChangeMe() const {
    Account& me = server.accounts.Change(Me().Id());
    me.isUntouched = false;
    return me;
}

void Client::ReadNext() {
    socket->WhenTaken([waiting = weak_from_this()] {
        if (const auto self = waiting.lock()) self->Read();
    });
}

void Client::Read() {
    socket->Read(connection.Room(), [self = shared_from_this()](std::size_t count) {
        if (count == 0) return self->server.Leave(*self);
        try {
            for (const Packet& packet : self->connection.Received(count, largestRequest)) {
                self->hasAnswered = true;
                if (packet.packetType == PacketType::kStreamPacket) {
                    AnswerRequest(*self, packet.bytes);
                }
            }
        } catch (const std::exception& error) {
            Log::Exception("A client is sent away", error);
            self->socket->Close();
            return self->server.Leave(*self);
        }
        self->ReadNext();
    });
}

void Client::Do(const std::function<void()>& deed) {
    try {
        // Who has left since the last deed stays away.
        server.Keep();
        server.isBusy = true;
        deed();
        server.Keep();
        server.isBusy = false;
    } catch (const Refusal refusal) {
        server.Undo();
        Refuse(refusal);
    } catch (...) {
        server.Undo();
        throw;
    }
}

std::string Client::Name() const {
    if (!account) return "Somebody";
    const MPProfile& me = account->profile;
    return Format("{0} ({1} coins, {2} gems)", *me.alias, me.money, me.gems);
}

void Client::Send(const Packet& packet) {
    std::vector<uint8_t> bytes = packet.ToByteArray();
    if (!server.isBusy) return socket->Send(std::move(bytes));
    server.news.emplace_back(socket, std::move(bytes));
}

void Client::Refuse(Refusal refusal) {
    const std::string code = std::to_string(static_cast<int32_t>(refusal));
    Log::Warning(Name() + " is refused: " + code);
    Send(InnerGamePacketType::kReceivedError, MPError{code});
}

PracticeServer::PracticeServer(const Options& options)
    : journal(options.folder),
      accounts(options.folder, &journal),
      alliances(options.folder / "alliances", &journal),
      chat(options.folder / "chat", &journal),
      pingInterval(options.pingInterval),
      listener(network, {options.address, options.port},
               [this](std::shared_ptr<host::TcpSocket> socket) {
                   clients.push_back(std::make_shared<Client>(*this, std::move(socket)));
                   clients.back()->ReadNext();
               }) {
    network.After(pingInterval, [this] { PingClients(); });
}

const Account& PracticeServer::FindPlayer(const NullableText& id) const {
    const Account* const found = accounts.Find(id.value_or(""));
    if (!found) throw Refusal::UnknownPlayer;
    return *found;
}

Client* PracticeServer::FindClient(const std::string& id) const {
    for (const auto& client : clients) {
        if (client->account && client->account->Id() == id) return client.get();
    }
    return nullptr;
}

void PracticeServer::Keep() {
    try {
        journal.Commit();
    } catch (const std::exception& problem) {
        Log::Exception("Nothing can be stored", problem);
        throw Refusal::NotStored;
    }
    for (auto& [to, bytes] : std::exchange(news, {})) to->Send(std::move(bytes));
}

void PracticeServer::Undo() noexcept {
    isBusy = false;
    news.clear();
    journal.Undo();
}

void PracticeServer::LogIn(Client& client, const Account& account) {
    // Another device is only sent away for a login that counts.
    Keep();
    Client* const former = FindClient(account.Id());
    const bool isElsewhere = former && former != &client;
    if (isElsewhere) {
        lobby.Leave(*former);
        former->account = nullptr;
        former->Refuse(Refusal::SignedInElsewhere);
    }
    if (client.account != &account) lobby.Leave(client);
    const Account* const left = std::exchange(client.account, &account);
    if (left && left != &account) TellFriends(*this, *left, false);
    Keep();
    if (isElsewhere) former->socket->Close();
}

void PracticeServer::PingClients() {
    for (const auto& client : clients) {
        // Who answers nothing for a whole turn is gone.
        if (!client->hasAnswered) {
            client->socket->Close();
            continue;
        }
        client->hasAnswered = false;
        client->Send({PacketType::kHandShakePing, {}});
    }
    chat.Store();
    network.After(pingInterval, [this] { PingClients(); });
}

void PracticeServer::Leave(Client& client) {
    const std::shared_ptr<Client> kept = client.shared_from_this();
    std::erase(clients, kept);
    lobby.Leave(client);
    if (const Account* const account = std::exchange(client.account, nullptr)) {
        TellFriends(*this, *account, false);
    }
}

}  // namespace ruvo::practice
