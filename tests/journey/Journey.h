#pragma once

#include "base/Log.h"
#include "tests/practice/Peer.h"
#include "tests/screens/AtHome.h"
#include "tests/screens/Duelist.h"
#include "tests/screens/TextChecker.h"

namespace ruvo {

/// The language and the aspect ratio of a run.
struct Look {
    LanguageMgr::LanguageType language;
    /// The screen's height, relative to a width of 9.
    int32_t height;
};

/// The process that runs the rival's device. This is a base class so that the process is forked
/// before `AtHome` starts threads.
struct RivalDevice {
    RivalDevice()
        : rival(ForkDevice(shared, 1, [](Duelist& player) { player.Fight(1, unlimitedRounds); })) {}
    ~RivalDevice() {
        if (rival != 0) {
            kill(rival, SIGKILL);
            waitpid(rival, nullptr, 0);
        }
        SharedDuelState::Remove(shared);
    }

    SharedDuelState& shared = SharedDuelState::Make();
    pid_t rival;
};

/// A simulated player who plays through the whole game by touch:
///
///     LogIn(look);
///     PlayAll();
///     ExpectServerAgrees();
struct Journey : RivalDevice, AtHome {
    /// Logs in a new player. The server also has residents, a future friend, and a rival who waits
    /// for a duel.
    void LogIn(const Look& look, const PracticeGame::Prepare& prepare = {});

    void GoHome();
    /// Each of these starts and ends at home.
    void PlayAllFeatures();
    void WinFirstLevel();
    void BuyPartner();
    /// Breeds an egg and hatches it.
    void Breed();
    void JoinAlliance();
    void FindFriend();
    void FightDuel();
    void Invade();
    /// Opens every screen that can be reached from home, with all its tabs.
    void OpenAllScreens();

    /// Expects the client's data to match the account on the server.
    void ExpectClientMatchesServer();
    /// Expects that all texts were readable and that no errors were logged.
    void ExpectNoProblems() const;

private:
    static bool IsAt(std::string_view scene);
    static UIHolder& ScreenHolder();
    static std::string Current();
    static host::Node& CurrentScreen() { return ScreenHolder().Current()->GetNode(); }
    void WaitForScreen(std::string_view screen);
    /// Waits until the object exists, then taps it.
    void Tap(const std::string& path);
    void TapInCurrentScreen(const std::string& path) {
        Tap(Current() + "/" + path, CurrentScreen(), path);
    }
    void Tap(const std::string& name, const host::Node& top, std::string_view path);
    /// Opens a screen through the home menu.
    void Go(const std::string& group, const std::string& button, std::string_view screen);
    /// Runs an automatic battle, then taps to close the result.
    void Fight();
    void PickFirst();

    TextChecker texts{app};
    Log::Capture log;
    std::string friendId;
    std::optional<Peer> friendPeer;
};

}  // namespace ruvo
