#include <gmock/gmock.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>

#include "base/Log.h"
#include "practice-server/Journal.h"
#include "practice-server/Residents.h"
#include "tests/practice/PracticeServerTest.h"
#include "wire/messages/AllianceRequests.h"

namespace ruvo {
namespace {

using enum practice::RequestError;

/// A fixture with an alliance, whose leader is Bob.
struct Storage : TwoPlayersTest {
    Storage() { AddAlliance({{ada.id, AllianceRole::kAMember}, {bob.id, AllianceRole::kALeader}}); }

    std::filesystem::path GetAccountFile(const std::string& id) const {
        return folder / (id + ".json");
    }
    static constexpr int32_t donation = 500;
    /// Donates Ada's coins, which changes both her account and the alliance.
    void Donate() {
        constexpr int32_t skill = 1;
        ada.Request(C2SAllianceSkillDonateRequest::Build(skill, donation));
    }
};

TEST_F(Storage, CopiesOfAccountFilesAreIgnored) {
    const std::string olderCopy = *host::ReadFile(GetAccountFile(ada.id));
    ChangeAccount(ada, [](practice::Account& account) { account.profile.money = 77; });
    server.reset();
    host::WriteFile(folder / (ada.id + " (copy).json"), olderCopy);
    host::WriteFile(folder / ("Copy of " + ada.id + ".json"), olderCopy);
    host::WriteFile(folder / ("1" + ada.id + ".json"), olderCopy);
    RestartServer();
    EXPECT_EQ(ada.Reconnect().money, 77);
}

// Corrupt files

/// A fixture in which the account file of an alliance's leader is incomplete.
struct CorruptAccounts : Storage {
    CorruptAccounts() {
        server.reset();
        host::WriteFile(GetAccountFile(bob.id), corruptText);
        RestartServer();
    }

    const std::string corruptText = host::ReadFile(GetAccountFile(bob.id))->substr(0, 100);
};

TEST_F(CorruptAccounts, AreNotOverwritten) {
    ada.Reconnect();
    EXPECT_EQ(host::ReadFile(GetAccountFile(bob.id)), corruptText) << "it could be repaired";
}

TEST_F(CorruptAccounts, AreLeftOutOfAlliance) {
    const MPProfile me = ada.Reconnect();
    EXPECT_EQ(std::get<MPAllianceInfo>(*me.allianceInfo).members->size(), 1u);
}

TEST_F(CorruptAccounts, DoNotHideAllianceFromSearch) {
    constexpr int32_t offset = 0;
    ada.Reconnect();
    const auto result = ada.Request<MPAllianceListStruct>(
        C2SAllianceListRequest::Build("", AllianceInviteMode::kInviteModeAuto, offset));
    EXPECT_EQ(result.allianceInfos->size(), 1u);
}

TEST_F(CorruptAccounts, DoNotRemoveAllianceFromRanking) {
    constexpr int32_t offset = 0;
    constexpr bool aroundOwnRank = true;
    ada.Reconnect();
    const auto ranking = ada.Request<MPAllianceRankingStruct>(
        C2SAllianceRankingRequest::Build(offset, aroundOwnRank));
    EXPECT_EQ(ranking.ranklist->size(), 1u);
}

TEST_F(CorruptAccounts, DoNotKeepMembersFromLeaving) {
    ada.Reconnect();
    EXPECT_NO_THROW(
        ada.Request(C2SAllianceUpdateMemberRoleRequest::Build(ada.id, AllianceRole::kAUnknown)));
}

TEST_F(PracticeServerTest, CorruptChatIsBackedUp) {
    const std::string corruptText = "[{";
    server.reset();
    host::WriteFile(folder / "chat", corruptText);
    RestartServer();
    EXPECT_EQ(host::ReadFile(folder / "chat.damaged"), corruptText);
}

TEST_F(PracticeServerTest, ServerStartsWithUnreadableChat) {
    server.reset();
    // A link to itself can't be opened.
    std::filesystem::create_symlink("chat", folder / "chat");
    EXPECT_NO_THROW(RestartServer());
}

/// A fixture for the ID of the accounts, which clients use to recognise them.
struct DatabaseId : PracticeServerTest {
    DatabaseId() {
        server.reset();
        id = practice::UpdateNpcAccounts(folder);
    }

    std::string id;
    const std::filesystem::path idFile = folder / "accounts-id";
};

TEST_F(DatabaseId, IsRecoveredIfFileIsMissing) {
    ASSERT_TRUE(std::filesystem::remove(idFile));
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id);
}

TEST_F(DatabaseId, IsRecoveredIfFileIsEmpty) {
    host::WriteFile(idFile, "");
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id);
}

