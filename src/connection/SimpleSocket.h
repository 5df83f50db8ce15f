#pragma once

#include <atomic>

#include "host/device/Network.h"
#include "wire/Packet.h"

namespace ruvo {

/// A connection to the game server. Responds to server pings automatically.
class SimpleSocket : public std::enable_shared_from_this<SimpleSocket> {
public:
    enum class SocketConnectingState : int32_t {
        notConnect = 0,
        connecting = 1,
        connected = 2,
        resumeing = 3,
        disconnecting = 4,
        disconnected = 5
    };

    /// Callbacks for connection events, invoked on the network thread.
    struct Listeners {
        std::function<void()> OnConnectedEvent;
        /// Invoked with the body of each received message.
        std::function<void(std::vector<uint8_t>)> OnReceiveEvent;
        /// Invoked once when either side closes an established connection.
        std::function<void()> OnDisconnectedEvent;
    };

    /// Creates a socket and immediately starts connecting.
    static std::shared_ptr<SimpleSocket> Create(const host::NetworkAddress& address,
                                                Listeners listeners);

    SocketConnectingState State() const { return state; }
    bool isConnected() const {
        return state == SocketConnectingState::connected && socket->IsConnected();
    }
    void Send(const Packet& packet) { socket->Send(packet.ToByteArray()); }
    void Disconnect();

private:
    explicit SimpleSocket(Listeners listeners);
    void Connect(const host::NetworkAddress& address);
    void ReadNextChunk();
    void OnDataReceived(std::size_t count);

    const Listeners listeners;
    const std::shared_ptr<host::TcpSocket> socket;
    /// Reassembles received data into packets. Only accessed on the network thread.
    SocketConnection currentConnection;
    std::atomic<SocketConnectingState> state = SocketConnectingState::connecting;
};

}  // namespace ruvo
