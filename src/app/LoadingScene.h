#pragma once

#include "host/ui/Canvas.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The loading screen between scenes. After a disconnect, it also reconnects and signs the player
/// in again.
class LoadingScene : public WufScene {
public:
    /// Set to "reload" to reconnect and sign the player in again.
    static constexpr DataKey<std::string> kFunction{"function"};

    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnFrame() override;
    bool IsIntermediate() const override { return true; }

private:
    /// Reconnects if the connection fails again. Gives up after several attempts.
    void UpdateReconnection();
    /// Reconnects after `wait` seconds, or opens the title scene if the server's files have
    /// changed.
    host::Routine Reconnect(float wait = 0.5f);
    void GoToTitle();
    /// Keeps checking whether the server is reachable, so that the game can still reconnect after
    /// `UpdateReconnection` has given up.
    host::Routine PollServer();

    bool isReloading = false;
    host::RoutineHandle reconnectRoutine;
    int32_t attempts = 0;
    /// True if the server has rejected the login. A popup then shows the reason.
    bool wasRejected = false;
    host::Part<host::Canvas> cover{this, "Cover"};
};

}  // namespace ruvo
