#include <sys/resource.h>

#include <csignal>

#include "base/Log.h"
#include "practice-server/Journal.h"
#include "tests/practice/Practice.h"
#include "wire/messages/AllianceRequests.h"

namespace ruvo {
namespace {

using enum InnerGamePacketType;

constexpr const char* club = "club";

/// Two members of an alliance.
struct Storage : Practice {
    Storage() {
        Join("ada", adaId);
        Join("bob", bobId);
        server.reset();
        practice::Alliance alliance;
        alliance.id = club;
        alliance.badge = {0, 0, 0, 0, 0, 0};
        alliance.people = {{adaId, {static_cast<int32_t>(AllianceRole::kAMember), 0}},
                           {bobId, {static_cast<int32_t>(AllianceRole::kALeader), 0}}};
        practice::Alliances(folder / "alliances").Save(alliance);
        Restart();
    }

    std::string adaId, bobId;
};

TEST_F(Storage, ADamagedAccountIsKeptAndShutsNobodyElseOut) {
    const auto file = folder / (bobId + ".json");
    const std::string damaged = host::ReadFile(file)->substr(0, 100);
    server.reset();
    host::WriteFile(file, damaged);
    Restart();

    const auto ada = Connect();
    const MPProfile profile = LogIn(*ada, "ada", adaId);
    EXPECT_EQ(std::get<MPAllianceInfo>(*profile.allianceInfo).members->size(), 1u);
    ada->Send(C2SAllianceListRequest::Build("", AllianceInviteMode::kInviteModeAuto, 0));
    EXPECT_EQ(ada->Await<MPAllianceListStruct>(kAllianceListResponse).allianceInfos->size(), 1u);
    ada->Send(C2SAllianceRankingRequest::Build(0, true));
    EXPECT_EQ(ada->Await<MPAllianceRankingStruct>(kAllianceRankingResponse).ranklist->size(), 1u);
    ada->Send(C2SAllianceUpdateMemberRoleRequest::Build(adaId, AllianceRole::kAUnknown));
    ada->Await(kAllianceMemberUpdate);
    EXPECT_EQ(host::ReadFile(file), damaged);
}

/// While it lives, no file can grow beyond a few bytes.
struct FullDisk {
    FullDisk() {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &usual);
        const rlimit full{16, usual.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &usual); }
    rlimit usual{};
};

TEST_F(Storage, OnAFullDiskADeedIsRefusedAndNothingChanges) {
    const auto ada = Connect();
    const int32_t money = LogIn(*ada, "ada", adaId).money;
    const auto donate = [&] {
        ada->Send(C2SAllianceSkillDonateRequest::Build(1, 500));
        return ada->Await<MPAllianceDonateStruct>(kAllianceSkillDonateResponse).skill.exp;
    };
    {
        const Log::Capture log;
        const FullDisk disk;
        EXPECT_EQ(ProblemOf(donate), "refused: 116");
        ada->Send(C2SChangeName::Build("Grace"));
        EXPECT_EQ(ProblemOf([&] { ada->Await(kAccountChangeNameReceived); }), "refused: 116");
    }
    EXPECT_EQ(donate(), 500);
    const MPProfile after = LogIn(*ada, "ada", adaId);
    EXPECT_EQ(after.money, money - 500);
    EXPECT_EQ(after.alias, "ada");
}

TEST_F(Storage, WhatWasDecidedIsFinishedAndAllElseForgotten) {
    const std::filesystem::path place = folder / "files";
    const auto write = [&](const char* name, std::string_view text) {
        host::WriteFile(place / name, text);
    };
    write("done", "new");
    write("cut off", "old");
    write("cut off.next", "new");
    write("removed", "old");
    write("removed.next", "");
    write("undecided", "old");
    write("undecided.next", "new");
    write("decided", R"(["cut off", "done", "removed"])");

    const practice::Journal journal(place);
    EXPECT_EQ(host::ReadFile(place / "done"), "new");
    EXPECT_EQ(host::ReadFile(place / "cut off"), "new");
    EXPECT_EQ(host::ReadFile(place / "removed"), std::nullopt);
    EXPECT_EQ(host::ReadFile(place / "undecided"), "old");
    EXPECT_EQ(host::ReadFile(place / "decided"), std::nullopt);
    EXPECT_NE(ProblemOf([&] { practice::Journal second(place); }), "");
}

}  // namespace
}  // namespace ruvo
