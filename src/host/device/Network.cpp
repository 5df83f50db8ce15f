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
    // Ends everything that still waits, while sockets that others hold stay valid.
    using asio::execution_context::shutdown;

    asio::executor_work_guard<executor_type> work = asio::make_work_guard(*this);
    std::thread thread;
};

namespace {

using asio::ip::tcp;
using Context = std::shared_ptr<detail::NetworkContext>;

void Post(const Context& context, std::function<void()> work) {
    if (!context->stopped()) asio::post(*context, std::move(work));
}

void PostAfter(const Context& context, std::chrono::milliseconds time, std::function<void()> work) {
    auto timer = std::make_shared<asio::steady_timer>(*context, time);
    timer->async_wait([timer, work = std::move(work)](const std::error_code& error) {
        if (!error) work();
    });
}

tcp::endpoint EndpointOf(const NetworkAddress& address) {
    return {asio::ip::make_address(address.ip), address.port};
}

}  // namespace

Network::Network() : context(std::make_shared<detail::NetworkContext>()) {
    context->thread = std::thread([&context = *context] {
        while (!context.stopped()) {
            try {
                context.run();
            } catch (...) {
                Log::CurrentException("Work of the network failed");
            }
        }
    });
}

Network::~Network() {
    context->stop();
    context->thread.join();
    context->shutdown();
}

void Network::Run(std::function<void()> work) {
    Post(context, std::move(work));
}

void Network::After(std::chrono::milliseconds time, std::function<void()> work) {
    PostAfter(context, time, std::move(work));
}

std::vector<NetworkAddress> ResolveHost(const std::string& host, uint16_t port) {
    asio::io_context context;
    std::vector<NetworkAddress> addresses;
    for (const auto& found : tcp::resolver(context).resolve(host, std::to_string(port))) {
        addresses.push_back({found.endpoint().address().to_string(), port});
    }
    return addresses;
}

/// A peer that vanishes without a word is noticed within 20 seconds, whether something is on its
/// way or nothing is said.
static void FindDeadLines(tcp::socket& socket) {
    constexpr int quiet = 10, betweenProbes = 5;
    constexpr unsigned int milliseconds = 20000;
    const auto set = [&](int level, int option, auto value) {
        if (::setsockopt(socket.native_handle(), level, option, &value, sizeof value) != 0) {
            Log::Warning("A dead line may go unnoticed: " + std::string(std::strerror(errno)));
        }
    };
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
    set(IPPROTO_TCP, TCP_KEEPIDLE, quiet);
    set(IPPROTO_TCP, TCP_KEEPINTVL, betweenProbes);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, milliseconds);
}

/// Besides the flag, only the network's thread touches it.
struct TcpSocket::State {
    explicit State(Context context) : context(std::move(context)), socket(*this->context) {}

    Context context;
    tcp::socket socket;
    std::atomic<bool> isConnected = false;
    struct Unsent {
        std::span<const std::byte> bytes;
        std::shared_ptr<const void> owner;
    };
    std::deque<Unsent> unsent;
    std::size_t unsentSize = 0;
    std::function<void()> onTaken;
    bool isClosing = false;
};

/// A peer that reads nothing may not fill our memory.
static constexpr std::size_t mostUnsent = 64 << 20;

TcpSocket::TcpSocket(const Context& context) : state(std::make_unique<State>(context)) {}
TcpSocket::TcpSocket(Network& network) : TcpSocket(network.context) {}
TcpSocket::~TcpSocket() = default;

void TcpSocket::Connect(const NetworkAddress& address,
                        std::function<void(const std::string&)> done) {
    Post(state->context, [self = shared_from_this(), endpoint = EndpointOf(address),
                          done = std::move(done)] {
        if (self->state->isClosing) return done("It was given up.");
        self->state->socket.async_connect(endpoint, [self, done](const std::error_code& error) {
            if (error) return done(error.message());
            self->Begin();
            done("");
        });
    });
}

void TcpSocket::Begin() {
    std::error_code ignored;
    state->socket.set_option(tcp::no_delay(true), ignored);
    FindDeadLines(state->socket);
    state->isConnected = true;
}

bool TcpSocket::IsConnected() const {
    return state->isConnected;
}

