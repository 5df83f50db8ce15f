#include "wire/messages/AllianceRequests.h"

#include <algorithm>

#include "base/LowerCase.h"
#include "base/Services.h"
#include "base/Text.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Social.h"
#include "practice-server/Fighters.h"
#include "practice-server/requests/Requests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;
using enum AllianceRole;

namespace {

constexpr std::size_t pageSize = 20;

const AllianceData& LevelRow(const Alliance& alliance) {
    const auto& data = Service<StaticDataContainer>();
    return data.GetAllianceData()[data.GetLevel(alliance.exp, Def::ExpType::Alliance)];
}

bool HasRoom(const Alliance& alliance) {
    return std::ssize(alliance.Members()) < LevelRow(alliance).member;
}

// What others see. Members whose accounts are damaged are left out.

int32_t Trophies(const PracticeServer& server, const Alliance& alliance) {
    int32_t trophies = 0;
    for (const std::string& member : alliance.Members()) {
        const Account* const account = server.accounts.Find(member);
        if (account) trophies += account->profile.trophies;
    }
    return trophies;
}

MPAllianceInfoBase Description(const PracticeServer& server, const Alliance& alliance) {
    MPAllianceInfoBase info;
    info.uid = alliance.id;
    info.alias = alliance.name;
    const Account* const leader = server.accounts.Find(alliance.Leader());
    info.owner = leader ? leader->profile.alias : "";
    info.inivitationMode = static_cast<int32_t>(alliance.mode);
    info.axp = alliance.exp;
    info.intro = alliance.intro;
    info.membercount = static_cast<int32_t>(alliance.Members().size());
    info.trophies = Trophies(server, alliance);
    info.badge = alliance.badge;
    return info;
}

MPAllianceProfileMemberStruct Person(const PracticeServer& server, const std::string& id,
                                     const Alliance& alliance) {
    const Account& account = server.FindPlayer(id);
    const MPFriendStruct card = Card(server, account, account);
    const auto found = alliance.people.find(id);
    const auto person = found == alliance.people.end() ? Alliance::Person() : found->second;
    return {
        id,       card.alias,     card.petid,      account.lastLogin, person.role, person.donated,
        card.kxp, card.teamscore, card.playerTitle};
}

AllianceInfoUnion Short(const PracticeServer& server, const Alliance& alliance) {
    MPSimpleAllianceInfoStruct info;
    static_cast<MPAllianceInfoBase&>(info) = Description(server, alliance);
    return info;
}

AllianceInfoUnion Full(const PracticeServer& server, const Alliance& alliance) {
    MPAllianceInfo info;
    static_cast<MPAllianceInfoBase&>(info) = Description(server, alliance);
    info.members.emplace();
    info.requests.emplace();
    info.eggs.emplace();
    for (const auto& [id, person] : alliance.people) {
        const Account* const account = server.accounts.Find(id);
        if (!account) continue;
        const bool isMember = alliance.RoleOf(id) >= kAMember;
        (isMember ? info.members : info.requests)->push_back(Person(server, id, alliance));
        for (const auto& ruvo : *account->profile.ruvos) {
            if (ruvo->lastStatus == RuvoStatus::kLocateGuild) {
                info.eggs->push_back(ruvo);
            }
        }
    }
    info.comments = alliance.comments;
    info.skillids = alliance.skills;
    return info;
}

template <class Record>
void TellMembers(const PracticeServer& server, const Alliance& alliance, InnerGamePacketType type,
                 const Record& record) {
    for (const std::string& member : alliance.Members()) server.Tell(member, type, record);
}

/// The sum changes with the members, and with what each of them wins or loses.
void ShowTrophies(const PracticeServer& server, const Alliance& alliance) {
    MPAllianceInfoUpdateStruct update;
    update.allianceInfoUpdate.trophies = Trophies(server, alliance);
    TellMembers(server, alliance, kAllianceInfoUpdate, update);
}

/// Tells the members, and the players themselves, what they are now.
void ShowRoles(const PracticeServer& server, const Alliance& alliance,
               const std::vector<std::string>& players) {
    MPAllianceUpdateMemberRoleStruct roles{{{}}};
    for (const std::string& id : players) {
        roles.allianceProfiles->push_back(Person(server, id, alliance));
    }
    TellMembers(server, alliance, kAllianceMemberUpdate, roles);
    for (const std::string& id : players) {
        if (alliance.RoleOf(id) < kAMember) server.Tell(id, kAllianceMemberUpdate, roles);
    }
    ShowTrophies(server, alliance);
}

// Joining

/// The alliance of which the player is a member with at least this role.
const Alliance& MyAlliance(const Client& client, AllianceRole least = kAMember) {
    const std::string& me = client.Me().Id();
    const Alliance* const alliance = client.server.alliances.FindOf(me);
    if (!alliance) throw Refusal::NoMember;
    if (alliance->RoleOf(me) < least) throw Refusal::NotAllowed;
    return *alliance;
}

Alliance& ChangeMyAlliance(const Client& client, AllianceRole least = kAMember) {
    return client.server.alliances.Change(MyAlliance(client, least).id);
}

void CheckFree(const Client& client) {
    if (client.server.alliances.FindOf(client.Me().Id())) throw Refusal::NotNow;
}

void Join(Client& client, const C2SAllianceJoinRequest& request) {
    PracticeServer& server = client.server;
    const std::string& me = client.Me().Id();
    CheckFree(client);
    const Alliance* const found = server.alliances.Find(request.allianceid.value_or(""));
    if (!found || found->mode == AllianceInviteMode::kInviteModePrivate) {
        throw Refusal::NotOpen;
    }
    if (!HasRoom(*found)) throw Refusal::NoRoom;
    Alliance& alliance = server.alliances.Change(found->id);
    const AllianceRole role =
        alliance.mode == AllianceInviteMode::kInviteModeAuto ? kAMember : kAInReivew;
    alliance.people[me] = {static_cast<int32_t>(role), 0};
    client.Send(
        kAllianceJoinResponse,
        MPAllianceJoinStruct{static_cast<int32_t>(role),
                             role == kAMember ? Full(server, alliance) : Short(server, alliance)});
    const MPAllianceUpdateMemberRoleStruct roles{{{Person(server, me, alliance)}}};
    for (const std::string& member : alliance.Members()) {
        if (member != me) server.Tell(member, kAllianceMemberUpdate, roles);
    }
    if (role == kAMember) ShowTrophies(server, alliance);
}

std::string CheckText(const NullableText& text) {
    constexpr int longest = 500;
    const std::string repaired = RepairUtf8(text.value_or(""));
    if (Utf16Length(repaired) > longest) throw Refusal::BadName;
    return repaired;
}

std::vector<int32_t> CheckBadge(const NullableList<int32_t>& badge) {
    if (!badge || badge->size() != static_cast<std::size_t>(Def::CoatIndex::TOTAL)) {
        throw Refusal::BadName;
    }
    return *badge;
}

AllianceInviteMode CheckMode(AllianceInviteMode mode) {
    if (mode < AllianceInviteMode::kInviteModeAuto ||
        mode > AllianceInviteMode::kInviteModePrivate) {
        throw Refusal::NotNow;
    }
    return mode;
}

void Found(Client& client, const C2SAllianceCreateRequest& request) {
    Account& me = client.ChangeMe();
    CheckFree(client);
    Alliance alliance;
    alliance.id = NewThingId();
    alliance.name = CheckName(request.alias);
    alliance.intro = CheckText(request.info);
    alliance.badge = CheckBadge(request.badge);
    alliance.mode = CheckMode(request.inivitationMode);
    me.Pay({.coins = Def::GetAllianceCost()});
    alliance.people[me.Id()] = {static_cast<int32_t>(kALeader), 0};
    const Alliance& founded = client.server.alliances.Add(std::move(alliance));
    client.Send(kAllianceCreateResponse,
                MPAllianceCreateStruct{Full(client.server, founded), me.profile.money});
}

// Finding

void ShowList(Client& client, const C2SAllianceListRequest& request) {
    client.Me();
    const std::string wanted = LowerCase(request.search.value_or(""));
    MPAllianceListStruct page{{{}}};
    int32_t toSkip = std::max(0, request.offset);
    for (const Alliance& alliance : client.server.alliances.All()) {
        const bool fits = alliance.mode == request.invitemode &&
                          LowerCase(alliance.name).find(wanted) != std::string::npos;
        if (!fits || toSkip-- > 0) continue;
        if (page.allianceInfos->size() >= pageSize) break;
        page.allianceInfos->push_back(Short(client.server, alliance));
    }
    client.Send(kAllianceListResponse, page);
}

void ShowAllianceRanking(Client& client, const C2SAllianceRankingRequest& request) {
    const PracticeServer& server = client.server;
    std::vector<std::pair<int32_t, const Alliance*>> ranking;
    for (const Alliance& alliance : server.alliances.All()) {
        ranking.emplace_back(Trophies(server, alliance), &alliance);
    }
    const auto trophies = [](const auto& entry) { return entry.first; };
    std::ranges::stable_sort(ranking, std::greater(), trophies);
    auto first = static_cast<std::size_t>(std::max(0, request.offset));
    if (request.myrank) {
        const Alliance* const mine = client.server.alliances.FindOf(client.Me().Id());
        const auto place =
            std::ranges::find(ranking, mine, [](const auto& entry) { return entry.second; }) -
            ranking.begin();
        first = place == std::ssize(ranking)
                    ? ranking.size()
                    : static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, place - pageSize / 2));
    }
    MPAllianceRankingStruct page{{{}}, request.myrank};
    for (std::size_t i = first; i < ranking.size() && i - first < pageSize; ++i) {
        page.ranklist->push_back(
            {RankOf(ranking, ranking[i].first, trophies), Short(server, *ranking[i].second)});
    }
    client.Send(kAllianceRankingResponse, page);
}

