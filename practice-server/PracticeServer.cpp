#include "practice-server/PracticeServer.h"

#include "base/Log.h"
#include "base/Text.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/InnerGamePacketType.h"

namespace ruvo::practice {

const Account& Client::GetAccount() const {
    if (!account) throw RequestError::NotLoggedIn;
    return *account;
}

Account& Client::GetMutableAccount() const {
    Account& me = server.accounts.Change(GetAccount().Id());
    me.isUntouched = false;
    return me;
}

void Client::ReadNextRequest() {
    socket->NotifyWhenSent([waiting = weak_from_this()] {
        if (const auto self = waiting.lock()) self->ReadRequests();
    });
}

void Client::ReadRequests() {
    socket->Read(connection.GetReadBuffer(), [self = shared_from_this()](std::size_t count) {
        if (count == 0) return self->server.RemoveClient(*self);
        try {
            for (const Packet& packet :
                 self->connection.ProcessReceivedData(count, maxRequestSize)) {
                self->hasResponded = true;
                if (packet.packetType == PacketType::kStreamPacket) {
                    HandleRequest(*self, packet.bytes);
                }
            }
        } catch (const std::exception& error) {
            Log::Exception("Disconnecting a client", error);
            self->socket->Close();
            return self->server.RemoveClient(*self);
        }
        self->ReadNextRequest();
    });
}

void Client::RunTransaction(const std::function<void()>& action) {
    try {
        // Commits changes that were made outside a transaction, for example by a disconnect, so
        // that they aren't rolled back with this one.
        server.Commit();
        server.isInTransaction = true;
        action();
        server.Commit();
        server.isInTransaction = false;
    } catch (const RequestError error) {
        server.Rollback();
        SendError(error);
    } catch (...) {
        server.Rollback();
        throw;
    }
}

std::string Client::Name() const {
    if (!account) return "A new client";
    const MPProfile& me = account->profile;
    return Format("{0} ({1} coins, {2} gems)", *me.alias, me.money, me.gems);
}

void Client::Send(const Packet& packet) {
    std::vector<uint8_t> bytes = packet.ToByteArray();
    if (!server.isInTransaction) return socket->Send(std::move(bytes));
    server.pendingMessages.emplace_back(socket, std::move(bytes));
}

void Client::SendError(RequestError error) {
    const std::string code = std::to_string(static_cast<int32_t>(error));
    Log::Warning(Name() + ": request rejected with error " + code);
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
                   clients.back()->ReadNextRequest();
               }) {
    network.PostDelayed(pingInterval, [this] { PingClients(); });
}

const Account& PracticeServer::GetAccount(const NullableText& id) const {
    const Account* const found = accounts.Find(id.value_or(""));
    if (!found) throw RequestError::UnknownPlayer;
    return *found;
}

Client* PracticeServer::FindClient(const std::string& id) const {
    for (const auto& client : clients) {
        if (client->account && client->account->Id() == id) return client.get();
    }
    return nullptr;
}

void PracticeServer::Commit() {
    try {
        journal.Commit();
    } catch (const std::exception& exception) {
        Log::Exception("Can't save the changes", exception);
        throw RequestError::StorageFailure;
    }
    for (auto& [to, bytes] : std::exchange(pendingMessages, {})) to->Send(std::move(bytes));
}

void PracticeServer::Rollback() noexcept {
    isInTransaction = false;
    pendingMessages.clear();
    journal.Rollback();
}

void PracticeServer::LogIn(Client& client, const Account& account) {
    // Commits the login first. If that fails, the other device must stay connected.
    Commit();
    Client* const previousClient = FindClient(account.Id());
    const bool isLoggedInElsewhere = previousClient && previousClient != &client;
    if (isLoggedInElsewhere) {
        lobby.RemoveClient(*previousClient);
        previousClient->account = nullptr;
        previousClient->SendError(RequestError::SignedInElsewhere);
    }
    if (client.account != &account) lobby.RemoveClient(client);
    const Account* const left = std::exchange(client.account, &account);
    if (left && left != &account) NotifyFriends(*this, *left, false);
    Commit();
    if (isLoggedInElsewhere) previousClient->socket->Close();
}

void PracticeServer::PingClients() {
    for (const auto& client : clients) {
        // The client hasn't sent anything since the last ping.
        if (!client->hasResponded) {
            client->socket->Close();
            continue;
        }
        client->hasResponded = false;
        client->Send({PacketType::kHandShakePing, {}});
    }
    chat.Save();
    network.PostDelayed(pingInterval, [this] { PingClients(); });
}

void PracticeServer::RemoveClient(Client& client) {
    const std::shared_ptr<Client> keepAlive = client.shared_from_this();
    std::erase(clients, keepAlive);
    lobby.RemoveClient(client);
    if (const Account* const account = std::exchange(client.account, nullptr)) {
        NotifyFriends(*this, *account, false);
    }
}

}  // namespace ruvo::practice