void TcpSocket::Read(std::span<uint8_t> room, std::function<void(std::size_t)> done) {
    Post(state->context, [self = shared_from_this(), room, done = std::move(done)] {
        self->state->socket.async_read_some(
            asio::buffer(room.data(), room.size()),
            [self, done](const std::error_code& error, std::size_t count) {
                if (error) self->Shut();
                done(error ? 0 : count);
            });
    });
}

void TcpSocket::Send(std::vector<uint8_t> bytes) {
    const auto kept = std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
    Send(std::as_bytes(std::span(*kept)), kept);
}

void TcpSocket::Send(std::span<const std::byte> bytes, std::shared_ptr<const void> owner) {
    Post(state->context, [self = shared_from_this(), bytes, owner = std::move(owner)]() mutable {
        State& state = *self->state;
        if (!state.isConnected || state.isClosing) return;
        // However long a single file is, its owner has it in memory anyway.
        if (state.unsentSize > mostUnsent) {
            Log::Warning("A connection is ended, since the other side reads nothing.");
            return self->Shut();
        }
        state.unsentSize += bytes.size();
        state.unsent.push_back({bytes, std::move(owner)});
        if (state.unsent.size() == 1) self->SendNext();
    });
}

void TcpSocket::SendNext() {
    const std::span<const std::byte> next = state->unsent.front().bytes;
    asio::async_write(state->socket, asio::buffer(next.data(), next.size()),
                      [self = shared_from_this()](const std::error_code& error, std::size_t) {
                          State& state = *self->state;
                          state.unsentSize -= state.unsent.front().bytes.size();
                          state.unsent.pop_front();
                          if (!error && !state.unsent.empty()) return self->SendNext();
                          if (error || state.isClosing) self->Shut();
                          if (state.onTaken) std::exchange(state.onTaken, nullptr)();
                      });
}

void TcpSocket::WhenTaken(std::function<void()> done) {
    Post(state->context, [self = shared_from_this(), done = std::move(done)]() mutable {
        State& state = *self->state;
        if (state.unsent.empty() || !state.isConnected) return done();
        state.onTaken = std::move(done);
    });
}

void TcpSocket::Close() {
    using namespace std::chrono_literals;
    Post(state->context, [self = shared_from_this()] {
        self->state->isClosing = true;
        if (self->state->unsent.empty()) return self->Shut();
        // A peer that does not read cannot hold the connection.
        PostAfter(self->state->context, 1s, [self] { self->Shut(); });
    });
}

void TcpSocket::Shut() {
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
    : state(std::make_shared<State>(network.context, EndpointOf(address))) {
    state->onAccepted = std::move(onAccepted);
    Post(network.context, [state = state] {
        // Each takes its turn among all that is read. One alone would let nobody in while many
        // others come.
        for (int i = 0; i < 16; ++i) Accept(state);
    });
} catch (const std::system_error& problem) {
    throw std::runtime_error("Port " + std::to_string(address.port) + " of " + address.ip +
                             " can't be used: " + problem.code().message());
}

TcpListener::~TcpListener() {
    Post(state->context, [state = state] { state->acceptor.close(); });
}

uint16_t TcpListener::Port() const {
    return state->port;
}

/// However many connect, the program can still open its own files: a socket gets the lowest number
/// that is free, and the last ones are left to them.
static bool TakesRoomOfFiles(tcp::socket& socket) {
    constexpr rlim_t forFiles = 8;
    rlimit most{};
    ::getrlimit(RLIMIT_NOFILE, &most);
    return static_cast<rlim_t>(socket.native_handle()) + forFiles >= most.rlim_cur;
}

void TcpListener::Accept(const std::shared_ptr<State>& state) {
    const std::shared_ptr<TcpSocket> next(new TcpSocket(state->context));
    state->acceptor.async_accept(next->state->socket, [state, next](const std::error_code& error) {
        if (error == asio::error::operation_aborted) return;
        if (error) {
            Log::Error("A connection can't be accepted: " + error.message());
            return PostAfter(state->context, std::chrono::milliseconds(100),
                             [state] { Accept(state); });
        }
        Accept(state);
        if (TakesRoomOfFiles(next->state->socket)) {
            return Log::Warning("A connection is refused, since too many are open.");
        }
        next->Begin();
        state->onAccepted(next);
    });
}

}  // namespace ruvo::host