void ShowMine(Client& client, const C2SAllianceInfoRequest&) {
    client.Send(kAllianceUpdatePush,
                MPAllianceUpdatePushStruct{Full(client.server, MyAlliance(client))});
}

// Members

/// Eggs go home with their owner, and those that are ready hatch.
void TakeEggsHome(PracticeServer& server, const Alliance& alliance, const Account& account) {
    ClearSharedNests(server, account, 0);
    const auto isShared = [](const auto& ruvo) {
        return ruvo->lastStatus == RuvoStatus::kLocateGuild;
    };
    if (std::ranges::none_of(*account.profile.ruvos, isShared)) return;
    Account& owner = server.accounts.Change(account.Id());
    std::vector<MPRuvoStruct> home;
    MPAllianceHatchPopStruct gone{{{}}};
    for (auto& ruvo : *owner.profile.ruvos) {
        if (!isShared(ruvo)) continue;
        ruvo->lastStatus = RuvoStatus::kLocateEgg;
        // The rest, for the next nest.
        ruvo->hatchTimeStamp -= Now();
        home.push_back(*ruvo);
        gone.eggsid->push_back(ruvo->uid);
    }
    ShowRuvos(server, owner, home);
    TellMembers(server, alliance, kAllianceHatchPop, gone);
}