TEST_F(DatabaseId, SurvivesCorruptAccount) {
    const auto firstResidentsFile = folder / (id + ".json");
    ASSERT_TRUE(std::filesystem::exists(firstResidentsFile));
    host::WriteFile(firstResidentsFile, "{");
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id);
}

// Transactions

/// Lowers a resource limit of this process for the lifetime of the object.
struct ScopedResourceLimit {
    ScopedResourceLimit(__rlimit_resource resource, rlim_t limitValue) : resource(resource) {
        getrlimit(resource, &originalLimit);
        const rlimit newLimit{limitValue, originalLimit.rlim_max};
        setrlimit(resource, &newLimit);
    }
    ~ScopedResourceLimit() { setrlimit(resource, &originalLimit); }
    __rlimit_resource resource;
    rlimit originalLimit{};
};

struct Transactions : Storage {
    Transactions() {
        // By default, a process that exceeds the file size limit is killed.
        std::signal(SIGXFSZ, SIG_IGN);
    }

    /// Handles a request of Ada's that changes accounts and alliances, and then throws `exception`.
    void RunFailingRequest(const auto& exception) {
        RunOnServer([&] {
            practice::Client& client = *server->FindClient(ada.id);
            client.RunTransaction([&] {
                client.GetMutableAccount().Pay({.coins = 500});
                server->accounts.Change(bob.id).profile.ruvos->clear();
                server->accounts.Create("eve", "Eve");
                server->alliances.Change(allianceId).memberships.clear();
                server->alliances.Remove(allianceId);
                practice::Alliance alliance;
                alliance.id = "another";
                server->alliances.Add(alliance);
                throw exception;
            });
        });
    }
    /// Expects that requests fail, and change nothing.
    void ExpectStorageFailure() {
        const Log::Capture expectedErrors;
        const std::string initialState = ServerState();
        EXPECT_EQ(CatchError([&] { Donate(); }), Refused(StorageFailure))
            << "this changes two files";
        EXPECT_EQ(CatchError([&] { ada.Request(C2SChangeName::Build("Grace")); }),
                  Refused(StorageFailure))
            << "this changes one file";
        EXPECT_EQ(ServerState(), initialState);
    }
};

TEST_F(Transactions, AreRolledBackIfDiskIsFull) {
    const ScopedResourceLimit maxFileSize(RLIMIT_FSIZE, 16);
    ExpectStorageFailure();
}

TEST_F(Transactions, AreRolledBackIfFilesCannotBeOpened) {
    const ScopedResourceLimit maxOpenFiles(RLIMIT_NOFILE, 0);
    ExpectStorageFailure();
}

TEST_F(Transactions, CanBeRepeatedAfterDiskWasFull) {
    const int32_t initialMoney = ada.GetProfile().money;
    {
        const ScopedResourceLimit maxFileSize(RLIMIT_FSIZE, 16);
        ExpectStorageFailure();
    }
    Donate();
    RestartServer();
    EXPECT_EQ(ada.Reconnect().money, initialMoney - donation) << "only the last donation counts";
}

TEST_F(Transactions, AreRolledBackIfRequestIsRejected) {
    const std::string initialState = ServerState();
    RunFailingRequest(InsufficientFunds);
    EXPECT_EQ(AwaitError(ada), Refused(InsufficientFunds));
    EXPECT_EQ(ServerState(), initialState);
}

TEST_F(Transactions, AreRolledBackAfterUnexpectedError) {
    const std::string initialState = ServerState();
    EXPECT_EQ(CatchError([&] { RunFailingRequest(std::runtime_error("a fault")); }), "a fault");
    EXPECT_EQ(ServerState(), initialState);
}

TEST_F(Transactions, DoNotStoreDiscardedChanges) {
    const int32_t initialMoney = ada.GetProfile().money;
    CatchError([&] { RunFailingRequest(std::runtime_error("a fault")); });
    Donate();
    RestartServer();
    EXPECT_EQ(ada.Reconnect().money, initialMoney - donation);
    EXPECT_EQ(bob.Reconnect().ruvos->size(), 4u);
}

/// Sockets without the threads and buffers of a `Peer`.
class ClientSockets {
public:
    ClientSockets() {
        for (int& client : sockets) client = ::socket(AF_INET, SOCK_STREAM, 0);
    }
    ~ClientSockets() {
        for (const int client : sockets) ::close(client);
    }
    ClientSockets(const ClientSockets&) = delete;
    ClientSockets& operator=(const ClientSockets&) = delete;

