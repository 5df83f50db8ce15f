#pragma once

#include "base/Log.h"
#include "tests/practice/Peer.h"
#include "tests/screens/AtHome.h"
#include "tests/screens/Duelist.h"
#include "tests/screens/TextWatch.h"

namespace ruvo {

/// One way of playing the game.
struct Look {
    LanguageMgr::LanguageType language;
    /// The screen's height for a width of 9.
    int32_t height;
};

/// The second device begins before the first one's threads.
struct RivalsDevice {
    RivalsDevice()
        : rival(BeginDevice(table, 1, [](Duelist& player) { player.Fight(1, allRounds); })) {}
    ~RivalsDevice() {
        if (rival != 0) {
            kill(rival, SIGKILL);
            waitpid(rival, nullptr, 0);
        }
        Table::Remove(table);
    }

    Table& table = Table::Make();
    pid_t rival;
};

/// Plays the whole game as a player does, with one finger, from home to home.
///
///     Arrive(look);
///     PlayAll();
///     ExpectServerAgrees();
struct Journey : RivalsDevice, AtHome {
    /// A new player comes home. The server has residents, a friend to be, and somebody who waits
    /// for a duel.
    void Arrive(const Look& look, const PracticeGame::Prepare& prepare = {});

    void GoHome();
    /// Each of these begins and ends at home.
    void PlayAll();
    void WinFirstLevel();
    void BuyPartner();
    /// And hatches the egg.
    void Breed();
    void JoinAlliance();
    void FindFriend();
    void FightDuel();
    void Invade();
    /// Opens all that home leads to, with its tabs.
    void LookAround();

    /// What the player sees is what the server has stored.
    void ExpectServerAgrees();
    /// Nothing was wrong with any text, and the log has no errors.
    void ExpectNoComplaints() const;

private:
    static bool IsAt(std::string_view scene);
    static UIHolder& Screens();
    static std::string Current();
    static host::Node& Screen() { return Screens().Current()->GetNode(); }
    void Await(std::string_view screen);
    /// Waits until it is there.
    void Tap(const std::string& path);
    void TapIn(const std::string& path) { Tap(Current() + "/" + path, Screen(), path); }
    void Tap(const std::string& name, const host::Node& top, std::string_view path);
    /// By the menu at home.
    void Go(const std::string& group, const std::string& button, std::string_view screen);
    /// The computer fights for the player, who taps on to the end.
    void Fight();
    void PickFirst();

    TextWatch texts{app};
    Log::Capture log;
    std::string friendId;
    std::optional<Peer> bea;
};

}  // namespace ruvo
