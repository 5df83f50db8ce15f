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

constexpr const char* allianceId = "club";

/// A fixture with two members of an alliance.
struct Storage : PracticeServerTest {
    Storage() {
        CreatePlayer("ada", adaId);
        CreatePlayer("bob", bobId);
        server.reset();
        practice::Alliance alliance;
        alliance.id = allianceId;
        alliance.badge = {0, 0, 0, 0, 0, 0};
        alliance.memberships = {{adaId, {static_cast<int32_t>(AllianceRole::kAMember), 0}},
                                {bobId, {static_cast<int32_t>(AllianceRole::kALeader), 0}}};
        practice::Alliances(folder / "alliances").Save(alliance);
        RestartServer();
    }

    /// Donates coins, which changes both the player and the alliance. Returns the skill's new
    /// experience.
    static int32_t Donate(Peer& peer) {
        peer.Send(C2SAllianceSkillDonateRequest::Build(1, 500));
        return peer.Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse).skill.exp;
    }

    std::string adaId, bobId;
};

TEST_F(Storage, CorruptAccountFileDoesNotAffectOtherAccounts) {
    const auto file = folder / (bobId + ".json");
    const std::string corruptText = host::ReadFile(file)->substr(0, 100);
    server.reset();
    host::WriteFile(file, corruptText);
    host::WriteFile(folder / "chat", corruptText);
    RestartServer();

    const auto ada = Connect();
    const MPProfile profile = LogIn(*ada, "ada", adaId);
    EXPECT_EQ(std::get<MPAllianceInfo>(*profile.allianceInfo).members->size(), 1u);
    ada->Send(C2SAllianceListRequest::Build("", AllianceInviteMode::kInviteModeAuto, 0));
    EXPECT_EQ(ada->Await<MPAllianceListStruct>(kAllianceListResponse).allianceInfos->size(), 1u);
    ada->Send(C2SAllianceRankingRequest::Build(0, true));
    EXPECT_EQ(ada->Await<MPAllianceRankingStruct>(kAllianceRankingResponse).ranklist->size(), 1u);
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(adaId, AllianceRole::kAUnknown));
    ada->Await(kAllianceMemberUpdate);
    EXPECT_EQ(host::ReadFile(file), corruptText);
    EXPECT_EQ(host::ReadFile(folder / "chat.damaged"), corruptText);

    // A chat file that can't be opened doesn't prevent the start, either.
    server.reset();
    std::filesystem::remove(folder / "chat");
    create_symlink("chat", folder / "chat");
    RestartServer();
}

TEST_F(Storage, CopiesOfAccountFilesAreIgnored) {
    const auto file = folder / (adaId + ".json");
    const std::string olderCopy = *host::ReadFile(file);
    Edit(adaId, [](practice::Account& ada) { ada.profile.money = 77; });
    server.reset();
    for (const char* const name : {"{0} (copy).json", "Copy of {0}.json", "1{0}.json"}) {
        host::WriteFile(folder / Format(name, adaId), olderCopy);
    }
    RestartServer();
    EXPECT_EQ(LogIn(*Connect(), "ada", adaId).money, 77);
}

TEST_F(Storage, MissingAccountsIdIsRecovered) {
    server.reset();
    const std::string id = practice::UpdateNpcAccounts(folder);
    const auto idFile = folder / "accounts-id";
    std::filesystem::remove(idFile);
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id)
        << "folders from older versions don't have this file";
    host::WriteFile(idFile, "");
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id);
    host::WriteFile(folder / (id + ".json"), "{");
    EXPECT_EQ(practice::UpdateNpcAccounts(folder), id);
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
    std::signal(SIGXFSZ, SIG_IGN);
    const auto ada = Connect();
    const int32_t money = LogIn(*ada, "ada", adaId).money;
    const auto donate = [&] { return Donate(*ada); };
    // Either files can't grow beyond a few bytes, or none can be opened.
    for (const auto& [resource, limitValue] :
         {std::pair(RLIMIT_FSIZE, 16), std::pair(RLIMIT_NOFILE, 0)}) {
        const Log::Capture log;
        const ScopedResourceLimit limit(resource, static_cast<rlim_t>(limitValue));
        EXPECT_EQ(CatchError(donate), "refused: 116");
        ada->Send(C2SChangeName::Build("Grace"));
        EXPECT_EQ(CatchError([&] { ada->Await(kAccountChangeNameReceived); }), "refused: 116");
    }
    EXPECT_EQ(donate(), 500);
    const MPProfile updatedProfile = LogIn(*ada, "ada", adaId);
    EXPECT_EQ(updatedProfile.money, money - 500);
    EXPECT_EQ(updatedProfile.alias, "ada");
}

