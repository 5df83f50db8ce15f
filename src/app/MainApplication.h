#pragma once

#include <optional>

#include "app/AppConfig.h"
#include "core/Dictionary.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

class HUD;

/// The game's root component. Initialises the systems shared by all scenes, and persists across
/// scene changes.
class MainApplication : public SingletonBehaviour<MainApplication> {
public:
    void OnInstanceCreated() override;

    /// Opens the first scene and starts handling disconnects and the back key.
    void StartGame();

    void OnFrame() override;
    void OnPaused(bool isPaused) override;
    /// Handles messages that contain a creature transferred from the previous game.
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Passes the back key to the current scene. If the scene doesn't handle it and no tutorial is
    /// running, asks the player whether to quit.
    void OnBackPressed();
    void QuitGame();

    /// The contents of the version file, or `std::nullopt` if not yet read.
    std::optional<AppConfig> appConfig;
    /// Whether to skip downloads and use only the files bundled with the game.
    bool useLocalData = false;
    /// Whether to show the developer tools in the main menu and in battles.
    bool EnableDebugMode = false;

private:
    /// Returns true if game time should be paused: while the game is in the background or the
    /// player is being asked whether to quit a battle. Always returns false during duels and
    /// matchmaking.
    bool IsTimePaused() const;
    void OnConnectionChanged(bool isConnected);
    /// If a player is signed in, opens the loading scene to reconnect and sign them in again. If
    /// another scene is loading, waits for it to finish first.
    void ReconnectAndSignIn();
    host::Coroutine ReplaceSceneWhenIdle(std::string sceneName, Dictionary data,
                                         std::function<bool()> shouldReplace);

    bool isRunning = false;
    /// True while the game is in the background, for example when minimised.
    bool isInBackground = false;
    host::Ref<HUD> quitPopup;
};

}  // namespace ruvo
