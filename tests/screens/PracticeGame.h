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

/// The whole game, connected to its own practice server. Used by tests and by the gallery.
class PracticeGame {
public:
    using Prepare = std::function<void(practice::Account&)>;

    /// `folder` contains the server's accounts.
    PracticeGame(host::Application& app, std::filesystem::path folder);

    /// Logs in a new player who has finished all tutorials, and waits until home is shown without
    /// popups. `prepare` can change the account first.
    void Enter(const Prepare& prepare = {});
    /// Restarts the server, which closes all connections.
    void RestartServer();
    /// Restarts the server, logs in again, and closes all popups at home.
    void RestartServerAndReturnHome();
    /// Like `RestartServerAndReturnHome`, but leaves the popups at home open.
    void RestartServerAndLogIn();

    /// Runs frames until the condition holds. After a minute of real time, throws an exception that
    /// names the caller's file and line.
    void RunUntil(const std::function<bool()>& condition,
                  std::source_location place = std::source_location::current());
    /// Opens a screen and waits for its transition. Throws if the screen doesn't open.
    UIBaseView& Open(std::string_view name, const Dictionary& data = {});

    /// The server's port, for other clients.
    uint16_t Port() const { return server->Port(); }
    /// Returns the player's account as stored on the server.
    practice::Account ServerAccount() const;

private:
    /// Waits until home is shown, and closes the popups in front of it.
    void WaitForHome();

    host::Application& app;
    std::filesystem::path folder;
    std::optional<practice::PracticeServer> server;
    Subscription slowdown;
};

/// Marks all tutorials as finished.
void FinishTutorials(practice::Account& account);
/// Fills the account as if after several weeks of play: a creature of each species at various
/// levels, five teams, coins, gems, potions and boosters.
void AddWeeksOfProgress(practice::Account& account);
/// Makes all residents of the practice server friends, except one who has sent a friend request and
/// holds a creature captive. The player joins their alliance.
void AddFriendsAndAlliance(practice::Account& account, const std::filesystem::path& folder);

/// Returns the data that other screens pass when they open this one.
Dictionary DefaultScreenData(std::string_view screen);

}  // namespace ruvo
