#pragma once

#include "host/ui/Canvas.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// Shown while the next scene is made ready, and while a lost connection is made again.
class LoadingScene : public WufScene {
public:
    /// "reload" logs the player in again.
    static constexpr DataKey<std::string> kFunction{"function"};

    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnFrame() override;
    bool IsPassage() const override { return true; }

private:
    /// Tries again when the line breaks while the player logs in again, and gives up in the end.
    void KeepTrying();
    /// Leads to the title when the server has another version or other tables by now.
    host::Routine Reconnect(float wait = 0.5f);
    void GoToTitle();
    /// Once it has given up, the way back still needs no tap.
    host::Routine LookForServer();

    bool isReloading = false;
    host::RoutineHandle trying;
    int32_t attempts = 0;
    /// The server has refused the login, and the player reads why.
    bool wasRefused = false;
    host::Part<host::Canvas> cover{this, "Cover"};
};

}  // namespace ruvo
