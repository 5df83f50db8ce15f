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

using enum InnerGamePacketType;
using enum practice::RequestError;

/// A fixture with an alliance, whose leader is Bob.
struct Storage : TwoPlayersTest {
    Storage() { AddAlliance({{adaId, AllianceRole::kAMember}, {bobId, AllianceRole::kALeader}}); }

    std::filesystem::path GetAccountFile(const std::string& id) const {
        return folder / (id + ".json");
    }
    static constexpr int32_t donation = 500;
    /// Donates Ada's coins, which changes both her account and the alliance. Returns the skill's
    /// new experience.
    int32_t Donate() const {
        constexpr int32_t skill = 1;
        const auto donateRequest = C2SAllianceSkillDonateRequest::Build(skill, donation);
        return ada->Request<MPAllianceDonateStruct>(donateRequest).skill.exp;
    }
    /// Handles a request of Ada's that changes accounts and alliances, and then throws `exception`.
    void RunFailingRequest(const auto& exception) {
        RunOnServer([&] {
            practice::Client& client = *server->FindClient(adaId);
            client.RunTransaction([&] {
                client.GetMutableAccount().Pay({.coins = 500});
                server->accounts.Change(bobId).profile.ruvos->clear();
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
};

TEST_F(Storage, CorruptAccountDoesNotAffectOthers) {
    const auto bobsFile = GetAccountFile(bobId);
    const std::string corruptText = host::ReadFile(bobsFile)->substr(0, 100);
    server.reset();
    host::WriteFile(bobsFile, corruptText);
    RestartServer();

    // Ada still sees the alliance.
    EXPECT_EQ(std::get<MPAllianceInfo>(*Reconnect().allianceInfo).members->size(), 1u);
    const auto alliances = ada->Request<MPAllianceListStruct>(
        C2SAllianceListRequest::Build("", AllianceInviteMode::kInviteModeAuto, 0));
    EXPECT_EQ(alliances.allianceInfos->size(), 1u);
    const auto ranking =
        ada->Request<MPAllianceRankingStruct>(C2SAllianceRankingRequest::Build(0, true));
    EXPECT_EQ(ranking.ranklist->size(), 1u);
    // Ada can leave, although the leader is missing.
    ada->Request(C2SAllianceUpdateMemberRoleRequest::Build(adaId, AllianceRole::kAUnknown));

    EXPECT_EQ(host::ReadFile(bobsFile), corruptText) << "it could no longer be repaired";
}

TEST_F(Storage, CorruptChatIsBackedUp) {
    const std::string corruptText = "[{";
    server.reset();
    host::WriteFile(folder / "chat", corruptText);
    RestartServer();
    EXPECT_EQ(host::ReadFile(folder / "chat.damaged"), corruptText);
}

TEST_F(Storage, ServerStartsWithUnreadableChat) {
    server.reset();
    // A link to itself can't be opened.
    std::filesystem::create_symlink("chat", folder / "chat");
    EXPECT_NO_THROW(RestartServer());
}

TEST_F(Storage, CopiesOfAccountFilesAreIgnored) {
    const std::string olderCopy = *host::ReadFile(GetAccountFile(adaId));
    ChangeAccount(adaId, [](practice::Account& account) { account.profile.money = 77; });
    server.reset();
    for (const char* const name : {"{0} (copy).json", "Copy of {0}.json", "1{0}.json"}) {
        host::WriteFile(folder / Format(name, adaId), olderCopy);
    }
    RestartServer();
    EXPECT_EQ(Reconnect().money, 77);
}

TEST_F(Storage, DatabaseIdIsRecovered) {
    server.reset();
    const std::string id = practice::UpdateNpcAccounts(folder);
    const auto idFile = folder / "accounts-id";

    std::filesystem::remove(idFile);
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id) << "older versions didn't write this file";

    host::WriteFile(idFile, "");
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id) << "the file is empty";

    // The ID is the first resident's.
    host::WriteFile(GetAccountFile(id), "{");
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id) << "the resident's account is corrupt";
}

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

TEST_F(Storage, RequestIsRolledBackIfStorageFails) {
    // By default, a process that exceeds the file size limit is killed.
    std::signal(SIGXFSZ, SIG_IGN);
    const int32_t money = GetProfile().money;
    const struct {
        std::string_view description;
        __rlimit_resource resource;
        rlim_t limit;
    } cases[] = {
        {"files can't grow beyond 16 bytes", RLIMIT_FSIZE, 16},
        {"no files can be opened", RLIMIT_NOFILE, 0},
    };
    for (const auto& [description, resource, limit] : cases) {
        SCOPED_TRACE(description);
        const Log::Capture expectedErrors;
        const ScopedResourceLimit scopedLimit(resource, limit);
        // A donation changes two files, and a new name only one.
        EXPECT_EQ(CatchError([&] { Donate(); }), Refused(StorageFailure));
        EXPECT_EQ(CatchError([&] { ada->Request(C2SChangeName::Build("Grace")); }),
                  Refused(StorageFailure));
    }

    EXPECT_EQ(Donate(), donation);
    const MPProfile profile = GetProfile();
    EXPECT_EQ(profile.money, money - donation);
    EXPECT_EQ(profile.alias, "ada");
}

TEST_F(Storage, RejectedRequestIsRolledBack) {
    const std::string initialState = ServerState();
    RunFailingRequest(InsufficientFunds);
    EXPECT_EQ(CatchError([&] { ada->Await(kAccountReceived); }), Refused(InsufficientFunds));
    EXPECT_EQ(ServerState(), initialState);
}

TEST_F(Storage, UnexpectedErrorRollsRequestBack) {
    const int32_t money = GetProfile().money;
    const std::string initialState = ServerState();
    EXPECT_EQ(CatchError([&] { RunFailingRequest(std::runtime_error("a fault")); }), "a fault");
    EXPECT_EQ(ServerState(), initialState);

    // The next request doesn't store the discarded changes, either.
    EXPECT_EQ(Donate(), donation);
    RestartServer();
    EXPECT_EQ(Reconnect().money, money - donation);
}

void ConnectToServer(int clientSocket, uint16_t port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ::connect(clientSocket, reinterpret_cast<sockaddr*>(&address), sizeof address);
}

/// Returns whether the server closes the connection within ten seconds. It must not send anything.
bool WaitForDisconnect(int clientSocket) {
    pollfd connection{clientSocket, POLLIN, 0};
    return ::poll(&connection, 1, 10'000) == 1;
}

TEST_F(Storage, DataIsStoredDespiteTooManyConnections) {
    const Log::Capture expectedErrors;
    // Opened before the limit is set, so that only the server's ends of these connections count.
    std::array<int, 30> clientSockets{};
    for (int& clientSocket : clientSockets) clientSocket = ::socket(AF_INET, SOCK_STREAM, 0);
    const auto lastDescriptor = static_cast<rlim_t>(clientSockets.back());
    const ScopedResourceLimit limit(RLIMIT_NOFILE, lastDescriptor + 20);

    for (const int clientSocket : clientSockets) ConnectToServer(clientSocket, server->Port());

    EXPECT_TRUE(WaitForDisconnect(clientSockets.back())) << "the server can't accept them all";
    EXPECT_EQ(Donate(), donation);
    for (const int clientSocket : clientSockets) ::close(clientSocket);
}

/// A fixture for the journal, which stores files so that they change together.
struct Journals : PracticeServerTest {
    const std::filesystem::path journalFolder = folder / "files";
};

TEST_F(Journals, CompleteInterruptedCommitOnceDecided) {
    const auto write = [&](const std::string& name, std::string_view text) {
        host::WriteFile(journalFolder / name, text);
    };
    const auto read = [&](const std::string& name) { return host::ReadFile(journalFolder / name); };
    // The server was killed while it was replacing the files that this list contains.
    write("decided", R"(["replaced", "not yet replaced", "not yet deleted"])");
    write("replaced", "new");
    write("not yet replaced", "old");
    write("not yet replaced.next", "new");
    write("not yet deleted", "old");
    write("not yet deleted.next", "");
    // Another commit was interrupted before its list was written.
    write("undecided", "old");
    write("undecided.next", "new");

    const practice::Journal journal(journalFolder);

    EXPECT_EQ(read("replaced"), "new");
    EXPECT_EQ(read("not yet replaced"), "new");
    EXPECT_EQ(read("not yet deleted"), std::nullopt);
    EXPECT_EQ(read("undecided"), "old");
    EXPECT_EQ(read("decided"), std::nullopt) << "the commit would be repeated";
}

TEST_F(Journals, MakeFolderPrivate) {
    std::filesystem::create_directory(journalFolder);
    const practice::Journal journal(journalFolder);
    EXPECT_EQ(std::filesystem::status(journalFolder).permissions(),
              std::filesystem::perms::owner_all);
}

TEST_F(Journals, CannotShareFolder) {
    const practice::Journal journal(journalFolder);
    EXPECT_THAT(CatchError([&] { const practice::Journal second(journalFolder); }),
                testing::HasSubstr("already using the folder"));
}

TEST_F(Journals, RequireFolderLock) {
    const auto openJournal = [&] { const practice::Journal journal(journalFolder); };
    {
        // No folder can be opened.
        const ScopedResourceLimit limit(RLIMIT_NOFILE, 0);
        EXPECT_THAT(CatchError(openJournal), testing::HasSubstr("Can't lock"));
    }
    EXPECT_EQ(CatchError(openJournal), "");
}

TEST_F(Journals, LeaveUnsuitableFoldersUnchanged) {
    using enum std::filesystem::perms;
    const std::filesystem::path sharedFolder = folder / "shared", file = folder / "file";
    std::filesystem::create_directory(sharedFolder);
    std::filesystem::permissions(sharedFolder, all | sticky_bit);
    host::WriteFile(file, "");
    for (const std::filesystem::path& path : {sharedFolder, file}) {
        const auto initialPermissions = std::filesystem::status(path).permissions();
        EXPECT_NE(CatchError([&] { const practice::Journal journal(path); }), "") << path;
        EXPECT_EQ(std::filesystem::status(path).permissions(), initialPermissions) << path;
    }
}

}  // namespace
}  // namespace ruvo
