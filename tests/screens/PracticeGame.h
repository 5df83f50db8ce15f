#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <source_location>

#include "host/Application.h"
#include "player/model/Player.h"
#include "practice-server/PracticeServer.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

/// The whole game with a practice server of its own, for tests and for those who work on a screen.
class PracticeGame {
public:
    using Prepare = std::function<void(practice::Account&)>;

    /// The accounts lie in the folder.
    PracticeGame(host::Application& app, std::filesystem::path folder);

    /// Logs a new player in, who needs no tutorial, and waits until they are at home, with nothing
    /// in front of it.
    /// `prepare` changes the account before.
    void Enter(const Prepare& prepare = {});
    /// The server goes and comes back, so that every line is cut.
    void RestartServer();
    /// The line is cut, and the player comes home again.
    void ComeBack();
    /// The same with all that waits for the player at home.
    void LogInAgain();

    /// Plays on until the condition holds, and after a minute fails with the place of the call.
    /// Answers need real time.
    void PlayUntil(const std::function<bool()>& condition,
                   std::source_location place = std::source_location::current());
    /// Shows a screen and returns it.
    UIBaseView& Open(std::string_view name, const Dictionary& data = {});

    /// Where others can join the game.
    uint16_t Port() const { return server->Port(); }
    /// What the server has stored of the player.
    practice::Account OnServer() const;

private:
    /// With nothing in front of it.
    void ArriveHome();

    host::Application& app;
    std::filesystem::path folder;
    std::optional<practice::PracticeServer> server;
    Subscription patience;
};

/// Nobody has to teach the player anything.
void HasFinishedTutorials(practice::Account& account);
/// A player who has been at it for some weeks: one creature of each species, of all levels, five
/// teams, coins, gems and some of each item.
void HasPlayedForWeeks(practice::Account& account);
/// The residents of the practice server are friends, but for one who asks to be and holds a
/// creature captive. The player is in their alliance.
void HasCompany(practice::Account& account, const std::filesystem::path& folder);

/// What other screens hand over to this one.
Dictionary DataFor(std::string_view screen);

}  // namespace ruvo