    rlim_t GetLastDescriptor() const { return static_cast<rlim_t>(sockets.back()); }
    void ConnectAll(uint16_t port) const {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(port);
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        for (const int client : sockets)
            ::connect(client, reinterpret_cast<sockaddr*>(&address), sizeof address);
    }
    /// Returns whether the server closes the last connection within ten seconds.
    bool WaitForDisconnect() const {
        pollfd connection{sockets.back(), POLLIN, 0};
        return ::poll(&connection, 1, 10'000) == 1;
    }

    static constexpr std::size_t count = 30;

private:
    std::array<int, count> sockets{};
};

TEST_F(Storage, WorksDespiteTooManyConnections) {
    const Log::Capture expectedErrors;
    // The client sockets exist already, so the limit affects only the server. It can open its own
    // files and accept some of the clients, but not all.
    const ClientSockets clients;
    constexpr rlim_t serverDescriptors = 20;
    static_assert(serverDescriptors < ClientSockets::count);
    const ScopedResourceLimit maxOpenFiles(RLIMIT_NOFILE,
                                           clients.GetLastDescriptor() + serverDescriptors);

    clients.ConnectAll(server->Port());

    EXPECT_TRUE(clients.WaitForDisconnect()) << "the server shouldn't be able to accept them all";
    EXPECT_NO_THROW(Donate());
}

// Journal

/// A fixture for the journal, which stores files so that they change together.
struct Journals : PracticeServerTest {
    void Write(const std::string& name, std::string_view text) const {
        host::WriteFile(journalFolder / name, text);
    }
    std::optional<std::string> Read(const std::string& name) const {
        return host::ReadFile(journalFolder / name);
    }

    const std::filesystem::path journalFolder = folder / "files";
};

TEST_F(Journals, CompleteInterruptedCommit) {
    // The server was killed while it was replacing the files that this list contains.
    Write("decided", R"(["replaced", "not yet replaced", "not yet deleted"])");
    Write("replaced", "new");
    Write("not yet replaced", "old");
    Write("not yet replaced.next", "new");
    Write("not yet deleted", "old");
    Write("not yet deleted.next", "");

    const practice::Journal journal(journalFolder);

    EXPECT_EQ(Read("replaced"), "new");
    EXPECT_EQ(Read("not yet replaced"), "new");
    EXPECT_EQ(Read("not yet deleted"), std::nullopt);
    EXPECT_EQ(Read("decided"), std::nullopt) << "the commit would be repeated";
}

TEST_F(Journals, DiscardUndecidedCommit) {
    // The server was killed before it had written the list of files.
    Write("file", "old");
    Write("file.next", "new");
    const practice::Journal journal(journalFolder);
    EXPECT_EQ(Read("file"), "old");
}

TEST_F(Journals, MakeFolderPrivate) {
    using enum std::filesystem::perms;
    std::filesystem::create_directory(journalFolder);
    std::filesystem::permissions(journalFolder, all);
    const practice::Journal journal(journalFolder);
    EXPECT_EQ(std::filesystem::status(journalFolder).permissions(), owner_all);
}

TEST_F(Journals, CannotShareFolder) {
    const practice::Journal journal(journalFolder);
    EXPECT_THAT(CatchError([&] { const practice::Journal second(journalFolder); }),
                testing::HasSubstr("already using the folder"));
}

TEST_F(Journals, RequireFolderLock) {
    const auto openJournal = [&] { const practice::Journal journal(journalFolder); };
    {
        // The folder can't be opened, so it can't be locked, either.
        const ScopedResourceLimit maxOpenFiles(RLIMIT_NOFILE, 0);
        EXPECT_THAT(CatchError(openJournal), testing::HasSubstr("Can't lock"));
    }
    EXPECT_NO_THROW(openJournal());
}

TEST_F(Journals, DoNotTakeOverFolderOfAllUsers) {
    using enum std::filesystem::perms;
    constexpr auto permissionsOfTmp = all | sticky_bit;
    std::filesystem::create_directory(journalFolder);
    std::filesystem::permissions(journalFolder, permissionsOfTmp);
    EXPECT_THAT(CatchError([&] { const practice::Journal journal(journalFolder); }),
                testing::HasSubstr("other users can write to it"));
    EXPECT_EQ(std::filesystem::status(journalFolder).permissions(), permissionsOfTmp);
}

TEST_F(Journals, DoNotReplaceFileWithFolder) {
    host::WriteFile(journalFolder, "a file");
    const auto permissions = std::filesystem::status(journalFolder).permissions();
    EXPECT_THAT(CatchError([&] { const practice::Journal journal(journalFolder); }),
                testing::HasSubstr("Can't create the folder"));
    EXPECT_EQ(host::ReadFile(journalFolder), "a file");
    EXPECT_EQ(std::filesystem::status(journalFolder).permissions(), permissions);
}

}  // namespace
}  // namespace ruvo
