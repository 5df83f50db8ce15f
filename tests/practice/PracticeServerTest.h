#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <future>
#include <map>
#include <optional>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/AllianceRole.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "host/time/Clock.h"
#include "practice-server/PracticeServer.h"
#include "practice-server/Residents.h"
#include "tests/StaticData.h"
#include "tests/practice/Peer.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/SocialRequests.h"
#include "wire/records/ChatRecords.h"

namespace ruvo {

/// Returns the message of the exception that a function throws, or an empty string if it succeeds.
inline std::string CatchError(const std::function<void()>& function) {
    try {
        function();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "";
}

/// Returns the message of the exception that `Peer` throws if the server rejects a request with
/// this error.
inline std::string Refused(practice::RequestError error) {
    return "refused: " + std::to_string(static_cast<int32_t>(error));
}

/// Waits until the server rejects a request or closes the connection, and returns the error. The
/// client is a `Peer` or a `Player`.
std::string AwaitError(auto& client) {
    constexpr InnerGamePacketType neverSent{};
    return CatchError([&] { client.Await(neverSent); });
}

/// Creates an account, and returns the new player's data.
inline MPProfile SignUp(Peer& peer, const std::string& device, const std::string& name) {
    constexpr int32_t region = 1;
    return peer.Request<MPProfile>(
        C2SCreateAccount::Build(device, name, region, Def::PlatformType::Android, ""));
}

/// Logs in, and returns the player's current data. Also works if the player is logged in.
inline MPProfile LogIn(Peer& peer, const std::string& device, const std::string& id,
                       const std::string& password = "") {
    return peer.Request<MPProfile>(
        C2SLoginAccount::Build(Def::PlatformType::Android, device, id, password));
}

/// Logs in like a client that reconnects automatically after a disconnect.
inline MPProfile LogInAgain(Peer& peer, const std::string& device, const std::string& id,
                            int64_t lastLoginTime) {
    const C2SLoginOrReconnect login{Def::PlatformType::Android, device, id, "", lastLoginTime};
    peer.Send(login.type, Encode(login));
    return peer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);
}

/// A player and their connection to the server. The device ID is the same as the name.
class Player {
    /// The fixture's server, which may restart.
    const std::optional<practice::PracticeServer>& server;
    std::optional<Peer> connection;

public:
    /// Connects and signs up.
    Player(const std::optional<practice::PracticeServer>& server, const std::string& name)
        : server(server),
          connection(std::in_place, server->Port()),
          name(name),
          id(*SignUp(*connection, name, name).uuid) {
        // A mail with the first daily reward follows.
        connection->Await(InnerGamePacketType::kMailListResponse);
    }

    void Disconnect() { connection.reset(); }
    /// Connects and logs in again, for example after a restart. Returns the player's current data.
    MPProfile Reconnect() {
        connection.emplace(server->Port());
        return GetProfile();
    }
    /// Returns the player's current data.
    MPProfile GetProfile() { return LogIn(*connection, name, id); }

    // These functions work like those of `Peer`.

    void Send(const auto& message) { connection->Send(message); }
    template <class Record = MPSimpleIncomePacket>
    Record Request(const std::derived_from<OutComeRequest> auto& request) {
        return connection->Request<Record>(request);
    }
    template <class Record = MPSimpleIncomePacket>
    Record Await(InnerGamePacketType type) {
        return connection->Await<Record>(type);
    }
    Packet Next() { return connection->Next(); }

    const std::string name, id;
};

/// A fixture with a practice server and helper functions for its clients.
struct PracticeServerTest : testing::Test {
    PracticeServerTest() {
        LoadStaticData();
        std::filesystem::remove_all(folder);
        RestartServer();
    }
    ~PracticeServerTest() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }

    /// Restarts the server. All clients have to reconnect.
    void RestartServer(std::chrono::milliseconds pingInterval = std::chrono::seconds(20)) {
        server.reset();
        server.emplace(
            practice::PracticeServer::Options{.folder = folder, .pingInterval = pingInterval});
    }

