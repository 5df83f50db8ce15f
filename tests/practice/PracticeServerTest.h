#pragma once

#include <gtest/gtest.h>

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

    /// Advances the clock to a Unix timestamp in seconds.
    static void AdvanceTo(int64_t time) {
        Service<host::Clock>().Advance(static_cast<double>(time - practice::Now()));
    }

    /// Runs a function on the server's thread, and waits until it has finished.
    void RunOnServer(const std::function<void()>& function) {
        const auto task = std::make_shared<std::packaged_task<void()>>(function);
        std::future<void> result = task->get_future();
        server->Post([task] { (*task)(); });
        result.get();
    }
    /// Changes a stored account. The player can stay logged in.
    void ChangeAccount(const std::string& id,
                       const std::function<void(practice::Account&)>& change) {
        RunOnServer([&] {
            change(server->accounts.Change(id));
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

    std::unique_ptr<Peer> Connect() const { return std::make_unique<Peer>(server->Port()); }
    /// Connects and creates a new player, whose device ID is the same as the name. Stores the
    /// account ID in `id`.
    std::unique_ptr<Peer> CreatePlayer(const std::string& name, std::string& id) const {
        auto peer = Connect();
        id = *Create(*peer, name, name).uuid;
        // A mail with the first daily reward follows.
        peer->Await(InnerGamePacketType::kMailListResponse);
        return peer;
    }
    static MPProfile Create(Peer& peer, const std::string& device, const std::string& alias) {
        return peer.Request<MPProfile>(
            C2SCreateAccount::Build(device, alias, 1, Def::PlatformType::Android, ""));
    }
    /// Logs in, and returns the player's current data. Also works if the player is logged in.
    static MPProfile LogIn(Peer& peer, const std::string& device, const std::string& id,
                           const std::string& password = "") {
        return peer.Request<MPProfile>(
            C2SLoginAccount::Build(Def::PlatformType::Android, device, id, password));
    }
    /// Logs in like a client that reconnects automatically after a disconnect.
    static MPProfile Return(Peer& peer, const std::string& device, const std::string& id,
                            int64_t lastLoginTime) {
        const C2SLoginOrReconnect login{Def::PlatformType::Android, device, id, "", lastLoginTime};
        peer.Send(login.type, Encode(login));
        return peer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);
    }

    static constexpr int32_t publicChat = -1, allianceChat = 0;
    static void Say(Peer& peer, const std::string& message, int32_t channel = publicChat) {
        peer.Send(SimpleChatSend::Build({}, message, channel));
    }
    /// Returns the latest messages before a time, newest first.
    static std::vector<ChatMessage> GetChatHistory(Peer& peer, int64_t time = INT32_MAX) {
        return *peer.Request<MPChatHistoryStruct>(SimpleChatHistoryRequest::Build(time)).history;
    }

    static constexpr const char* allianceId = "club";
    host::Application app;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("practice-" + practice::GenerateSecureId(8));
    std::optional<practice::PracticeServer> server;
};

/// A fixture with a logged-in player.
struct OnePlayerTest : PracticeServerTest {
    OnePlayerTest() : ada(CreatePlayer("ada", adaId)) {}

    /// Returns Ada's current data.
    MPProfile GetProfile() const { return LogIn(*ada, "ada", adaId); }
    /// Connects and logs in again, for example after a restart. Returns Ada's current data.
    MPProfile Reconnect() {
        ada = Connect();
        return GetProfile();
    }

    std::string adaId;
    std::unique_ptr<Peer> ada;
};

/// A fixture with two logged-in players.
struct TwoPlayersTest : OnePlayerTest {
    TwoPlayersTest() : bob(CreatePlayer("bob", bobId)) {}

    /// Returns Bob's current data.
    MPProfile GetBobsProfile() const { return LogIn(*bob, "bob", bobId); }
    void BecomeFriends() {
        ada->Request(C2SAcceptFriend::Build(bobId));
        bob->Send(C2SAcceptFriend::Build(adaId));
        ada->Await(InnerGamePacketType::kCommonFriendResponse);
    }

    std::string bobId;
    std::unique_ptr<Peer> bob;
};

}  // namespace ruvo
