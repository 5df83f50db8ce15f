#include <gmock/gmock.h>

#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/BattleRequests.h"

namespace ruvo {
namespace {

using namespace std::chrono_literals;
using enum practice::RequestError;

// Sign-up

TEST_F(PracticeServerTest, NewPlayerCanFight) {
    const MPProfile profile = SignUp(*Connect(), "device", "Ada");
    const auto& ruvos = *profile.ruvos;
    ASSERT_EQ(ruvos.size(), 4u) << "there should be three fighters and an egg";
    EXPECT_THAT(*profile.teams->at(0).uids,
                testing::ElementsAre(ruvos[0]->uid, ruvos[1]->uid, ruvos[2]->uid));
    for (const std::size_t fighter : {0, 1, 2}) {
        EXPECT_FALSE(ruvos[fighter]->skillIds->empty()) << "fighter " << fighter;
    }
}

TEST_F(PracticeServerTest, NewPlayerCanBuySomething) {
    const MPProfile profile = SignUp(*Connect(), "device", "Ada");
    EXPECT_GT(profile.money, 0);
    EXPECT_GT(profile.gems, 0);
}

TEST_F(PracticeServerTest, InvalidNamesAreRejected) {
    const std::pair<std::string_view, std::string> names[] = {
        {"only spaces", " \u3000  "},
        {"only invisible characters", "\u200B\u3164\u00AD\u2800"},
        {"two lines", "Free gems!\nTap Yes."},
        {"reversed", "\u202EadA"},
    };
    for (const auto& [description, name] : names) {
        EXPECT_EQ(CatchError([&] { SignUp(*Connect(), "device", name); }), Refused(InvalidText))
            << description;
    }
}

TEST_F(PracticeServerTest, LongDeviceIdIsRejected) {
    const std::string device(201, 'D');
    EXPECT_EQ(CatchError([&] { SignUp(*Connect(), device, "Ada"); }), Refused(UnknownAccount));
}

TEST_F(PracticeServerTest, RepeatedSignUpRenamesUnusedAccount) {
    const auto peer = Connect();
    const NullableText id = SignUp(*peer, "device", "Ada").uuid;
    const MPProfile profile = SignUp(*peer, "device", "Grace");
    EXPECT_EQ(profile.uuid, id);
    EXPECT_EQ(profile.alias, "Grace");
    EXPECT_EQ(profile.ruvos->at(0)->firstOwnerAlias, "Grace");
}

TEST_F(PracticeServerTest, UnusedAccountIsFoundAfterRestart) {
    const NullableText id = SignUp(*Connect(), "device", "Ada").uuid;
    RestartServer();
    EXPECT_EQ(SignUp(*Connect(), "device", "Ada").uuid, id);
}

TEST_F(PracticeServerTest, DevicesDoNotShareUnusedAccount) {
    const NullableText id = SignUp(*Connect(), "device", "Ada").uuid;
    EXPECT_NE(SignUp(*Connect(), "other device", "Ada").uuid, id);
}

TEST_F(PracticeServerTest, UsedAccountIsNotReplaced) {
    const auto peer = Connect();
    const NullableText id = SignUp(*peer, "device", "Ada").uuid;
    peer->Request(C2SChangeName::Build("Ada"));
    EXPECT_NE(SignUp(*Connect(), "device", "Ada").uuid, id);
}

/// A fixture for servers whose random values are reproducible.
struct SeededServer : PracticeServerTest {
    void StartEmptyServer(uint32_t seed) {
        server.reset();
        std::filesystem::remove_all(folder);
        practice::SeedRandom(seed);
        RestartServer();
    }
    /// Signs up and enters a level. Returns the seed of the battle.
    int32_t StartFirstBattle() const {
        constexpr int32_t firstLevel = 101, firstTeam = 0;
        const auto peer = Connect();
        SignUp(*peer, "device", "Ada");
        const auto request = C2SEnterDungeonRequest::Build(firstLevel, {}, firstTeam);
        return peer->Request<MPEnterDungeonStruct>(request).seed;
    }
};

TEST_F(SeededServer, IsDeterministic) {
    StartEmptyServer(/*seed=*/7);
    const int32_t battle = StartFirstBattle();
    const std::string accounts = ServerState();

    StartEmptyServer(/*seed=*/7);
    EXPECT_EQ(StartFirstBattle(), battle);
    EXPECT_EQ(ServerState(), accounts);
}

// Changes

TEST_F(OnePlayerTest, ChangesSurviveRestart) {
    const MPProfile me = ada.GetProfile();
    const C2STeamEditTeam team{"Best", {{me.ruvos->at(2)->uid, "", me.ruvos->at(0)->uid}}};
    ada.Request(C2STeamEdit::Build({team}));
    ada.Request(C2SChangeName::Build("Grace"));

    RestartServer();

    const MPProfile updatedProfile = ada.Reconnect();
    EXPECT_EQ(updatedProfile.alias, "Grace");
    EXPECT_EQ(updatedProfile.teams->at(0).teamname, "Best");
    EXPECT_EQ(updatedProfile.teams->at(0).uids, team.creatureUids);
}

TEST_F(OnePlayerTest, TutorialCannotBeRepeated) {
    ada.Send(C2STutorialUpdateRequest::Build(7));
    ada.Send(C2STutorialUpdateRequest::Build(3));
    EXPECT_EQ(ada.GetProfile().tutorialStep, 7);
}

TEST_F(OnePlayerTest, InvalidTeamsAreRejected) {
    const MPProfile me = ada.GetProfile();
    const NullableText fighter = me.ruvos->at(0)->uid;
    const std::pair<std::string_view, C2STeamEditTeam> teams[] = {
        {"unknown creature", {"Team", {{"nobody"}}}},
        {"the same creature twice", {"Team", {{fighter, "", fighter}}}},
        {"name with two lines", {"Two\nlines", {{fighter}}}},
        {"name with more than 200 letters", {std::string(201, 'x'), {{fighter}}}},
    };
    for (const auto& [description, team] : teams) {
        EXPECT_EQ(CatchError([&] { ada.Request(C2STeamEdit::Build({team})); }),
                  Refused(InvalidTeam))
            << description;
        EXPECT_EQ(ada.GetProfile().teams->at(0).teamname, me.teams->at(0).teamname) << description;
    }
}

// Login

/// A fixture with an account that belongs to the device "home".
struct AccountTransfer : PracticeServerTest {
    /// Requests a password for another device.
    std::string RequestPassword() const {
        const auto homeDevice = Connect();
        LogIn(*homeDevice, "home", id);
        return *homeDevice->Request<MP_OTP>(C2SRequestOTP::Build()).otppw;
    }
    /// Pretends that somebody has tried wrong passwords.
    void SetWrongPasswordCount(int32_t count) {
        RunOnServer([&] { server->accounts.Change(id).wrongPasswordCount = count; });
    }
    /// Returns the error of a login, or an empty string if it succeeds.
    std::string TryLogIn(const std::string& device, const std::string& password) const {
        return CatchError([&] { LogIn(*Connect(), device, id, password); });
    }
    /// Like `TryLogIn`, but for an automatic reconnect of the device "home".
    std::string TryReconnect(int64_t lastLoginTime) const {
        return CatchError([&] { LogInAgain(*Connect(), "home", id, lastLoginTime); });
    }