TEST_F(Storage, ServerRequiresFolderLock) {
    const auto start = [&] { const practice::Journal journal(folder / "other"); };
    {
        // No folder can be opened.
        const ScopedResourceLimit limit(RLIMIT_NOFILE, 0);
        EXPECT_THAT(start,
                    testing::ThrowsMessage<std::runtime_error>(testing::HasSubstr("Can't lock")));
    }
    EXPECT_NO_THROW(start());
}

TEST_F(Storage, RejectedRequestIsRolledBack) {
    const auto ada = Connect();
    const int32_t money = LogIn(*ada, "ada", adaId).money;
    const std::string initialState = ServerState();
    const auto changeEverything = [&] {
        server->FindClient(adaId)->GetMutableAccount().Pay({.coins = 500});
        server->accounts.Change(bobId).profile.ruvos->clear();
        server->accounts.Create("eve", "Eve");
        server->alliances.Change(allianceId).memberships.clear();
        server->alliances.Remove(allianceId);
        practice::Alliance alliance;
        alliance.id = "another";
        server->alliances.Add(alliance);
    };
    server->Post([&] {
        practice::Client& client = *server->FindClient(adaId);
        client.RunTransaction([&] {
            changeEverything();
            throw practice::RequestError::InsufficientFunds;
        });
        const auto runFailingAction = [&] {
            client.RunTransaction([&] {
                changeEverything();
                throw std::runtime_error("a fault");
            });
        };
        EXPECT_EQ(CatchError(runFailingAction), "a fault");
    });
    EXPECT_EQ(ServerState(), initialState);
    EXPECT_EQ(CatchError([&] { ada->Await(kAccountReceived); }), "refused: 109");
    // The next request doesn't store the rejected changes, either.
    EXPECT_EQ(Donate(*ada), 500);
    RestartServer();
    EXPECT_EQ(LogIn(*Connect(), "ada", adaId).money, money - 500);
}

TEST_F(Storage, DataIsStoredDespiteTooManyConnections) {
    const auto ada = Connect();
    LogIn(*ada, "ada", adaId);
    const Log::Capture log;
    // Opened before the limit is set, so that only the server's ends of these connections count.
    std::array<int, 30> sockets{};
    for (int& clientSocket : sockets) clientSocket = ::socket(AF_INET, SOCK_STREAM, 0);
    const ScopedResourceLimit files(RLIMIT_NOFILE, static_cast<rlim_t>(sockets.back()) + 20);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(server->Port());
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    for (const int clientSocket : sockets) {
        ::connect(clientSocket, reinterpret_cast<sockaddr*>(&address), sizeof address);
    }
    pollfd last{sockets.back(), POLLIN, 0};
    EXPECT_EQ(::poll(&last, 1, 10'000), 1) << "the last connection must be closed";
    EXPECT_EQ(Donate(*ada), 500);
    for (const int clientSocket : sockets) ::close(clientSocket);
}

TEST_F(Storage, JournalCompletesOrRollsBackInterruptedWrites) {
    const std::filesystem::path journalFolder = folder / "files";
    const auto write = [&](const char* name, std::string_view text) {
        host::WriteFile(journalFolder / name, text);
    };
    write("done", "new");
    write("cut off", "old");
    write("cut off.next", "new");
    write("removed", "old");
    write("removed.next", "");
    write("undecided", "old");
    write("undecided.next", "new");
    write("decided", R"(["cut off", "done", "removed"])");

    const practice::Journal journal(journalFolder);
    EXPECT_EQ(std::filesystem::status(journalFolder).permissions(),
              std::filesystem::perms::owner_all);
    EXPECT_EQ(host::ReadFile(journalFolder / "done"), "new");
    EXPECT_EQ(host::ReadFile(journalFolder / "cut off"), "new");
    EXPECT_EQ(host::ReadFile(journalFolder / "removed"), std::nullopt);
    EXPECT_EQ(host::ReadFile(journalFolder / "undecided"), "old");
    EXPECT_EQ(host::ReadFile(journalFolder / "decided"), std::nullopt);
    EXPECT_NE(CatchError([&] { practice::Journal second(journalFolder); }), "");

    using enum std::filesystem::perms;
    const std::filesystem::path shared = folder / "shared";
    std::filesystem::create_directory(shared);
    std::filesystem::permissions(shared, all | sticky_bit);
    for (const std::filesystem::path& wrong : {shared, journalFolder / "done"}) {
        const auto initialPermissions = std::filesystem::status(wrong).permissions();
        EXPECT_NE(CatchError([&] { practice::Journal thirdJournal(wrong); }), "");
        EXPECT_EQ(std::filesystem::status(wrong).permissions(), initialPermissions) << wrong;
    }
}

}  // namespace
}  // namespace ruvo
