#pragma once

#include <optional>

#include "app/AppConfig.h"
#include "core/Dictionary.h"
#include "core/SingletonBehaviour.h"

namespace ruvo {

class HUD;

/// The game's root component. It initialises what all scenes need and survives scene changes.
class MainApplication : public SingletonBehaviour<MainApplication> {
public:
    void OnInstanceCreated() override;

    /// Opens the first scene, and starts handling disconnects and the back key.
    void StartGame();

    void OnFrame() override;
    void OnPaused(bool isPaused) override;
    /// Receives a creature transferred from the previous game, encoded as text.
    void OnMessage(std::string_view name, const std::any& argument) override;

    /// Passes the back key to the current scene. If the scene doesn't handle it, asks the player
    /// whether to quit.
    void OnBackPressed();
    void QuitGame();

    /// The contents of the version file, or `std::nullopt` before it has been read.
    std::optional<AppConfig> appConfig;
    /// Whether to use only the files shipped with the game and download nothing.
    bool useLocalData = false;
    /// Whether to show the developer tools in the main menu and in battles.
    bool EnableDebugMode = false;

private:
    /// True if game time should be paused: in the background, or while the player is asked whether
    /// to quit a battle. Duels are never paused.
    bool IsTimePaused() const;
    void OnDisconnected(bool isStillConnected);
    /// Opens the loading scene, which reconnects and signs the player in again. Waits until no
    /// other scene is loading.
    void ReconnectAndSignIn();
    host::Routine ReplaceSceneWhenLoaded(std::string scene, Dictionary data,
                                         std::function<bool()> isNeeded);

    bool isRunning = false;
    /// True while the game is minimised or otherwise in the background.
    bool isInBackground = false;
    host::Ref<HUD> quitHud;
};

}  // namespace ruvo
