#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace ruvo::host {

namespace detail {
struct NetworkContext;
}

/// The network thread. It runs all callbacks of sockets and listeners, one at a time. No callbacks
/// are called after it is destroyed.
class Network {
public:
    Network();
    ~Network();
    Network(const Network&) = delete;
    Network& operator=(const Network&) = delete;

    /// Runs `work` on the network thread. `RunAfter` delays it by `time`.
    void Run(std::function<void()> work);
    void RunAfter(std::chrono::milliseconds time, std::function<void()> work);

private:
    friend class TcpSocket;
    friend class TcpListener;

    std::shared_ptr<detail::NetworkContext> context;
};

struct NetworkAddress {
    std::string ip;
    uint16_t port = 0;
};

/// Resolves a host name. Blocks until the DNS server responds, and throws if there is no address.
std::vector<NetworkAddress> ResolveHost(const std::string& host, uint16_t port);

/// A TCP connection. It is thread-safe and must be owned by a `std::shared_ptr`.
class TcpSocket : public std::enable_shared_from_this<TcpSocket> {
public:
    explicit TcpSocket(Network& network);
    ~TcpSocket();

    /// Connects to an address. May only be called once. `done` receives an error message, or an
    /// empty string on success.
    void Connect(const NetworkAddress& address, std::function<void(const std::string&)> done);

    /// True once the connection is established, until either side closes it.
    bool IsConnected() const;

    /// Reads the next bytes into `buffer`, which must remain valid until `done` is called. `done`
    /// receives the number of bytes, or 0 if the connection has ended.
    void Read(std::span<uint8_t> buffer, std::function<void(std::size_t)> done);
    /// Queues the bytes for sending, or drops them if there is no connection.
    void Send(std::vector<uint8_t> bytes);
    /// Sends without copying. `owner` keeps the bytes alive until they are sent.
    void Send(std::span<const std::byte> bytes, std::shared_ptr<const void> owner);
    /// Calls `done` once the system has accepted all queued bytes, or the connection has ended. A
    /// new call replaces any pending callback, which is then never called.
    void WhenSent(std::function<void()> done);
    /// Closes the connection once all queued bytes are sent, or after one second at the latest. A
    /// pending read then ends with 0 bytes.
    void Close();

private:
    friend class TcpListener;
    struct State;

    explicit TcpSocket(const std::shared_ptr<detail::NetworkContext>& context);
    void OnConnected();
    void SendNext();
    void ShutDown();

    std::unique_ptr<State> state;
};

/// Accepts TCP connections. `onAccepted` may still be called shortly after the listener is
/// destroyed, but not after the `Network` is destroyed.
class TcpListener {
public:
    /// Listens on an address. Port 0 selects a free port. Throws if the address isn't available.
    TcpListener(Network& network, const NetworkAddress& address,
                std::function<void(std::shared_ptr<TcpSocket>)> onAccepted);
    ~TcpListener();

    uint16_t Port() const;

private:
    struct State;
    static void Accept(const std::shared_ptr<State>& state);

    std::shared_ptr<State> state;
};

}  // namespace ruvo::host
