#pragma once

#include <algorithm>
#include <thread>

#include "connection/NetworkHelper.h"
#include "host/Application.h"
#include "host/time/Clock.h"
#include "ui/resources/DownloadHandler.h"

// Tests advance the game clock faster than real time, so requests would time out before the server
// can respond. These functions prevent that.
namespace ruvo {

/// True while a connection attempt or a request that the player waits for is pending.
inline bool IsWaitingForServer() {
    const auto& network = NetworkHelper::Instance();
    const auto& socket = network.currentConnection();
    return Service<ServerLink>().pendingRequests.IsPlayerWaiting() ||
           (socket && socket->State() == SimpleSocket::SocketConnectingState::connecting);
}

/// Slows frames to real time while `IsWaitingForServer` is true or a download is pending.
inline Subscription SlowDownWhileWaiting(host::Application& app) {
    return app.Subscribe(host::FramePhase::Input, [] {
        const auto* const downloads = DownloadHandler::TryGetInstance();
        if (!IsWaitingForServer() && !(downloads && downloads->IsDownloading())) return;
        const float frameTime =
            std::min(Service<host::Clock>().UnscaledDeltaTime(), host::Clock::maxFrameDelta);
        std::this_thread::sleep_for(std::chrono::duration<float>(frameTime));
    });
}

/// Advances frames until the condition holds. Returns false after one minute of real time, since
/// servers and other devices don't follow the game clock.
template <class Condition>
bool RunUntil(host::Application& app, const Condition& condition, double frameTime = 1.0 / 60) {
    using Clock = std::chrono::steady_clock;
    const Clock::time_point deadline = Clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (Clock::now() > deadline) return false;
        app.AdvanceFrame(frameTime);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

}  // namespace ruvo
