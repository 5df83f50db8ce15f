#pragma once

#include "base/Log.h"
#include "tests/practice/Peer.h"
#include "tests/screens/Duelist.h"
#include "tests/screens/GameWithServer.h"
#include "tests/screens/TextChecker.h"

namespace ruvo {

/// The language and the aspect ratio for a run of the game.
struct DisplaySettings {
    LanguageMgr::LanguageType language;
    /// The screen height for a width of 9, such as 16 for the aspect ratio 9:16.
    int32_t height;
};

/// A separate process that simulates the rival's device. This is a base class of `Journey`, so that
/// the process is forked before the game fixture starts any threads.
struct RivalDevice {
    RivalDevice()
        : rival(ForkDevice(shared, 1,
                           [](Duelist& player) { player.FightDuels(1, unlimitedRounds); })) {}
    ~RivalDevice() {
        if (rival != 0) {
            kill(rival, SIGKILL);
            waitpid(rival, nullptr, 0);
        }
        SharedDuelState::Remove(shared);
    }

    SharedDuelState& shared = SharedDuelState::Allocate();
    pid_t rival;
};

/// A simulated player who plays through the whole game by touch:
///
///     LogIn(settings);
///     PlayAllFeatures();
///     ExpectClientMatchesServer();
struct Journey : RivalDevice, GameWithServer {
    /// Logs in a new player. The server also contains residents, a future friend and a rival who
    /// waits for a duel.
    void LogIn(const DisplaySettings& settings, const PracticeGame::Prepare& prepareAccount = {});

    void GoHome();
    /// Calls the functions below, up to `Invade`. Each one starts and ends on the home screen.
    void PlayAllFeatures();
    void WinFirstLevel();
    void BuyPartner();
    /// Breeds an egg and hatches it.
    void Breed();
    void JoinAlliance();
    void MakeFriend();
    void FightDuel();
    void Invade();
    /// Opens every screen that is reachable from the home screen, and all its tabs.
    void OpenAllScreens();

    /// Checks that the client's data matches the account on the server.
    void ExpectClientMatchesServer();
    /// Checks that all texts were readable and no errors were logged.
    void ExpectNoProblems() const;

private:
    static bool IsInScene(std::string_view scene);
    static UIHolder& ScreenHolder();
    static std::string Current();
    static host::Node& CurrentScreen() { return ScreenHolder().Current()->GetNode(); }
    void WaitForScreen(std::string_view screen);
    /// Waits until the object exists, then taps it.
    void Tap(const std::string& path);
    void TapInCurrentScreen(const std::string& path) {
        Tap(Current() + "/" + path, CurrentScreen(), path);
    }
    void Tap(const std::string& name, const host::Node& root, std::string_view path);
    /// Opens a screen through the home menu.
    void OpenFromMenu(const std::string& group, const std::string& button, std::string_view screen);
    /// Plays a battle in auto mode, then closes the result.
    void FinishBattle();
    void SelectFirstCreature();

    TextChecker textChecker{app};
    Log::Capture logCapture;
    std::string friendId;
    std::optional<Peer> friendPeer;
};

}  // namespace ruvo
