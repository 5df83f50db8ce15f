#include <gmock/gmock.h>

#include "definitions/LanguageMgr.h"
#include "host/device/SecretStore.h"
#include "tests/app/FaultyServer.h"
#include "tests/app/Start.h"
#include "ui/popups/InputHUD.h"

namespace ruvo {
namespace {

TEST_F(Start, NewPlayerCanConfirmNameAfterDisconnect) {
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(EnterPlayerName("Mochi"));
    StopServer();
    ASSERT_TRUE(RunUntilDisconnected());
    StartServer();
    ASSERT_TRUE(ConfirmPlayerName());
    EXPECT_EQ(Me().Alias(), "Mochi");
}

TEST_F(Start, NewPlayerReconnectsToNewAccount) {
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(EnterPlayerName("Mochi"));
    ASSERT_TRUE(ConfirmPlayerName());
    const std::string newAccount = Me().UniqueIdentitifer();

    StopServer();
    ASSERT_TRUE(RunToScene("Loading"));
    StartServer();
    ASSERT_TRUE(RunToScene("Home"));
    EXPECT_EQ(Me().UniqueIdentitifer(), newAccount);
    EXPECT_EQ(Service<ProfileManager>().requestedAccountId, newAccount)
        << "the game should request its account, not accept any that the server sends";
}

/// A fixture for accounts whose IDs are typed in on the title screen.
struct AccountLogin : StartWithStorage {
    void SetUp() override {
        ASSERT_TRUE(RunUntilDataIsLoaded());
        ReservePort();
        ASSERT_TRUE(RunToTitle());
    }
    /// Selects a free port for the servers that the test will start.
    void ReservePort() {
        StartServer();
        StopServer();
    }
    /// Returns the ID of the account that the game would use after a restart.
    static std::string ReadStoredAccountId() { return ProfileManager().UniqueIdentifier(); }
    /// Assigns an account to another device, as the server does after a transfer.
    void TransferAccount(const std::string& id, const std::string& deviceId) const {
        practice::Accounts accounts(accountsFolder);
        accounts.Change(id).deviceId = deviceId;
        accounts.Save(*accounts.Find(id));
    }
    MPProfile ReadServerProfile(const std::string& id) const {
        return practice::Accounts(accountsFolder).Find(id)->profile;
    }
    /// Submits an account ID and a password on the title screen, and waits for the resulting
    /// message.
    void SubmitAccountLogin(const std::string& id) {
        host::Finger().Tap("UIHolder/GameStartUILayer/Content/BtnLoadProfile");
        ASSERT_TRUE(RunToPopup<InputHUD>());
        const host::Node& popup = HUDController::Instance().findHUD<InputHUD>()->GetNode();
        for (const auto& [field, text] :
             {std::pair{"txtPlayerUUID", id}, {"txtPlayerName", std::string("password")}}) {
            popup.Find(Format("Bg/Content/{0}/InputField", field))
                ->Get<host::InputField>()
                ->SetText(text);
        }
        app.RunFor(0.5);
        host::Finger().Tap("InputHUD/Bg/Buttons/BtnConfirm");
        ASSERT_TRUE(RunToMessage());
    }
    /// Submits an account ID to a server that disconnects instead of sending a response.
    void SubmitAccountLoginWithoutResponse(const std::string& id) {
        const FaultyServer faultyServer(FaultyServer::Kind::CloseConnection, port);
        SubmitAccountLogin(id);
    }

    ProfileManager& profiles = Service<ProfileManager>();
};

TEST_F(AccountLogin, SucceedsEvenIfResponseIsLost) {
    const std::string account = CreateAccount("another device", "Mochi");
    SubmitAccountLoginWithoutResponse(account);
    TransferAccount(account, host::DeviceId());

    StartServer();
    ASSERT_TRUE(ConfirmAndEnterHome());
    EXPECT_EQ(Me().UniqueIdentitifer(), account);
}

TEST_F(AccountLogin, IsStoredBeforeServerResponds) {
    SubmitAccountLoginWithoutResponse("Ada");
    EXPECT_THAT(*host::ReadFile(data / "secrets.json"), testing::HasSubstr("Ada"));
}

TEST_F(AccountLogin, IgnoresSpacesAroundTypedId) {
    SubmitAccountLoginWithoutResponse(" Ada ");
    EXPECT_EQ(ReadStoredAccountId(), "Ada");
}

/// A fixture that starts at the title screen of a device with an account. Its tests add a second
/// one.
struct SecondAccount : AccountLogin {
    void SetUp() override {
        AccountLogin::SetUp();
        currentAccount = CreateStoredAccount();
    }
    /// Starts a server that rejects the first logins with these errors. It then accepts any login,
    /// and sends the current account's profile.
    void StartFaultyServer(std::vector<std::string> errorCodes) {
        faultyServer.emplace(FaultyServer::Kind::ErrorSequence, port);
        faultyServer->errorCodes = std::move(errorCodes);
        faultyServer->profileAfterErrors = ReadServerProfile(currentAccount);
    }

