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

/// The thread on which sockets do their work. All callbacks of sockets and listeners come on it,
/// one after the other, and none once it is gone.
class Network {
public:
    Network();
    ~Network();
    Network(const Network&) = delete;
    Network& operator=(const Network&) = delete;

    /// Calls on the network's thread, soon or after a time.
    void Run(std::function<void()> work);
    void After(std::chrono::milliseconds time, std::function<void()> work);

private:
    friend class TcpSocket;
    friend class TcpListener;

    std::shared_ptr<detail::NetworkContext> context;
};

struct NetworkAddress {
    std::string ip;
    uint16_t port = 0;
};

/// The addresses of a host; waits for the answer, and fails when there is none.
std::vector<NetworkAddress> ResolveHost(const std::string& host, uint16_t port);

/// One TCP connection. It may be used on any thread, and has to live in a shared pointer.
class TcpSocket : public std::enable_shared_from_this<TcpSocket> {
public:
    explicit TcpSocket(Network& network);
    ~TcpSocket();

    /// Once. `done` gets the problem, which is empty on success.
    void Connect(const NetworkAddress& address, std::function<void(const std::string&)> done);

    /// True from the connection's beginning until either side has ended it.
    bool IsConnected() const;

    /// Waits for bytes. `done` gets their number, 0 when the connection has ended. `room` must last
    /// until then.
    void Read(std::span<uint8_t> room, std::function<void(std::size_t)> done);
    /// The bytes leave as a whole, in the order of the calls. Without a connection they are
    /// dropped.
    void Send(std::vector<uint8_t> bytes);
    /// The same without a copy. `owner` keeps the bytes until then.
    void Send(std::span<const std::byte> bytes, std::shared_ptr<const void> owner);
    /// Calls once the system has taken all that was sent, or the connection has ended. A second
    /// wait takes the place of the first, which is never called.
    void WhenTaken(std::function<void()> done);
    /// Ends the connection after what has been sent, but within a second. A read that waits is told
    /// so.
    void Close();

private:
    friend class TcpListener;
    struct State;

    explicit TcpSocket(const std::shared_ptr<detail::NetworkContext>& context);
    void Begin();
    void SendNext();
    void Shut();

    std::unique_ptr<State> state;
};

/// Waits for connections at an address. Some may still come when this is gone, but none once the
/// network is.
class TcpListener {
public:
    /// Port 0 takes a free one. Fails when the address can't be had.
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