    const std::string id = *SignUp(*Connect(), "home", "Ada").uuid;
};

TEST_F(AccountTransfer, OnlyOtherDevicesNeedPassword) {
    EXPECT_EQ(TryLogIn("home", ""), "");
    EXPECT_EQ(TryLogIn("away", ""), Refused(UnknownAccount));
}

TEST_F(AccountTransfer, WrongPasswordIsRejected) {
    RequestPassword();
    EXPECT_EQ(TryLogIn("away", "guess"), Refused(WrongPassword));
}

TEST_F(AccountTransfer, TypedSpaceIsWrongPassword) {
    EXPECT_EQ(TryLogIn("home", " "), Refused(WrongPassword));
}

TEST_F(AccountTransfer, UnknownIdIsRejected) {
    const auto logIn = [&](const std::string& password) {
        LogIn(*Connect(), "away", "nobody", password);
    };
    EXPECT_EQ(CatchError([&] { logIn(""); }), Refused(UnknownAccount));
    EXPECT_EQ(CatchError([&] { logIn("guess"); }), Refused(UnknownPlayer));
}

TEST_F(AccountTransfer, PasswordMovesAccountToOtherDevice) {
    const std::string password = RequestPassword();
    EXPECT_EQ(TryLogIn("away", password), "");
    EXPECT_EQ(TryLogIn("away", ""), "");
    EXPECT_EQ(TryLogIn("home", ""), Refused(UnknownAccount));
}

TEST_F(AccountTransfer, MoveDisconnectsPreviousDevice) {
    const std::string password = RequestPassword();
    const auto homeDevice = Connect();
    LogIn(*homeDevice, "home", id);

    EXPECT_EQ(TryLogIn("away", password), "");

    EXPECT_EQ(AwaitError(*homeDevice), Refused(SignedInElsewhere));
    EXPECT_EQ(AwaitError(*homeDevice), "disconnected");
}

TEST_F(AccountTransfer, UsedPasswordWorksOnlyOnNewDevice) {
    const std::string password = RequestPassword();
    EXPECT_EQ(TryLogIn("away", password), "");
    EXPECT_EQ(TryLogIn("home", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn("third", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn("away", password), "")
        << "the device may have missed the response to its first login";
}

TEST_F(AccountTransfer, TypedPasswordMayHaveCapitals) {
    std::string password = RequestPassword();
    std::ranges::transform(password, password.begin(),
                           [](unsigned char letter) { return std::toupper(letter); });
    EXPECT_EQ(TryLogIn("away", password), "");
}

TEST_F(AccountTransfer, SpacesAroundTypedTextAreIgnored) {
    const std::string password = RequestPassword();
    EXPECT_EQ(LogIn(*Connect(), "away", " " + id + "\n", password + " ").uuid, id);
}

TEST_F(AccountTransfer, NinetyNineWrongPasswordsAreForgiven) {
    const std::string password = RequestPassword();
    SetWrongPasswordCount(99);
    EXPECT_EQ(TryLogIn("away", password), "");
}

TEST_F(AccountTransfer, HundredthWrongPasswordLocksOutOtherDevices) {
    const std::string password = RequestPassword();
    SetWrongPasswordCount(99);
    EXPECT_EQ(TryLogIn("away", "guess"), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn("away", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn("home", password), "");
}

TEST_F(AccountTransfer, PasswordRequestUnlocksAccount) {
    const std::string password = RequestPassword();
    SetWrongPasswordCount(100);
    EXPECT_EQ(TryLogIn("away", password), Refused(WrongPassword));
    EXPECT_EQ(RequestPassword(), password);
    EXPECT_EQ(TryLogIn("away", password), "");
}

TEST_F(AccountTransfer, ValidPasswordIsNotReplaced) {
    const std::string password = RequestPassword();
    EXPECT_EQ(RequestPassword(), password) << "the player may have written it down";
}

TEST_F(AccountTransfer, ExpiredPasswordIsReplaced) {
    const std::string password = RequestPassword();
    AdvanceClock(3 * day);
    const std::string nextPassword = RequestPassword();
    EXPECT_NE(nextPassword, password);
    EXPECT_EQ(TryLogIn("away", password), Refused(WrongPassword));
    EXPECT_EQ(TryLogIn("away", nextPassword), "");
}

TEST_F(AccountTransfer, ExpiredPasswordWorksOnOwnDevice) {
    const std::string password = RequestPassword();
    AdvanceClock(3 * day);
    EXPECT_EQ(TryLogIn("home", password), "");
    RequestPassword();
    EXPECT_EQ(TryLogIn("home", password), "") << "it should work even after the next request";
}

/// A fixture with a password whose displayed expiry date is tomorrow.
struct PasswordExpiry : AccountTransfer {
    const std::string password = RequestPassword();
    const int64_t tomorrow = (practice::GetCurrentDay() + 1) * practice::secondsPerDay;
    /// In the westernmost time zone, each date ends 12 hours later than in UTC.
    const int64_t endOfTomorrow =
        tomorrow + practice::secondsPerDay + 12 * practice::secondsPerHour;
};

TEST_F(PasswordExpiry, PasswordIsValidUntilDateEndsEverywhere) {
    AdvanceClockTo(endOfTomorrow - 1);
    EXPECT_EQ(TryLogIn("away", password), "");
}

TEST_F(PasswordExpiry, PasswordIsInvalidOnceDateHasEndedEverywhere) {
    AdvanceClockTo(endOfTomorrow);
    EXPECT_EQ(TryLogIn("away", password), Refused(WrongPassword));
}

TEST_F(AccountTransfer, ReconnectDoesNotReplaceNewerLogin) {
    const int32_t firstLogin = LogIn(*Connect(), "home", id).serverTimeStamp;
    EXPECT_EQ(TryReconnect(firstLogin), "");

    // A copy of the game, which has the same device ID, logs in.
    AdvanceClock(5s);
    LogIn(*Connect(), "home", id);
    EXPECT_EQ(TryReconnect(firstLogin), Refused(SignedInElsewhere));
}

TEST_F(AccountTransfer, DeviceCannotReconnectOnceAccountHasMoved) {
    EXPECT_EQ(TryLogIn("away", RequestPassword()), "");
    const int64_t laterThanMove = practice::Now() + 100;
    EXPECT_EQ(TryReconnect(laterThanMove), Refused(SignedInElsewhere));
}

}  // namespace
}  // namespace ruvo
