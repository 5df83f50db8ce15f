#include <gmock/gmock.h>
#include <unistd.h>

#include "host/Application.h"
#include "host/device/Files.h"
#include "host/device/Preferences.h"
#include "host/device/SecretStore.h"
#include "player/model/NetProfile.h"
#include "player/model/ProfileManager.h"

namespace ruvo {
namespace {

using testing::ElementsAre;

/// A fixture with the logins on a device.
struct StoredLogins : testing::Test {
    ~StoredLogins() override { std::filesystem::remove_all(data); }

    /// Simulates a full disk by blocking the temporary file for the secrets.
    void SimulateFullDisk() const {
        std::filesystem::create_directories(data / "secrets.json.new/full");
    }
    void FreeDiskSpace() const { std::filesystem::remove_all(data / "secrets.json.new"); }
    void Restart() { profiles.emplace(); }
    /// Signs in to an account, as after the server's response to a login.
    void SignInTo(const std::string& accountId) {
        profiles->requestedAccountId = accountId;
        ReceiveProfile(accountId);
    }
    void StartNewGame(const std::string& accountId) {
        profiles->requestedAccountId.clear();
        ReceiveProfile(accountId);
    }
    void ReceiveProfile(const std::string& accountId) {
        NetProfile profile;
        profile.uuid = accountId;
        profiles->createMe(profile);
    }
    /// Returns the logins in the order in which the game tries them.
    std::vector<std::string> ListLogins() const {
        std::vector<std::string> logins;
        for (const Login& login : profiles->GetLogins()) {
            logins.push_back(login.accountId + " on device " + login.deviceId);
        }
        return logins;
    }
    std::string GetFirstAccount() const { return profiles->GetLogins().at(0).accountId; }

    const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("ruvo-logins-" + std::to_string(getpid()));
    host::Application app{{.dataFolder = data}};
    std::optional<ProfileManager> profiles{std::in_place};
};

TEST_F(StoredLogins, UnconfirmedAccountIsTriedFirstUntilItSignsIn) {
    SignInTo("ada");
    profiles->AddUnconfirmedLogin("bea");
    // The server has rejected Bea's login, so the game has tried the next account.
    SignInTo("ada");
    EXPECT_EQ(GetFirstAccount(), "bea");

    SignInTo("bea");
    SignInTo("ada");
    EXPECT_EQ(GetFirstAccount(), "ada");
}

TEST_F(StoredLogins, ConfirmedAccountIsTriedBeforeEarlierUnconfirmedOnes) {
    profiles->AddUnconfirmedLogin("ada");
    profiles->AddUnconfirmedLogin("bea");
    SignInTo("bea");
    EXPECT_EQ(GetFirstAccount(), "bea");
}

TEST_F(StoredLogins, NewGameIsTriedBeforeUnconfirmedAccounts) {
    profiles->AddUnconfirmedLogin("ada");
    StartNewGame("bea");
    EXPECT_EQ(GetFirstAccount(), "bea");
}

TEST_F(StoredLogins, UnconfirmedAccountIdKeepsItsCase) {
    SignInTo("cleo");
    // Some servers have case-sensitive account IDs.
    profiles->AddUnconfirmedLogin("CLEO");
    EXPECT_EQ(GetFirstAccount(), "CLEO");
}

TEST_F(StoredLogins, SuccessfulLoginRemovesOtherSpellings) {
    profiles->AddUnconfirmedLogin("cleo");
    profiles->AddUnconfirmedLogin("CLEO");
    SignInTo("Cleo");
    EXPECT_THAT(profiles->GetLogins(), ElementsAre(testing::Field(&Login::accountId, "Cleo")));
}

TEST_F(StoredLogins, ServersReceiveNoIdsFromOtherServers) {
    profiles->SelectServer("first", "first");
    SignInTo("ada");
    const std::string firstDeviceId = profiles->GetDeviceId();
    ASSERT_EQ(GetFirstAccount(), "ada");

    profiles->SelectServer("second", "second");
    EXPECT_THAT(profiles->GetLogins(), testing::IsEmpty());
    EXPECT_NE(profiles->GetDeviceId(), firstDeviceId);
}

TEST_F(StoredLogins, PreferencesOfAccountSurviveUnsavedLogin) {
    constexpr const char *knownMail = "mail:keys", *eggInNest = "HatchingEggPos0";
    auto& preferences = Service<host::Preferences>();
    SignInTo("ada");
    preferences.SetString(knownMail, "Ada's mail");
    preferences.SetString(eggInNest, "Ada's egg");

    SimulateFullDisk();
    SignInTo("bea");
    ASSERT_FALSE(profiles->IsLoginStored());
    EXPECT_FALSE(preferences.Contains(knownMail));
    FreeDiskSpace();

    Restart();
    SignInTo("ada");
    EXPECT_EQ(preferences.GetString(knownMail), "Ada's mail");
    EXPECT_EQ(preferences.GetString(eggInNest), "Ada's egg");
}

/// A fixture with the logins of earlier versions, which stored two secrets per server: the device
/// and the account.
struct OldLogins : StoredLogins {
    OldLogins() {
        for (const auto& [key, secret] : {std::pair("device-id", "old"),
                                          {"token-key", "ada"},
                                          {"awaited-account", "bea"},
                                          {"device-id at x", "x"},
                                          {"token-key at x", "cleo"}}) {
            Service<host::SecretStore>().Set(key, secret);
        }
        // Earlier versions also kept copies.
        host::WriteFile(data / "secrets.json.former",
                        R"({"device-id": "older", "token-key": "dora"})");
        Restart();
    }

    const std::string ada = "ada on device old";
    const std::string bea = "bea on device old";
    const std::string cleo = "cleo on device x";
    const std::string dora = "dora on device older";
};

TEST_F(OldLogins, WithoutServerAreTriedFirstOnDefaultServer) {
    EXPECT_THAT(ListLogins(), ElementsAre(ada, bea, dora, cleo));
}

TEST_F(OldLogins, WithServerAreTriedFirstThere) {
    profiles->SelectServer("", "x");
    EXPECT_THAT(ListLogins(), ElementsAre(cleo, ada, bea, dora));
    EXPECT_EQ(profiles->UniqueIdentifier(), "cleo");
}

TEST_F(OldLogins, BelongToServerThatAcceptsThem) {
    profiles->SelectServer("second", "second");
    EXPECT_THAT(ListLogins(), testing::Contains(cleo));

    profiles->SelectServer("first", "first");
    SignInTo("cleo");
    EXPECT_THAT(ListLogins(), ElementsAre(cleo, ada, bea, dora));

    profiles->SelectServer("second", "second");
    EXPECT_THAT(ListLogins(), ElementsAre(ada, bea, dora));
}

TEST_F(OldLogins, AreNotUsedAsCurrentAccountOnNewServer) {
    profiles->SelectServer("new", "new");
    EXPECT_EQ(profiles->UniqueIdentifier(), "");
}

TEST_F(OldLogins, KeepTheirDeviceIfAccountIdIsTyped) {
    profiles->SelectServer("new", "new");
    profiles->AddUnconfirmedLogin("CLEO");
    EXPECT_THAT(ListLogins(), testing::Contains("CLEO on device x"));
    SignInTo("Cleo");
    EXPECT_THAT(ListLogins(), ElementsAre("Cleo on device x", ada, bea, dora));
}

}  // namespace
}  // namespace ruvo
