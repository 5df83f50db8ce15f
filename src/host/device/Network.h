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

/// The network thread. Runs all socket and listener callbacks sequentially. No callbacks run after
/// the `Network` is destroyed.
class Network {
public:
    Network();
    ~Network();
    Network(const Network&) = delete;
    Network& operator=(const Network&) = delete;

    /// Queues `work` to run on the network thread.
    void Post(std::function<void()> work);
    /// Queues `work` to run on the network thread after a delay.
    void PostDelayed(std::chrono::milliseconds time, std::function<void()> work);

private:
    friend class TcpSocket;
    friend class TcpListener;

    std::shared_ptr<detail::NetworkContext> context;
};

struct NetworkAddress {
    std::string ip;
    uint16_t port = 0;
};

/// Resolves a host name. Blocks until the DNS lookup completes. Throws if no address is found.
std::vector<NetworkAddress> ResolveHost(const std::string& host, uint16_t port);

/// A thread-safe TCP connection. Must be owned by a `std::shared_ptr`.
class TcpSocket : public std::enable_shared_from_this<TcpSocket> {
public:
    explicit TcpSocket(Network& network);
    ~TcpSocket();

    /// Connects to an address. Can only be called once. `callback` receives an error message, or an
    /// empty string on success.
    void Connect(const NetworkAddress& address, std::function<void(const std::string&)> callback);

    /// Returns true while the connection is open.
    bool IsConnected() const;

    /// Reads the next available bytes into `buffer`, which must remain valid until `callback` is
    /// called. `callback` receives the number of bytes read, or 0 if the connection was closed.
    void Read(std::span<uint8_t> buffer, std::function<void(std::size_t)> callback);
    /// Queues bytes for sending. Discards them if the socket isn't connected.
    void Send(std::vector<uint8_t> bytes);
    /// Queues bytes for sending without copying them. `owner` keeps the bytes alive and is released
    /// once they have been sent.
    void Send(std::span<const std::byte> bytes, std::shared_ptr<const void> owner);
    /// Calls `callback` once the operating system has accepted all queued bytes or the connection
    /// has been closed. Replaces any pending callback, which is then never called.
    void NotifyWhenSent(std::function<void()> callback);
    /// Closes the connection once all queued bytes have been sent, or after one second at the
    /// latest. Any pending `Read` then completes with 0 bytes.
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
    /// Listens on an address. Port 0 selects any free port. Throws if the address isn't available.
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
