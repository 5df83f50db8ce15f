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

/// A server with a folder of its own, and those who connect to it.
struct Practice : testing::Test {
    Practice() {
        LoadStaticData();
        std::filesystem::remove_all(folder);
        Restart();
    }
    ~Practice() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }

    void Restart(std::chrono::milliseconds pings = std::chrono::seconds(20)) {
        server.reset();
        server.emplace(practice::PracticeServer::Options{.folder = folder, .pingInterval = pings});
    }

    /// Changes an account while the server is down. Everybody has to connect again.
    void Edit(const std::string& id, const std::function<void(practice::Account&)>& change) {
        server.reset();
        {
            practice::Accounts accounts(folder);
            practice::Account& account = accounts.Change(id);
            change(account);
            accounts.Save(account);
        }
        Restart();
    }

    /// All players and alliances, as the server knows them now.
    std::string Known() {
        std::promise<std::string> known;
        server->Run([&] {
            std::string text;
            const auto add = [&](const auto& record) { text += WriteJson(record).dump() + '\n'; };
            std::ranges::for_each(server->accounts.All(), add);
            std::ranges::for_each(server->alliances.All(), add);
            known.set_value(text);
        });
        return known.get_future().get();
    }

    std::unique_ptr<Peer> Connect() const { return std::make_unique<Peer>(server->Port()); }
    /// A player who has just begun.
    std::unique_ptr<Peer> Join(const std::string& name, std::string& id) const {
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
    static MP_OTP AskForPassword(Peer& peer) {
        peer.Send(C2SRequestOTP::Build());
        return peer.Await<MP_OTP>(InnerGamePacketType::kAccountGenerateOTPReceived);
    }

    /// As a program does that has lost its connection.
    static MPProfile Return(Peer& peer, const std::string& device, const std::string& id,
                            int64_t since) {
        const C2SLoginAgain login{Def::PlatformType::Android, device, id, "", since};
        peer.Send(login.type, Encode(login));
        return peer.Await<MPProfile>(InnerGamePacketType::kAccountReceived);
    }

    host::Application app;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("practice-" + practice::RandomId(8));
    std::optional<practice::PracticeServer> server;
};

inline std::string ProblemOf(const std::function<void()>& call) {
    try {
        call();
    } catch (const std::exception& problem) {
        return problem.what();
    }
    return "";
}

}  // namespace ruvo