    std::string currentAccount;
    std::optional<FaultyServer> faultyServer;
};

TEST_F(SecondAccount, IsNeitherRequestedNorStoredIfPlayerDeclines) {
    const FaultyServer server(FaultyServer::Kind::NoResponse, port);
    SubmitAccountLogin("somebody");
    EXPECT_THAT(GetMessageText(), testing::HasSubstr(currentAccount))
        << "the question should name the account that would be replaced";
    ASSERT_TRUE(AnswerMessage(no));
    EXPECT_EQ(ReadStoredAccountId(), currentAccount);
    EXPECT_EQ(server.requests, 0);
}

TEST_F(SecondAccount, IsForgottenIfServerRejectsItsPassword) {
    const FaultyServer server(FaultyServer::Kind::Error, port);
    SubmitAccountLogin("somebody");
    ASSERT_TRUE(AnswerMessage(yes));
    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(GetMessageText(), LanguageMgr::getText("error/code/"));
    EXPECT_EQ(ReadStoredAccountId(), currentAccount);
}

TEST_F(SecondAccount, IsStoredOnlyIfLoginCanBeSent) {
    StartServer();
    SubmitAccountLogin("somebody");
    // The connection is lost while the game asks whether to replace the current account.
    StopServer();
    ASSERT_TRUE(RunUntilDisconnected());
    ASSERT_TRUE(AnswerMessage(yes));
    EXPECT_EQ(GetMessageText(), LanguageMgr::getText("common/networkError/disc"));
    EXPECT_EQ(ReadStoredAccountId(), currentAccount);
}

TEST_F(SecondAccount, IsSkippedIfServerDoesNotKnowIt) {
    profiles.AddUnconfirmedLogin("somebody");
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), currentAccount);
}

TEST_F(SecondAccount, IsUsedUntilItIsTransferredAway) {
    // The server has transferred the account to this device, but its response was lost.
    const std::string secondAccount = CreateAccount(host::DeviceId(), "Pudding");
    profiles.AddUnconfirmedLogin(secondAccount);
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), secondAccount);

    LogOutAndStopServer();
    TransferAccount(secondAccount, "another device");
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), currentAccount);
    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(GetMessageText(), Format(LanguageMgr::getText("login/earlier"), secondAccount));
}

TEST_F(SecondAccount, IsTriedAgainAfterTemporaryRejection) {
    const std::string secondAccount = CreateAccount(host::DeviceId(), "Pudding");
    profiles.AddUnconfirmedLogin(secondAccount);
    StartFaultyServer({FaultyServer::storageFailure});
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), currentAccount);
    ASSERT_TRUE(LogOut());

    faultyServer.reset();
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), secondAccount);
}

TEST_F(SecondAccount, TemporaryRejectionIsShownToPlayer) {
    profiles.AddUnconfirmedLogin("Ada");
    StartFaultyServer({FaultyServer::storageFailure});
    ASSERT_TRUE(EnterHomeFromTitle());
    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(GetMessageText(), Format(LanguageMgr::getText("login/notYet"), "Ada"));
}

TEST_F(SecondAccount, MayBeTypedInWrongCase) {
    profiles.AddUnconfirmedLogin("ada");
    StartFaultyServer({});
    faultyServer->profileAfterErrors.uuid = "Ada";
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), "Ada");
}

/// A fixture in which the player has mistyped the ID of the second account.
struct MistypedAccount : SecondAccount {
    void SetUp() override {
        SecondAccount::SetUp();
        profiles.AddUnconfirmedLogin("somebody");
    }
};

TEST_F(MistypedAccount, DoesNotPreventLoginIfServerHasForgottenBothAccounts) {
    // At first, the server knows neither account. Later, it rejects only the mistyped one.
    StartFaultyServer(
        {FaultyServer::unknownAccount, FaultyServer::unknownAccount, FaultyServer::otherError});
    TapStart();
    ASSERT_TRUE(AnswerMessage(no)) << "the player should be offered a new game";
    EXPECT_TRUE(EnterHomeFromTitle());
}

TEST_F(MistypedAccount, DoesNotPreventLoginIfServerClosesConnectionAfterErrors) {
    StartFaultyServer({FaultyServer::noReason});
    faultyServer->disconnectsAfterError = true;
    TapStart();
    EXPECT_TRUE(ConfirmAndEnterHome());
}

/// A fixture in which the server has lost the player's account. The player is about to confirm the
/// name for a new game.
struct LostAccount : SecondAccount {
    void SetUp() override {
        SecondAccount::SetUp();
        std::filesystem::rename(accountsFolder, backup);
        StartServer();
        TapStart();
        ASSERT_TRUE(AnswerMessage(yes)) << "the player should be offered a new game";
        ASSERT_TRUE(EnterPlayerName("Pudding"));
    }
    void RestoreServerAccounts() const {
        std::filesystem::remove_all(accountsFolder);
        std::filesystem::rename(backup, accountsFolder);
    }
    const std::filesystem::path backup = folder / "backup";
};