/// Who leaves does so alone or is sent away by the leader; applicants are turned down by whoever
/// could have accepted them.
void Remove(Client& client, Alliance& alliance, const std::string& target) {
    PracticeServer& server = client.server;
    const std::string& me = client.Me().Id();
    const AllianceRole mine = alliance.RoleOf(me), theirs = alliance.RoleOf(target);
    const bool isMe = target == me;
    const bool may = isMe                   ? mine != kALeader
                     : theirs == kAInReivew ? mine >= kACoLeader
                                            : mine == kALeader;
    if (!may) throw Refusal::NotAllowed;
    TakeEggsHome(server, alliance, server.FindPlayer(target));
    alliance.people.erase(target);
    ShowRoles(server, alliance, {target});
}

void ChangeRole(Client& client, const C2SAllianceUpdateMemberRoleRequest& request) {
    PracticeServer& server = client.server;
    const std::string& me = client.Me().Id();
    const std::string target = request.allianceProfileid.value_or("");
    const bool isRemoval = request.role == kAUnknown;
    // Who is to go may have gone a moment ago.
    const auto showGone = [&] {
        client.Send(kAllianceMemberUpdate,
                    MPAllianceUpdateMemberRoleStruct{{{Person(server, target, Alliance())}}});
    };
    if (isRemoval && target == me && !server.alliances.FindOf(me)) return showGone();
    // Applicants may take back what they asked for.
    Alliance& alliance = ChangeMyAlliance(client, target == me ? kAInReivew : kACoLeader);
    if (!server.accounts.Find(target)) throw Refusal::UnknownPlayer;
    if (!alliance.people.contains(target)) {
        if (!isRemoval) throw Refusal::HasLeft;
        return showGone();
    }
    if (isRemoval) return Remove(client, alliance, target);

    const AllianceRole mine = alliance.RoleOf(me), theirs = alliance.RoleOf(target);
    const bool isRole = request.role >= kAMember && request.role <= kALeader;
    if (target == me || !isRole || request.role > mine || theirs > mine) throw Refusal::NotAllowed;
    const bool isNew = theirs == kAInReivew;
    if (isNew && request.role != kAMember) throw Refusal::NotAllowed;
    if (isNew && !HasRoom(alliance)) throw Refusal::NoRoom;
    alliance.people[target].role = static_cast<int32_t>(request.role);
    std::vector<std::string> changed = {target};
    if (request.role == kALeader) {
        alliance.people[me].role = static_cast<int32_t>(kACoLeader);
        changed.push_back(me);
    }
    ShowRoles(server, alliance, changed);
    if (isNew) {
        server.Tell(target, kAllianceUpdatePush,
                    MPAllianceUpdatePushStruct{Full(server, alliance)});
    }
    if (request.role == kALeader) {
        MPAllianceInfoUpdateStruct update;
        update.allianceInfoUpdate.leadername = server.FindPlayer(target).profile.alias;
        TellMembers(server, alliance, kAllianceInfoUpdate, update);
    }
}

