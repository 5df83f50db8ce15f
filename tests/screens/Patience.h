#pragma once

#include <algorithm>
#include <thread>

#include "connection/NetworkHelper.h"
#include "host/Application.h"
#include "host/time/Clock.h"

// A clock that is moved by hand runs faster than the server's, so that the game would lose its
// patience with a server that answers in time.
namespace ruvo {

/// For a connection, or for an answer.
inline bool IsWaitingForServer() {
    const auto& network = NetworkHelper::Instance();
    const auto& socket = network.currentConnection();
    return Service<ServerLink>().underWay.IsAwaited() ||
           (socket && socket->State() == SimpleSocket::SocketConnectingState::connecting);
}

/// While the game waits for the server, its frames take as long as they would in a window.
inline Subscription KeepPatience(host::Application& app) {
    return app.During(host::FramePhase::Input, [] {
        if (!IsWaitingForServer()) return;
        const float frame =
            std::min(Service<host::Clock>().UnscaledDeltaTime(), host::Clock::maxFrameDelta);
        std::this_thread::sleep_for(std::chrono::duration<float>(frame));
    });
}

}  // namespace ruvo
