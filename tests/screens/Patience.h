#pragma once

#include <algorithm>
#include <thread>

#include "connection/NetworkHelper.h"
#include "host/Application.h"
#include "host/time/Clock.h"
#include "ui/resources/DownloadHandler.h"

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

/// While the game waits for the server or the web, its frames take as long as they would in a
/// window.
inline Subscription KeepPatience(host::Application& app) {
    return app.During(host::FramePhase::Input, [] {
        const auto* const downloads = DownloadHandler::InstanceIfAny();
        if (!IsWaitingForServer() && !(downloads && downloads->IsDownloading())) return;
        const float frame =
            std::min(Service<host::Clock>().UnscaledDeltaTime(), host::Clock::maxFrameDelta);
        std::this_thread::sleep_for(std::chrono::duration<float>(frame));
    });
}

/// Plays on until the condition holds, and says whether it ever did. What others do takes real
/// time, and on a busy machine more of it than there are frames.
template <class Condition>
bool PlayUntil(host::Application& app, const Condition& condition, double frame = 1.0 / 60) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (Clock::now() > end) return false;
        app.Frame(frame);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

}  // namespace ruvo
