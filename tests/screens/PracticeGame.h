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

/// The complete game, connected to its own practice server. Used by tests and by the gallery.
class PracticeGame {
public:
    using Prepare = std::function<void(practice::Account&)>;

    /// `folder` specifies where the practice server stores its accounts.
    PracticeGame(host::Application& app, std::filesystem::path folder);

    /// Logs in a new player who has finished all tutorials, then waits for the home screen and
    /// closes its popups. `prepareAccount` can modify the account first.
    void StartGame(const Prepare& prepareAccount = {});
    /// Restarts the server, which closes all connections.
    void RestartServer();
    /// Restarts the server, logs in again, and closes all popups on the home screen.
    void RestartServerAndReturnHome();
    /// Restarts the server and logs in again. Popups on the home screen stay open.
    void RestartServerAndLogIn();

    /// Advances frames until the condition holds. After one minute of real time, throws an
    /// exception that includes the caller's file and line.
    void RunUntil(const std::function<bool()>& condition,
                  std::source_location location = std::source_location::current());
    /// Opens a screen and waits for its transition. Throws if the screen doesn't open.
    UIBaseView& Open(std::string_view name, const Dictionary& data = {});

    /// Returns the server's port, so that other clients can connect.
    uint16_t Port() const { return server->Port(); }
    /// Returns the player's account as stored on the server.
    practice::Account ServerAccount() const;

private:
    /// Waits for the home screen, and closes the popups in front of it.
    void WaitForHome();

    host::Application& app;
    std::filesystem::path folder;
    std::optional<practice::PracticeServer> server;
    Subscription slowdown;
};

/// Marks all tutorials as finished.
void FinishTutorials(practice::Account& account);
/// Adds several weeks of progress to the account: a creature of each species at various levels,
/// five teams, coins, gems, potions and boosters.
void AddWeeksOfProgress(practice::Account& account);
/// Adds the player to the residents' alliance, and makes the residents friends of the player. One
/// resident has only sent a friend request, and holds one of the player's creatures captive.
void AddFriendsAndAlliance(practice::Account& account, const std::filesystem::path& folder);

/// Returns the data needed to open the given screen, or an empty dictionary if the screen needs no
/// data.
Dictionary DefaultScreenData(std::string_view screen);

}  // namespace ruvo