    /// Restarts the server with residents: NPCs that players can trade with and invade. All clients
    /// have to reconnect.
    void RestartWithResidents() {
        server.reset();
        practice::UpdateNpcAccounts(folder);
        RestartServer();
    }

    std::unique_ptr<Peer> Connect() const { return std::make_unique<Peer>(server->Port()); }

    static constexpr std::chrono::days day{1};
    static void AdvanceClock(std::chrono::seconds duration) {
        Service<host::Clock>().Advance(static_cast<double>(duration.count()));
    }
    /// Advances the clock to a Unix timestamp in seconds.
    static void AdvanceClockTo(int64_t time) {
        AdvanceClock(std::chrono::seconds(time - practice::Now()));
    }

    /// Runs a function on the server's thread, and waits until it has finished.
    void RunOnServer(const std::function<void()>& function) {
        const auto task = std::make_shared<std::packaged_task<void()>>(function);
        std::future<void> result = task->get_future();
        server->Post([task] { (*task)(); });
        result.get();
    }
    /// Changes a player's stored account. The player can stay logged in.
    void ChangeAccount(const Player& player,
                       const std::function<void(practice::Account&)>& change) {
        RunOnServer([&] {
            change(server->accounts.Change(player.id));
            server->Commit();
        });
    }
    void ReplaceStaticData(const Json& tables) {
        RunOnServer([&] { Service<StaticDataContainer>().Replace(tables); });
    }
    /// Creates an alliance. `roles` contains its members and applicants, keyed by player ID.
    void AddAlliance(const std::map<std::string, AllianceRole>& roles,
                     const std::vector<MPAllianceSkillStruct>& skills = {}) {
        practice::Alliance alliance;
        alliance.id = allianceId;
        alliance.skills = skills;
        for (const auto& [id, role] : roles)
            alliance.memberships[id].role = static_cast<int32_t>(role);
        RunOnServer([&] {
            server->alliances.Add(alliance);
            server->Commit();
        });
    }

    /// Returns all accounts and alliances on the server, serialised as JSON.
    std::string ServerState() {
        std::string text;
        const auto appendRecord = [&](const auto& record) {
            text += WriteJson(record).dump() + '\n';
        };
        RunOnServer([&] {
            std::ranges::for_each(server->accounts.All(), appendRecord);
            std::ranges::for_each(server->alliances.All(), appendRecord);
        });
        return text;
    }

    static constexpr int32_t publicChat = -1, allianceChat = 0;
    /// Sends a chat message that the server may ignore.
    static void SendChat(Player& player, const std::string& message, int32_t channel) {
        player.Send(SimpleChatSend::Build({}, message, channel));
    }
    /// Sends a chat message, and waits until the server has passed it on to all readers.
    static void Say(Player& player, const std::string& message, int32_t channel = publicChat) {
        SendChat(player, message, channel);
        player.Await(InnerGamePacketType::kChatReceived);
    }
    /// Returns the latest messages before a time, newest first.
    static std::vector<ChatMessage> GetChatHistory(Player& player, int64_t time = INT32_MAX) {
        return *player.Request<MPChatHistoryStruct>(SimpleChatHistoryRequest::Build(time)).history;
    }

    static constexpr const char* allianceId = "club";
    host::Application app;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("practice-" + practice::GenerateSecureId(8));
    std::optional<practice::PracticeServer> server;
};

/// A fixture with a logged-in player.
struct OnePlayerTest : PracticeServerTest {
    /// Lets a day pass. Then sends a request of Ada's, which starts the new day for her.
    void StartNewDay() {
        AdvanceClock(day);
        ada.Send(C2SChangeName::Build("Ada"));
    }

    Player ada{server, "ada"};
};

/// A fixture with two logged-in players.
struct TwoPlayersTest : OnePlayerTest {
    void BecomeFriends() {
        ada.Request(C2SAcceptFriend::Build(bob.id));
        bob.Send(C2SAcceptFriend::Build(ada.id));
        ada.Await(InnerGamePacketType::kCommonFriendResponse);
    }

    Player bob{server, "bob"};
};

}  // namespace ruvo
