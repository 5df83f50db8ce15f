#include "host/device/Network.h"

#include <netinet/tcp.h>
#include <sys/resource.h>
#include <sys/socket.h>

#include <asio.hpp>
#include <atomic>
#include <cerrno>
#include <cstring>
#include <deque>
#include <thread>

#include "base/Log.h"

namespace ruvo::host {

struct detail::NetworkContext : asio::io_context {
    NetworkContext() : asio::io_context(1) {}
    // Drops all pending operations. Sockets that are still owned elsewhere remain valid.
    using asio::execution_context::shutdown;

    asio::executor_work_guard<executor_type> workGuard = asio::make_work_guard(*this);
    std::thread thread;
};

namespace {

using asio::ip::tcp;
using Context = std::shared_ptr<detail::NetworkContext>;

void PostTask(const Context& context, std::function<void()> work) {
    if (!context->stopped()) asio::post(*context, std::move(work));
}

void PostDelayedTask(const Context& context, std::chrono::milliseconds time,
                     std::function<void()> work) {
    auto timer = std::make_shared<asio::steady_timer>(*context, time);
    timer->async_wait([timer, work = std::move(work)](const std::error_code& error) {
        if (!error) work();
    });
}

tcp::endpoint ToEndpoint(const NetworkAddress& address) {
    return {asio::ip::make_address(address.ip), address.port};
}

}  // namespace

Network::Network() : context(std::make_shared<detail::NetworkContext>()) {
    context->thread = std::thread([&context = *context] {
        while (!context.stopped()) {
            try {
                context.run();
            } catch (...) {
                Log::CurrentException("A network callback failed");
            }
        }
    });
}

Network::~Network() {
    context->stop();
    context->thread.join();
    context->shutdown();
}

void Network::Post(std::function<void()> work) {
    PostTask(context, std::move(work));
}

void Network::PostDelayed(std::chrono::milliseconds time, std::function<void()> work) {
    PostDelayedTask(context, time, std::move(work));
}

std::vector<NetworkAddress> ResolveHost(const std::string& host, uint16_t port) {
    asio::io_context context;
    std::vector<NetworkAddress> addresses;
    for (const auto& found : tcp::resolver(context).resolve(host, std::to_string(port))) {
        addresses.push_back({found.endpoint().address().to_string(), port});
    }
    return addresses;
}

/// Enables TCP keep-alive, so that a lost connection is detected within 20 seconds even if no data
/// is being sent.
static void EnableKeepAlive(tcp::socket& socket) {
    constexpr int idleSeconds = 10, probeInterval = 5;
    constexpr unsigned int timeout = 20000;
    const auto set = [&](int level, int option, auto value) {
        if (::setsockopt(socket.native_handle(), level, option, &value, sizeof value) != 0) {
            Log::Warning("Can't enable TCP keep-alive: " + std::string(std::strerror(errno)));
        }
    };
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, idleSeconds);
    set(IPPROTO_TCP, TCP_KEEPINTVL, probeInterval);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, timeout);
}

/// The state of a socket. Only accessed on the network thread, except `context` and `isConnected`.
struct TcpSocket::State {
    explicit State(Context context) : context(std::move(context)), socket(*this->context) {}

    Context context;
    tcp::socket socket;
    std::atomic<bool> isConnected = false;
    struct PendingSend {
        std::span<const std::byte> bytes;
        std::shared_ptr<const void> owner;
    };
    std::deque<PendingSend> sendQueue;
    std::size_t unsentSize = 0;
    std::function<void()> onSent;
    bool isClosing = false;
};

/// The maximum number of unsent bytes. A connection that exceeds it is closed at the next `Send`,
/// because its peer has stopped reading.
static constexpr std::size_t maxUnsentSize = 64 << 20;

TcpSocket::TcpSocket(const Context& context) : state(std::make_unique<State>(context)) {}
TcpSocket::TcpSocket(Network& network) : TcpSocket(network.context) {}
TcpSocket::~TcpSocket() = default;

void TcpSocket::Connect(const NetworkAddress& address,
                        std::function<void(const std::string&)> callback) {
    PostTask(state->context, [self = shared_from_this(), endpoint = ToEndpoint(address),
                              done = std::move(callback)] {
        if (self->state->isClosing) return done("cancelled");
        self->state->socket.async_connect(endpoint, [self, done](const std::error_code& error) {
            if (error) return done(error.message());
            self->OnConnected();
            done("");
        });
    });
}

void TcpSocket::OnConnected() {
    std::error_code ignored;
    state->socket.set_option(tcp::no_delay(true), ignored);
    EnableKeepAlive(state->socket);
    state->isConnected = true;
}

bool TcpSocket::IsConnected() const {
    return state->isConnected;
}

void TcpSocket::Read(std::span<uint8_t> buffer, std::function<void(std::size_t)> callback) {
    PostTask(state->context, [self = shared_from_this(), buffer, done = std::move(callback)] {
        self->state->socket.async_read_some(
            asio::buffer(buffer.data(), buffer.size()),
            [self, done](const std::error_code& error, std::size_t count) {
                if (error) self->ShutDown();
                done(error ? 0 : count);
            });
    });
}

