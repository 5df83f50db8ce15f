#pragma once

#include <optional>

#include "app/AppConfig.h"
#include "core/Dictionary.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

class HUD;

/// The root of the game. It prepares what every scene needs, and outlives them all.
class MainApplication : public SingletonBehaviour<MainApplication> {
public:
    void OnInstanceCreated() override;

    /// Shows the first scene. From now on the root looks after the connection and the back key.
    void StartGame();

    void OnFrame() override;
    void OnPaused(bool isPaused) override;
    /// The platform hands over a creature of the earlier game as a text.
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// The scene below may use the key; else the player is asked whether to quit.
    void OnBackPressed();
    void QuitGame();

    /// What the version file says; none before it has been read.
    std::optional<AppConfig> appConfig;
    /// Everything comes from the program's own files; nothing is downloaded.
    bool useLocalData = false;
    /// Shows the developers' tools in the main menu and in battles.
    bool EnableDebugMode = false;

private:
    /// Whether game time stands still until the player is back or has answered.
    bool DoesTimeWait() const;
    void OnDisconnected(bool isStillConnected);
    /// Closes what the player sees and logs in again, once no scene is loading any more.
    void ReloadPlayer();
    host::Routine GoWhenLoaded(std::string scene, Dictionary data, std::function<bool()> isNeeded);

    bool isRunning = false;
    /// Minimised, or otherwise out of the player's sight.
    bool isAway = false;
    host::Ref<HUD> quitHud;
};

}  // namespace ruvo
