#include "practice-server/PracticeServer.h"

#include "base/Log.h"
#include "practice-server/requests/Requests.h"

namespace ruvo::practice {

Account& Client::Me() const {
    if (!account) throw Refusal::NotLoggedIn;
    return *account;
}

void Client::Save() const {
    server.accounts.Save(Me());
}

void Client::ReadNext() {
    socket->Read(connection.Room(), [self = shared_from_this()](std::size_t count) {
        if (count == 0) return self->server.Leave(*self);
        try {
            for (const Packet& packet : self->connection.Received(count)) {
                self->hasAnswered = true;
                if (packet.packetType == PacketType::kStreamPacket) self->Answer(packet.bytes);
            }
        } catch (const std::exception& error) {
            Log::Exception("A client is sent away", error);
            self->socket->Close();
            return self->server.Leave(*self);
        }
        self->ReadNext();
    });
}

void Client::Answer(const MessageBody& body) {
    try {
        AnswerRequest(*this, body);
    } catch (const Refusal refusal) {
        Refuse(refusal);
    }
}

void Client::Refuse(Refusal refusal) {
    Send(InnerGamePacketType::kReceivedError,
         MPError{std::to_string(static_cast<int32_t>(refusal))});
}

PracticeServer::PracticeServer(const Options& options)
    : accounts(options.folder),
      alliances(options.folder / "alliances"),
      pingInterval(options.pingInterval),
      listener(network, {options.address, options.port},
               [this](std::shared_ptr<host::TcpSocket> socket) {
                   clients.push_back(std::make_shared<Client>(*this, std::move(socket)));
                   clients.back()->ReadNext();
               }) {
    network.After(pingInterval, [this] { PingClients(); });
}

Account& PracticeServer::FindPlayer(const NullableText& id) const {
    Account* const found = accounts.Find(id.value_or(""));
    if (!found) throw Refusal::UnknownPlayer;
    return *found;
}

Client* PracticeServer::FindClient(const std::string& id) const {
    for (const auto& client : clients) {
        if (client->account && client->account->Id() == id) return client.get();
    }
    return nullptr;
}

void PracticeServer::LogIn(Client& client, Account& account) {
    Client* const former = FindClient(account.Id());
    if (former && former != &client) {
        lobby.Leave(*former);
        former->account = nullptr;
        former->Refuse(Refusal::SignedInElsewhere);
        former->socket->Close();
    }
    Account* const left = std::exchange(client.account, &account);
    if (left && left != &account) {
        lobby.Leave(client);
        TellFriends(*this, *left, false);
    }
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
    network.After(pingInterval, [this] { PingClients(); });
}

void PracticeServer::Leave(Client& client) {
    const std::shared_ptr<Client> kept = client.shared_from_this();
    std::erase(clients, kept);
    lobby.Leave(client);
    if (Account* const account = std::exchange(client.account, nullptr)) {
        TellFriends(*this, *account, false);
    }
}

}  // namespace ruvo::practice
