#include <gmock/gmock.h>

#include "app/ServerFiles.h"
#include "definitions/Formulas.h"
#include "host/device/SecretStore.h"
#include "tests/app/FaultyServer.h"
#include "tests/app/Start.h"
#include "tests/practice/Peer.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {
namespace {

/// A fixture that starts at the home scene.
struct Reconnecting : Start {
    void SetUp() override { ASSERT_TRUE(LogInFromStoredAccount()); }
    /// Stops the server, and waits until the player is disconnected.
    void LoseServer() {
        StopServer();
        ASSERT_TRUE(RunToScene("Loading"));
    }

    static void LoseConnection() {
        constexpr bool isByPlayer = false;
        NetworkHelper::Instance().Disconnect(isByPlayer);
    }
    /// Like `app.RunFor`, but pauses after each frame, so that servers have time to respond.
    void RunSlowlyFor(double seconds) {
        const double end = Service<host::Clock>().RealTime() + seconds;
        EXPECT_TRUE(RunUntil([&] { return Service<host::Clock>().RealTime() > end; }));
    }

    /// Waits for two seconds, because the server stores the times of logins in whole seconds.
    void WaitUntilNextLoginIsNewer() { app.RunFor(2); }

    /// Enough for an unwanted attempt to reconnect.
    static constexpr double reconnectSeconds = 5;
};

TEST_F(Reconnecting, ContinuesAfterErrorIsReported) {
    LoseServer();
    ASSERT_TRUE(RunToMessage());
    StartServer();
    EXPECT_TRUE(RunToScene("Home"));
}

TEST_F(Reconnecting, EndsWhenPlayerConfirmsError) {
    LoseServer();
    ASSERT_TRUE(AnswerMessage(confirm));
    ASSERT_TRUE(RunToTitle());
    StartServer();
    app.RunFor(reconnectSeconds);
    EXPECT_TRUE(IsIdleAtTitle());
    EXPECT_FALSE(Service<ProfileManager>().IsSignedIn());
}

TEST_F(Reconnecting, StopsWhileErrorIsShown) {
    StopServer();
    const FaultyServer faultyServer(FaultyServer::Kind::CloseConnection, port);
    ASSERT_TRUE(RunToMessage());
    const int requestsUntilError = faultyServer.requests;
    RunSlowlyFor(reconnectSeconds);
    EXPECT_TRUE(IsMessageOpen());
    EXPECT_EQ(faultyServer.requests, requestsUntilError);
}

TEST_F(Reconnecting, OpensTitleOnceAfterServerFilesHaveChanged) {
    LoseServer();
    SetVersionEntry("shareUrl", "https://new/");
    StartServer();
    ASSERT_TRUE(RunUntil(IsIdleAtTitle));
    ASSERT_TRUE(EnterHomeFromTitle());

    // The title has downloaded the changed file.
    LoseServer();
    StartServer();
    EXPECT_TRUE(RunToScene("Home"));
}

TEST_F(Reconnecting, NoticesChangedServerFilesAfterErrorIsReported) {
    LoseServer();
    ASSERT_TRUE(RunToMessage());
    SetVersionEntry("shareUrl", "https://new/");
    StartServer();
    EXPECT_TRUE(RunUntil(IsIdleAtTitle));
}

/// A fixture that compares the server's files with those that the title has downloaded.
struct ChangedServerFiles : testing::Test {
    ChangedServerFiles() { Service<Settings>().versionUrl = server.GetBaseUrl() + versionFile; }
    /// Returns true if the game notices a difference between the two contents of the file.
    bool AreNoticed(const char* file, const char* downloadedContent, const char* currentContent) {
        Service<ServerFiles>() = {};
        Service<ServerFiles>()[server.GetBaseUrl() + file] = downloadedContent;
        server.SetFiles({{file, currentContent}});
        const ServerFilesCheck check;
        EXPECT_TRUE(RunUntil(app, [&] { return check.IsFinished(); }));
        return check.HaveFilesChanged();
    }

    /// Returns true if the game notices that an entry of the version file has a new value.
    bool IsNewValueNoticed(const char* key, const char* oldValue, const char* newValue) {
        const auto makeFile = [&](const char* value) {
            return Json({{"appversion_android", "1"}, {key, value}}).dump();
        };
        return AreNoticed(versionFile, makeFile(oldValue).c_str(), makeFile(newValue).c_str());
    }