void Dismiss(Client& client, const C2SAllianceDismissRequest&) {
    PracticeServer& server = client.server;
    const Alliance alliance = MyAlliance(client, kALeader);
    server.alliances.Remove(alliance.id);
    server.chat.Forget(alliance.id);
    Alliance nobody;
    for (const auto& [id, person] : alliance.people) {
        const Account* const account = server.accounts.Find(id);
        if (!account) continue;
        TakeEggsHome(server, nobody, *account);
        ShowRoles(server, nobody, {id});
    }
}

// What members do

void Comment(Client& client, const C2SAllianceCommentRequest& request) {
    constexpr std::size_t mostComments = 50;
    Alliance& alliance = ChangeMyAlliance(client);
    const std::string text = RepairUtf8(request.content.value_or(""));
    if (!IsReadable(text)) throw Refusal::BadName;
    const MPAllianceBoardCommentStruct comment{text, client.Me().Id(), static_cast<int32_t>(Now())};
    alliance.comments.push_back(comment);
    if (alliance.comments.size() > mostComments) alliance.comments.erase(alliance.comments.begin());
    TellMembers(client.server, alliance, kAllianceCommentResponse,
                MPAllianceCommentStruct{comment});
}

void Edit(Client& client, const C2SAllianceInfoUpdateRequest& request) {
    Alliance& alliance = ChangeMyAlliance(client, kALeader);
    const auto& [alias, intro, comments, badge, mode] = request.values;
    if (intro) alliance.intro = CheckText(intro);
    if (badge) alliance.badge = CheckBadge(badge);
    if (mode) alliance.mode = CheckMode(*mode);
    MPAllianceInfoUpdateStruct update;
    if (intro) update.allianceInfoUpdate.intro = alliance.intro;
    update.allianceInfoUpdate.badge = badge;
    if (mode) update.allianceInfoUpdate.inviteMode = static_cast<int32_t>(*mode);
    TellMembers(client.server, alliance, kAllianceInfoUpdate, update);
}

