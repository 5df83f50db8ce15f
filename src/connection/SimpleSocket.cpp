#include "connection/SimpleSocket.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Services.h"

namespace ruvo {

std::shared_ptr<SimpleSocket> SimpleSocket::Create(const host::NetworkAddress& address,
                                                   Listeners listeners) {
    std::shared_ptr<SimpleSocket> connection(new SimpleSocket(std::move(listeners)));
    connection->Connect(address);
    return connection;
}

SimpleSocket::SimpleSocket(Listeners listeners)
    : listeners(std::move(listeners)),
      socket(std::make_shared<host::TcpSocket>(Service<host::Network>())) {}

void SimpleSocket::Connect(const host::NetworkAddress& address) {
    socket->Connect(address, [self = shared_from_this()](const std::string& error) {
        auto expected = SocketConnectingState::connecting;
        if (!error.empty()) {
            Log::Warning("Can't connect to the game server: " + error);
            self->state = SocketConnectingState::disconnected;
        } else if (self->state.compare_exchange_strong(expected,
                                                       SocketConnectingState::connected)) {
            self->listeners.OnConnectedEvent();
            self->ReadNextChunk();
        }
    });
}

void SimpleSocket::Disconnect() {
    state = SocketConnectingState::disconnecting;
    socket->Close();
}

void SimpleSocket::ReadNextChunk() {
    socket->Read(currentConnection.GetReadBuffer(),
                 [self = shared_from_this()](std::size_t count) { self->OnDataReceived(count); });
}

void SimpleSocket::OnDataReceived(std::size_t count) {
    if (count > 0) {
        try {
            for (Packet& packet : currentConnection.ProcessReceivedData(count)) {
                if (packet.packetType == PacketType::kHandShakePing) {
                    Send({PacketType::kHandShakePong, {}});
                } else if (packet.packetType == PacketType::kStreamPacket) {
                    listeners.OnReceiveEvent(std::move(packet.bytes));
                }
            }
            return ReadNextChunk();
        } catch (const MalformedDataError& error) {
            Log::Exception("Can't read a message from the game server", error);
            socket->Close();
        }
    }
    state = SocketConnectingState::disconnected;
    listeners.OnDisconnectedEvent();
}

}  // namespace ruvo
