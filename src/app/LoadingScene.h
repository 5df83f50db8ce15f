#pragma once

#include "host/ui/Canvas.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The loading screen between scenes. After a disconnect, it also reconnects and signs the player
/// in again.
class LoadingScene : public WufScene {
public:
    /// Key for the action to perform. The value "reload" reconnects and signs the player in again.
    static constexpr DataKey<std::string> kAction{"function"};

    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnFrame() override;
    bool IsIntermediate() const override { return true; }

private:
    /// Retries if the last attempt to reconnect failed. After several failures, shows a network
    /// error instead.
    void UpdateReconnection();
    /// Reconnects after `delay` seconds, or opens the title scene if the server's files have
    /// changed.
    host::Coroutine Reconnect(float delay = 0.5f);
    void OpenTitleScene();
    /// Polls the server every second, so that the game can still reconnect after
    /// `UpdateReconnection` has given up.
    host::Coroutine PollServer();

    bool isReconnecting = false;
    host::CoroutineHandle reconnectCoroutine;
    int32_t reconnectAttemptCount = 0;
    /// True if the server has rejected the login.
    bool isLoginRejected = false;
    host::Part<host::Canvas> coverCanvas{this, "Cover"};
};

}  // namespace ruvo