/// Each coin is experience for the skill and for the alliance. Nobody gives more than the skill
/// still takes.
void Donate(Client& client, const C2SAllianceSkillDonateRequest& request) {
    const PracticeServer& server = client.server;
    Account& me = client.ChangeMe();
    Alliance& alliance = ChangeMyAlliance(client);
    const auto& data = Service<StaticDataContainer>();
    if (!data.GetAllianceSkillData().Find(request.skillid)) throw Refusal::NotNow;
    const int32_t most = data.GetAllianceSkillMaxLevelExp(Def::AllianceSkillType{request.skillid});
    auto skill = std::ranges::find(alliance.skills, request.skillid, &MPAllianceSkillStruct::id);
    const int32_t learned = skill == alliance.skills.end() ? 0 : skill->exp;
    if (request.money < 1 || request.money > most - learned) throw Refusal::NotNow;
    me.Pay({.coins = request.money});
    if (skill == alliance.skills.end()) {
        skill = alliance.skills.insert(alliance.skills.end(), {request.skillid, 0});
    }
    for (int32_t* const total : {&skill->exp, &alliance.exp, &alliance.people[me.Id()].donated}) {
        const int64_t sum = int64_t{*total} + request.money;
        *total = static_cast<int32_t>(std::min<int64_t>(sum, std::numeric_limits<int32_t>::max()));
    }
    TellMembers(server, alliance, kAllianceSkillDonateResponse,
                MPAllianceDonateStruct{*skill, Person(server, me.Id(), alliance)});
    MPAllianceInfoUpdateStruct update;
    update.allianceInfoUpdate.axp = alliance.exp;
    TellMembers(server, alliance, kAllianceInfoUpdate, update);
}

}  // namespace

void ShowAllianceAnew(const PracticeServer& server, const Account& member) {
    if (const Alliance* const alliance = server.alliances.FindOf(member.Id())) {
        TellMembers(server, *alliance, kAllianceUpdatePush,
                    MPAllianceUpdatePushStruct{Full(server, *alliance)});
    }
}

void ShowAllianceTrophies(const PracticeServer& server, const Account& member) {
    if (const Alliance* const alliance = server.alliances.FindOf(member.Id())) {
        ShowTrophies(server, *alliance);
    }
}

void ShowAlliance(const PracticeServer& server, MPProfile& profile) {
    const Alliance* const alliance = server.alliances.FindOf(*profile.uuid);
    if (!alliance) return;
    const AllianceRole role = alliance->RoleOf(*profile.uuid);
    profile.allianceRole = static_cast<int32_t>(role);
    profile.allianceInfo = role >= kAMember ? Full(server, *alliance) : Short(server, *alliance);
}

std::span<const RequestRow> AllianceRows() {
    static constexpr RequestRow rows[] = {
        rowOf<ShowList>, rowOf<Join>,    rowOf<Found>, rowOf<ShowAllianceRanking>,
        rowOf<ShowMine>, rowOf<Comment>, rowOf<Edit>,  rowOf<ChangeRole>,
        rowOf<Donate>,   rowOf<Dismiss>,
    };
    return rows;
}

}  // namespace ruvo::practice
