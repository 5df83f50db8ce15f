#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <optional>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "host/Application.h"
#include "practice-server/PracticeServer.h"
#include "tests/StaticData.h"
#include "tests/practice/Peer.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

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

    void RestartServer(std::chrono::milliseconds pingInterval = std::chrono::seconds(20)) {
        server.reset();
        server.emplace(
            practice::PracticeServer::Options{.folder = folder, .pingInterval = pingInterval});
    }

    /// Modifies a stored account and restarts the server. All clients have to reconnect.
    void Edit(const std::string& id, const std::function<void(practice::Account&)>& change) {
        server.reset();
        {
            practice::Accounts accounts(folder);
            practice::Account& account = accounts.Change(id);
            change(account);
            accounts.Save(account);
        }
        RestartServer();
    }

    /// Returns all accounts and alliances on the server, serialised as JSON.
    std::string ServerState() {
        std::promise<std::string> serializedState;
        server->Post([&] {
            std::string text;
            const auto appendRecord = [&](const auto& record) {
                text += WriteJson(record).dump() + '\n';
            };
            std::ranges::for_each(server->accounts.All(), appendRecord);
            std::ranges::for_each(server->alliances.All(), appendRecord);
            serializedState.set_value(text);
        });
        return serializedState.get_future().get();
    }

    std::unique_ptr<Peer> Connect() const { return std::make_unique<Peer>(server->Port()); }
    /// Connects and creates a new player. Stores the account ID in `id`.
    std::unique_ptr<Peer> CreatePlayer(const std::string& name, std::string& id) const {
        auto peer = Connect();
        id = *Create(*peer, name, name).uuid;
        return peer;
    }
    static MPProfile Create(Peer& peer, const std::string& device, const std::string& alias) {
        peer.Send(C2SCreateAccount::Build(device, alias, 1, Def::PlatformType::Android, ""));
        return peer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);
    }
    static MPProfile LogIn(Peer& peer, const std::string& device, const std::string& id,
                           const std::string& password = "") {
        peer.Send(C2SLoginAccount::Build(Def::PlatformType::Android, device, id, password));
        return peer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);
    }
    static MP_OTP RequestPassword(Peer& peer) {
        peer.Send(C2SRequestOTP::Build());
        return peer.Await<MP_OTP>(InnerGamePacketType::kAccountGenerateOTPReceived);
    }

    /// Logs in like a client that reconnects automatically after a disconnect.
    static MPProfile Return(Peer& peer, const std::string& device, const std::string& id,
                            int64_t lastLoginTime) {
        const C2SLoginAgain login{Def::PlatformType::Android, device, id, "", lastLoginTime};
        peer.Send(login.type, Encode(login));
        return peer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);
    }

    host::Application app;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("practice-" + practice::GenerateSecureId(8));
    std::optional<practice::PracticeServer> server;
};

inline std::string CatchError(const std::function<void()>& function) {
    try {
        function();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "";
}

}  // namespace ruvo