    static constexpr const char *versionFile = "version.json", *assetList = "art.json";
    host::Application app;
    practice::FileServer server;
};

TEST_F(ChangedServerFiles, AreNoticedIfGameUsesTheChangedEntry) {
    EXPECT_TRUE(IsNewValueNoticed("shareUrl", "https://a/", "https://b/"));
    EXPECT_FALSE(IsNewValueNoticed("time", "12:00", "12:05")) << "the game doesn't use the time";
}

TEST_F(ChangedServerFiles, AreNotConfusedWithCaptivePortals) {
    const Log::Capture expectedErrors;
    // A captive portal responds to every request with its own page.
    for (const char* page : {"<html>Please log in</html>", R"({"error": "Please log in"})"}) {
        EXPECT_FALSE(AreNoticed(versionFile, R"({"appversion_android": "1"})", page)) << page;
        EXPECT_FALSE(AreNoticed(assetList, "[]", page)) << page;
    }
    EXPECT_TRUE(AreNoticed(assetList, "[]", R"([{"name": "new bundle"}])"));
}

/// A fixture in which the server fails when the player logs in.
struct FailedLogin : Reconnecting {
    void ReplaceServer(FaultyServer::Kind fault) {
        StopServer();
        faultyServer.emplace(fault, port);
    }
    /// Restores the server two seconds after it has failed.
    void RestoreServerAfterFailure() {
        ASSERT_TRUE(RunUntil([&] { return faultyServer->requests > 0; }));
        // No response will arrive, so the frames needn't be slowed to real time.
        if (faultyServer->kind == FaultyServer::Kind::NoResponse) slowdown = {};
        app.RunFor(2);
        slowdown = SlowDownWhileWaiting(app);
        faultyServer.reset();
        StartServer();
    }
    /// Returns home after an error: confirms all messages, and taps the start button on the title
    /// screen. Gives up after five taps.
    bool RecoverToHome() {
        const auto isHome = [] { return CurrentSceneName() == "Home"; };
        const auto isAtTitle = [] { return CurrentSceneName() == "MainGameStart"; };
        const auto canAct = [&] { return IsMessageOpen() || (isAtTitle() && IsIdleAtTitle()); };
        int taps = 0;
        while (!isHome() && taps < 5) {
            if (!RunUntil([&] { return isHome() || canAct(); })) return false;
            app.RunFor(0.5);
            if (IsMessageOpen()) {
                TapMessageButton(confirm);
                ++taps;
            } else if (isAtTitle()) {
                TapStart();
                ++taps;
            }
            app.RunFor(0.5);
        }
        return isHome();
    }

    static constexpr std::pair<const char*, FaultyServer::Kind> faults[] = {
        {"no response", FaultyServer::Kind::NoResponse},
        {"closed connection", FaultyServer::Kind::CloseConnection},
        {"error", FaultyServer::Kind::Error},
        {"invalid profile", FaultyServer::Kind::InvalidProfile},
        {"invalid message", FaultyServer::Kind::InvalidMessage}};
    std::optional<FaultyServer> faultyServer;
};

TEST_F(FailedLogin, ReconnectingPlayerCanReturnHome) {
    for (const auto& [name, fault] : faults) {
        SCOPED_TRACE(name);
        ReplaceServer(fault);
        RestoreServerAfterFailure();
        ASSERT_TRUE(RecoverToHome());
    }
}

TEST_F(FailedLogin, PlayerAtTitleCanTryAgain) {
    for (const auto& [name, fault] : faults) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(LogOut());
        ReplaceServer(fault);
        TapStart();
        RestoreServerAfterFailure();
        ASSERT_TRUE(RecoverToHome());
    }
}

/// Another device of the player.
struct NewerDevice : Peer {
    using Peer::Peer;
    void LogIn() {
        Send(C2SLoginAccount::Build(Def::Platform, host::DeviceId(),
                                    Service<ProfileManager>().UniqueIdentifier(), ""));
        Await<MPProfile>(InnerGamePacketType::kAccountReceived);
    }
    /// Throws if the server doesn't respond to this device any more.
    void CheckConnection() {
        Send(C2SRequestOTP::Build());
        Await(InnerGamePacketType::kAccountGenerateOTPReceived);
    }
};

TEST_F(Reconnecting, DoesNotHappenAfterLoginOnAnotherDevice) {
    NewerDevice newerDevice(port);
    newerDevice.LogIn();
    ASSERT_TRUE(RunToScene("MainGameStart"));
    ASSERT_TRUE(RunToMessage());
    app.RunFor(reconnectSeconds);
    EXPECT_EQ(CurrentSceneName(), "MainGameStart");
    EXPECT_NO_THROW(newerDevice.CheckConnection())
        << "the game shouldn't have taken the account back";
}

TEST_F(Reconnecting, LeavesAccountToNewerDeviceUntilPlayerReturns) {
    WaitUntilNextLoginIsNewer();
    LoseConnection();
    // The game reconnects in a later frame.
    NewerDevice newerDevice(port);
    newerDevice.LogIn();

    ASSERT_TRUE(RunToMessage());
    EXPECT_EQ(CurrentSceneName(), "MainGameStart");
    constexpr const char* usedOnOtherDevice = "error/code/115";
    EXPECT_EQ(GetMessageText(), LanguageMgr::getText(usedOnOtherDevice));
    app.RunFor(reconnectSeconds);
    EXPECT_NO_THROW(newerDevice.CheckConnection())
        << "the game shouldn't have taken the account back";
    EXPECT_TRUE(ConfirmAndEnterHome());
}

}  // namespace
}  // namespace ruvo