void TcpSocket::Send(std::vector<uint8_t> bytes) {
    const auto sharedBytes = std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
    Send(std::as_bytes(std::span(*sharedBytes)), sharedBytes);
}

void TcpSocket::Send(std::span<const std::byte> bytes, std::shared_ptr<const void> owner) {
    PostTask(state->context,
             [self = shared_from_this(), bytes, owner = std::move(owner)]() mutable {
                 State& state = *self->state;
                 if (!state.isConnected || state.isClosing) return;
                 // A single file may exceed the limit, because it is in memory anyway.
                 if (state.unsentSize > maxUnsentSize) {
                     Log::Warning("Closing a connection whose peer has stopped reading");
                     return self->ShutDown();
                 }
                 state.unsentSize += bytes.size();
                 state.sendQueue.push_back({bytes, std::move(owner)});
                 if (state.sendQueue.size() == 1) self->SendNext();
             });
}

void TcpSocket::SendNext() {
    const std::span<const std::byte> next = state->sendQueue.front().bytes;
    asio::async_write(state->socket, asio::buffer(next.data(), next.size()),
                      [self = shared_from_this()](const std::error_code& error, std::size_t) {
                          State& state = *self->state;
                          state.unsentSize -= state.sendQueue.front().bytes.size();
                          state.sendQueue.pop_front();
                          if (!error && !state.sendQueue.empty()) return self->SendNext();
                          if (error || state.isClosing) self->ShutDown();
                          if (state.onSent) std::exchange(state.onSent, nullptr)();
                      });
}

void TcpSocket::NotifyWhenSent(std::function<void()> callback) {
    PostTask(state->context, [self = shared_from_this(), done = std::move(callback)]() mutable {
        State& state = *self->state;
        if (state.sendQueue.empty() || !state.isConnected) return done();
        state.onSent = std::move(done);
    });
}

void TcpSocket::Close() {
    using namespace std::chrono_literals;
    PostTask(state->context, [self = shared_from_this()] {
        self->state->isClosing = true;
        if (self->state->sendQueue.empty()) return self->ShutDown();
        // Limits the wait, because the peer may never read the remaining data.
        PostDelayedTask(self->state->context, 1s, [self] { self->ShutDown(); });
    });
}

void TcpSocket::ShutDown() {
    state->isConnected = false;
    std::error_code ignored;
    state->socket.shutdown(tcp::socket::shutdown_both, ignored);
    state->socket.close(ignored);
}

struct TcpListener::State {
    State(Context context, const tcp::endpoint& endpoint)
        : context(std::move(context)),
          acceptor(*this->context, endpoint),
          port(acceptor.local_endpoint().port()) {}

    Context context;
    tcp::acceptor acceptor;
    uint16_t port;
    std::function<void(std::shared_ptr<TcpSocket>)> onAccepted;
};

TcpListener::TcpListener(Network& network, const NetworkAddress& address,
                         std::function<void(std::shared_ptr<TcpSocket>)> onAccepted) try
    : state(std::make_shared<State>(network.context, ToEndpoint(address))) {
    state->onAccepted = std::move(onAccepted);
    PostTask(network.context, [state = state] {
        // Several accepts are pending at once, because each admits only one client per iteration of
        // the event loop.
        for (int i = 0; i < 16; ++i) Accept(state);
    });
} catch (const std::system_error& error) {
    throw std::runtime_error("Can't listen on port " + std::to_string(address.port) + " of " +
                             address.ip + ": " + error.code().message());
}

TcpListener::~TcpListener() {
    PostTask(state->context, [state = state] { state->acceptor.close(); });
}

uint16_t TcpListener::Port() const {
    return state->port;
}

/// True if the socket has one of the highest file descriptors, which are reserved for the program's
/// own files. New sockets get the lowest free descriptor, so all lower ones are in use.
static bool IsDescriptorReserved(tcp::socket& socket) {
    constexpr rlim_t reservedCount = 8;
    rlimit limit{};
    ::getrlimit(RLIMIT_NOFILE, &limit);
    return static_cast<rlim_t>(socket.native_handle()) + reservedCount >= limit.rlim_cur;
}

void TcpListener::Accept(const std::shared_ptr<State>& state) {
    const std::shared_ptr<TcpSocket> next(new TcpSocket(state->context));
    state->acceptor.async_accept(next->state->socket, [state, next](const std::error_code& error) {
        if (error == asio::error::operation_aborted) return;
        if (error) {
            Log::Error("Can't accept a connection: " + error.message());
            return PostDelayedTask(state->context, std::chrono::milliseconds(100),
                                   [state] { Accept(state); });
        }
        Accept(state);
        if (IsDescriptorReserved(next->state->socket)) {
            return Log::Warning("Rejecting a connection, because too many are open");
        }
        next->OnConnected();
        state->onAccepted(next);
    });
}

}  // namespace ruvo::host
