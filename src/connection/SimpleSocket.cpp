#include "connection/SimpleSocket.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "base/Services.h"

namespace ruvo {

std::shared_ptr<SimpleSocket> SimpleSocket::Create(const host::NetworkAddress& address,
                                                   Listeners listeners) {
    std::shared_ptr<SimpleSocket> made(new SimpleSocket(std::move(listeners)));
    made->Connect(address);
    return made;
}

SimpleSocket::SimpleSocket(Listeners listeners)
    : listeners(std::move(listeners)),
      socket(std::make_shared<host::TcpSocket>(Service<host::Network>())) {}

void SimpleSocket::Connect(const host::NetworkAddress& address) {
    socket->Connect(address, [self = shared_from_this()](const std::string& problem) {
        auto expected = SocketConnectingState::connecting;
        if (!problem.empty()) {
            Log::Warning("Can't connect to the game server: " + problem);
            self->state = SocketConnectingState::disconnected;
        } else if (self->state.compare_exchange_strong(expected,
                                                       SocketConnectingState::connected)) {
            self->listeners.OnConnectedEvent();
            self->ReadNext();
        }
    });
}

void SimpleSocket::Disconnect() {
    state = SocketConnectingState::disconnecting;
    socket->Close();
}

void SimpleSocket::ReadNext() {
    socket->Read(currentConnection.GetReadBuffer(),
                 [self = shared_from_this()](std::size_t count) { self->OnDataReceived(count); });
}

void SimpleSocket::OnDataReceived(std::size_t count) {
    if (count > 0) {
        try {
            for (Packet& packet : currentConnection.ProcessReceived(count)) {
                if (packet.packetType == PacketType::kHandShakePing) {
                    Send({PacketType::kHandShakePong, {}});
                } else if (packet.packetType == PacketType::kStreamPacket) {
                    listeners.OnReceiveEvent(std::move(packet.bytes));
                }
            }
            return ReadNext();
        } catch (const MalformedDataError& error) {
            Log::Exception("Can't read a message from the game server", error);
            socket->Close();
        }
    }
    state = SocketConnectingState::disconnected;
    listeners.OnDisconnectedEvent();
}

}  // namespace ruvo