TEST_F(LostAccount, StaysStoredUntilNewOneExists) {
    EXPECT_EQ(ReadStoredAccountId(), currentAccount);
    ASSERT_TRUE(ConfirmPlayerName());
    EXPECT_NE(ReadStoredAccountId(), currentAccount);
}

TEST_F(LostAccount, IsUsedAgainAfterServerRestoresIt) {
    ASSERT_TRUE(ConfirmPlayerName());
    EXPECT_NE(Me().UniqueIdentitifer(), currentAccount);
    LogOutAndStopServer();

    RestoreServerAccounts();
    StartServer();
    ASSERT_TRUE(EnterHomeFromTitle());
    EXPECT_EQ(Me().UniqueIdentitifer(), currentAccount);
}

/// A fixture in which the player visits friends, who run their own servers.
struct FriendsServers : StartWithStorage {
    void SetUp() override {
        Service<Settings>().selectedServer = "192.168.1.20";
        // Ada's server is still an old one, which has no ID.
        ASSERT_TRUE(LogInFromStoredAccount());
        accountAtAdas = profiles.UniqueIdentifier();
    }
    /// Opens the title with a friend's server, which has an ID by now, and taps the start button.
    void Visit(const char* nextFriend) {
        StopServer();
        // Only the running server's accounts are in `accountsFolder`.
        std::filesystem::rename(accountsFolder, folder / currentFriend);
        std::filesystem::create_directories(folder / nextFriend);
        std::filesystem::rename(folder / nextFriend, accountsFolder);
        currentFriend = nextFriend;
        StartServer();
        SetVersionEntry("accountsId", nextFriend);
        SetVersionEntry("serverId", nextFriend);
        ASSERT_TRUE(LogOut());
        profiles.requestedAccountId.clear();
        TapStart();
    }
    /// Visits a friend for the first time, and returns the ID of the new account.
    std::string CreateAccountAt(const char* nextFriend) {
        Visit(nextFriend);
        EXPECT_TRUE(EnterPlayerName("Mochi"));
        EXPECT_TRUE(ConfirmPlayerName());
        return profiles.UniqueIdentifier();
    }
    /// Visits a friend again, and returns the ID of the account that the game signs in to.
    std::string ReturnTo(const char* previousFriend) {
        Visit(previousFriend);
        EXPECT_TRUE(RunToScene("Home"));
        return profiles.UniqueIdentifier();
    }

    ProfileManager& profiles = Service<ProfileManager>();
    std::string currentFriend = "Ada", accountAtAdas;
};

TEST_F(FriendsServers, HaveSeparateAccounts) {
    const std::string accountAtBeas = CreateAccountAt("Bea");
    EXPECT_EQ(ReturnTo("Ada"), accountAtAdas);
    const std::string accountAtCleos = CreateAccountAt("Cleo");

    EXPECT_EQ(ReturnTo("Bea"), accountAtBeas);
    EXPECT_EQ(ReturnTo("Cleo"), accountAtCleos);
}

TEST_F(StartWithStorage, NewAccountRequiresStorage) {
    SimulateFullDisk();
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(GetMessageText(), LanguageMgr::getText("login/notStorable"));
    ASSERT_TRUE(AnswerMessage(confirm));

    FreeDiskSpace();
    TapStart();
    EXPECT_TRUE(RunToPopup<CreateProfileHUD>());
}

TEST_F(StartWithStorage, PlayerIsAskedToFreeStorageUntilLoginIsStored) {
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(EnterPlayerName("Mochi"));
    SimulateFullDisk();
    ASSERT_TRUE(ConfirmPlayerName());
    ASSERT_TRUE(AnswerMessage(yes));
    ASSERT_TRUE(RunToMessage()) << "the player should be asked again while the disk is full";
    EXPECT_FALSE(Service<ProfileManager>().IsLoginStored());

    FreeDiskSpace();
    ASSERT_TRUE(AnswerMessage(yes));
    EXPECT_TRUE(Service<ProfileManager>().IsLoginStored());
    EXPECT_FALSE(IsMessageOpen());
}

struct StartWithCorruptStorage : StartWithStorage {
    StartWithCorruptStorage() : StartWithStorage("{") {}
};

TEST_F(StartWithCorruptStorage, WarnsBeforeCreatingNewAccount) {
    ASSERT_TRUE(TapStartAsNewPlayer());
    ASSERT_TRUE(AnswerMessage(no));
    EXPECT_FALSE(IsAnyPopupOpen());
    TapStart();
    ASSERT_TRUE(AnswerMessage(yes));
    EXPECT_TRUE(RunToPopup<CreateProfileHUD>());
}

}  // namespace
}  // namespace ruvo
