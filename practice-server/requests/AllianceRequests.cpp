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

const AllianceData& LevelData(const Alliance& alliance) {
    const auto& data = Service<StaticDataContainer>();
    return data.GetAllianceData()[data.GetLevel(alliance.exp, Def::ExpType::Alliance)];
}

bool HasRoom(const Alliance& alliance) {
    return std::ssize(alliance.Members()) < LevelData(alliance).member;
}

// Data for clients. Members whose accounts are damaged are left out.

int32_t Trophies(const PracticeServer& server, const Alliance& alliance) {
    int32_t trophies = 0;
    for (const std::string& member : alliance.Members()) {
        const Account* const account = server.accounts.Find(member);
        if (account) trophies += account->profile.trophies;
    }
    return trophies;
}

MPAllianceInfoBase MakeBaseInfo(const PracticeServer& server, const Alliance& alliance) {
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

MPAllianceProfileMemberStruct MakeMemberProfile(const PracticeServer& server, const std::string& id,
                                                const Alliance& alliance) {
    const Account& account = server.GetPlayer(id);
    const MPFriendStruct card = MakePublicProfile(server, account, account);
    const auto found = alliance.people.find(id);
    const auto person = found == alliance.people.end() ? Alliance::Person() : found->second;
    return {
        id,       card.alias,     card.petid,      account.lastLogin, person.role, person.donated,
        card.kxp, card.teamscore, card.playerTitle};
}

AllianceInfoUnion MakeShortInfo(const PracticeServer& server, const Alliance& alliance) {
    MPSimpleAllianceInfoStruct info;
    static_cast<MPAllianceInfoBase&>(info) = MakeBaseInfo(server, alliance);
    return info;
}

AllianceInfoUnion MakeFullInfo(const PracticeServer& server, const Alliance& alliance) {
    MPAllianceInfo info;
    static_cast<MPAllianceInfoBase&>(info) = MakeBaseInfo(server, alliance);
    info.members.emplace();
    info.requests.emplace();
    info.eggs.emplace();
    for (const auto& [id, person] : alliance.people) {
        const Account* const account = server.accounts.Find(id);
        if (!account) continue;
        const bool isMember = alliance.RoleOf(id) >= kAMember;
        (isMember ? info.members : info.requests)
            ->push_back(MakeMemberProfile(server, id, alliance));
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
void NotifyMembers(const PracticeServer& server, const Alliance& alliance, InnerGamePacketType type,
                   const Record& record) {
    for (const std::string& member : alliance.Members()) server.SendTo(member, type, record);
}

/// Sends the alliance's total trophies to all members.
void SendTrophies(const PracticeServer& server, const Alliance& alliance) {
    MPAllianceInfoUpdateStruct update;
    update.allianceInfoUpdate.trophies = Trophies(server, alliance);
    NotifyMembers(server, alliance, kAllianceInfoUpdate, update);
}

/// Sends the players' current roles to all members, and to the players themselves.
void SendRoles(const PracticeServer& server, const Alliance& alliance,
               const std::vector<std::string>& players) {
    MPAllianceUpdateMemberRoleStruct roles{{{}}};
    for (const std::string& id : players) {
        roles.allianceProfiles->push_back(MakeMemberProfile(server, id, alliance));
    }
    NotifyMembers(server, alliance, kAllianceMemberUpdate, roles);
    for (const std::string& id : players) {
        if (alliance.RoleOf(id) < kAMember) server.SendTo(id, kAllianceMemberUpdate, roles);
    }
    SendTrophies(server, alliance);
}

// Joining

/// Returns the player's alliance. Throws a `RequestError` if the player isn't in one, or if the
/// player's role is below `least`.
const Alliance& OwnAlliance(const Client& client, AllianceRole least = kAMember) {
    const std::string& me = client.Me().Id();
    const Alliance* const alliance = client.server.alliances.FindByPlayer(me);
    if (!alliance) throw RequestError::NoMember;
    if (alliance->RoleOf(me) < least) throw RequestError::NotAllowed;
    return *alliance;
}

Alliance& MutableOwnAlliance(const Client& client, AllianceRole least = kAMember) {
    return client.server.alliances.Change(OwnAlliance(client, least).id);
}

void CheckNotInAlliance(const Client& client) {
    if (client.server.alliances.FindByPlayer(client.Me().Id())) throw RequestError::NotNow;
}

void Join(Client& client, const C2SAllianceJoinRequest& request) {
    PracticeServer& server = client.server;
    const std::string& me = client.Me().Id();
    CheckNotInAlliance(client);
    const Alliance* const found = server.alliances.Find(request.allianceid.value_or(""));
    if (!found || found->mode == AllianceInviteMode::kInviteModePrivate) {
        throw RequestError::NotOpen;
    }
    if (!HasRoom(*found)) throw RequestError::NoRoom;
    Alliance& alliance = server.alliances.Change(found->id);
    const AllianceRole role =
        alliance.mode == AllianceInviteMode::kInviteModeAuto ? kAMember : kAInReivew;
    alliance.people[me] = {static_cast<int32_t>(role), 0};
    client.Send(kAllianceJoinResponse,
                MPAllianceJoinStruct{static_cast<int32_t>(role),
                                     role == kAMember ? MakeFullInfo(server, alliance)
                                                      : MakeShortInfo(server, alliance)});
    const MPAllianceUpdateMemberRoleStruct roles{{{MakeMemberProfile(server, me, alliance)}}};
    for (const std::string& member : alliance.Members()) {
        if (member != me) server.SendTo(member, kAllianceMemberUpdate, roles);
    }
    if (role == kAMember) SendTrophies(server, alliance);
}

std::string CheckText(const NullableText& text) {
    constexpr int longest = 500;
    const std::string repaired = RepairUtf8(text.value_or(""));
    if (Utf16Length(repaired) > longest) throw RequestError::BadName;
    return repaired;
}

std::vector<int32_t> CheckBadge(const NullableList<int32_t>& badge) {
    if (!badge || badge->size() != static_cast<std::size_t>(Def::CoatIndex::TOTAL)) {
        throw RequestError::BadName;
    }
    return *badge;
}

AllianceInviteMode CheckMode(AllianceInviteMode mode) {
    if (mode < AllianceInviteMode::kInviteModeAuto ||
        mode > AllianceInviteMode::kInviteModePrivate) {
        throw RequestError::NotNow;
    }
    return mode;
}

void Create(Client& client, const C2SAllianceCreateRequest& request) {
    Account& me = client.MutableMe();
    CheckNotInAlliance(client);
    Alliance alliance;
    alliance.id = NewObjectId();
    alliance.name = CheckName(request.alias);
    alliance.intro = CheckText(request.info);
    alliance.badge = CheckBadge(request.badge);
    alliance.mode = CheckMode(request.inivitationMode);
    me.Pay({.coins = Def::GetAllianceCost()});
    alliance.people[me.Id()] = {static_cast<int32_t>(kALeader), 0};
    const Alliance& founded = client.server.alliances.Add(std::move(alliance));
    client.Send(kAllianceCreateResponse,
                MPAllianceCreateStruct{MakeFullInfo(client.server, founded), me.profile.money});
}

// Viewing alliances

void SendList(Client& client, const C2SAllianceListRequest& request) {
    client.Me();
    const std::string wanted = ToLowerCase(request.search.value_or(""));
    MPAllianceListStruct page{{{}}};
    int32_t toSkip = std::max(0, request.offset);
    for (const Alliance& alliance : client.server.alliances.All()) {
        const bool fits = alliance.mode == request.invitemode &&
                          ToLowerCase(alliance.name).find(wanted) != std::string::npos;
        if (!fits || toSkip-- > 0) continue;
        if (page.allianceInfos->size() >= pageSize) break;
        page.allianceInfos->push_back(MakeShortInfo(client.server, alliance));
    }
    client.Send(kAllianceListResponse, page);
}

void SendAllianceRanking(Client& client, const C2SAllianceRankingRequest& request) {
    const PracticeServer& server = client.server;
    std::vector<std::pair<int32_t, const Alliance*>> ranking;
    for (const Alliance& alliance : server.alliances.All()) {
        ranking.emplace_back(Trophies(server, alliance), &alliance);
    }
    const auto trophies = [](const auto& entry) { return entry.first; };
    std::ranges::stable_sort(ranking, std::greater(), trophies);
    auto first = static_cast<std::size_t>(std::max(0, request.offset));
    if (request.myrank) {
        const Alliance* const mine = client.server.alliances.FindByPlayer(client.Me().Id());
        const auto place =
            std::ranges::find(ranking, mine, [](const auto& entry) { return entry.second; }) -
            ranking.begin();
        first = place == std::ssize(ranking)
                    ? ranking.size()
                    : static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, place - pageSize / 2));
    }
    MPAllianceRankingStruct page{{{}}, request.myrank};
    for (std::size_t i = first; i < ranking.size() && i - first < pageSize; ++i) {
        page.ranklist->push_back({RankOf(ranking, ranking[i].first, trophies),
                                  MakeShortInfo(server, *ranking[i].second)});
    }
    client.Send(kAllianceRankingResponse, page);
}

void SendOwnAlliance(Client& client, const C2SAllianceInfoRequest&) {
    client.Send(kAllianceUpdatePush,
                MPAllianceUpdatePushStruct{MakeFullInfo(client.server, OwnAlliance(client))});
}

// Members

/// Brings a player's eggs home from the alliance's nests. Eggs that are ready hatch.
void ReturnEggs(PracticeServer& server, const Alliance& alliance, const Account& account) {
    HatchOverdueEggs(server, account, 0);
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
        // Stores the remaining hatching time for the next nest.
        ruvo->hatchTimeStamp -= Now();
        home.push_back(*ruvo);
        gone.eggsid->push_back(ruvo->uid);
    }
    SendRuvos(server, owner, home);
    NotifyMembers(server, alliance, kAllianceHatchPop, gone);
}

/// Removes a member or an applicant. Members can leave, or be expelled by the leader. Applicants
/// can withdraw, or be rejected by leaders and co-leaders.
void Remove(Client& client, Alliance& alliance, const std::string& target) {
    PracticeServer& server = client.server;
    const std::string& me = client.Me().Id();
    const AllianceRole mine = alliance.RoleOf(me), theirs = alliance.RoleOf(target);
    const bool isMe = target == me;
    const bool may = isMe                   ? mine != kALeader
                     : theirs == kAInReivew ? mine >= kACoLeader
                                            : mine == kALeader;
    if (!may) throw RequestError::NotAllowed;
    ReturnEggs(server, alliance, server.GetPlayer(target));
    alliance.people.erase(target);
    SendRoles(server, alliance, {target});
}

void ChangeRole(Client& client, const C2SAllianceUpdateMemberRoleRequest& request) {
    PracticeServer& server = client.server;
    const std::string& me = client.Me().Id();
    const std::string target = request.allianceProfileid.value_or("");
    const bool isRemoval = request.role == kAUnknown;
    // The player to be removed may already have left.
    const auto showGone = [&] {
        client.Send(kAllianceMemberUpdate, MPAllianceUpdateMemberRoleStruct{
                                               {{MakeMemberProfile(server, target, Alliance())}}});
    };
    if (isRemoval && target == me && !server.alliances.FindByPlayer(me)) return showGone();
    // Applicants can withdraw.
    Alliance& alliance = MutableOwnAlliance(client, target == me ? kAInReivew : kACoLeader);
    if (!server.accounts.Find(target)) throw RequestError::UnknownPlayer;
    if (!alliance.people.contains(target)) {
        if (!isRemoval) throw RequestError::HasLeft;
        return showGone();
    }
    if (isRemoval) return Remove(client, alliance, target);

    const AllianceRole mine = alliance.RoleOf(me), theirs = alliance.RoleOf(target);
    const bool isRole = request.role >= kAMember && request.role <= kALeader;
    if (target == me || !isRole || request.role > mine || theirs > mine)
        throw RequestError::NotAllowed;
    const bool isNew = theirs == kAInReivew;
    if (isNew && request.role != kAMember) throw RequestError::NotAllowed;
    if (isNew && !HasRoom(alliance)) throw RequestError::NoRoom;
    alliance.people[target].role = static_cast<int32_t>(request.role);
    std::vector<std::string> changed = {target};
    if (request.role == kALeader) {
        alliance.people[me].role = static_cast<int32_t>(kACoLeader);
        changed.push_back(me);
    }
    SendRoles(server, alliance, changed);
    if (isNew) {
        server.SendTo(target, kAllianceUpdatePush,
                      MPAllianceUpdatePushStruct{MakeFullInfo(server, alliance)});
    }
    if (request.role == kALeader) {
        MPAllianceInfoUpdateStruct update;
        update.allianceInfoUpdate.leadername = server.GetPlayer(target).profile.alias;
        NotifyMembers(server, alliance, kAllianceInfoUpdate, update);
    }
}

void Dismiss(Client& client, const C2SAllianceDismissRequest&) {
    PracticeServer& server = client.server;
    const Alliance alliance = OwnAlliance(client, kALeader);
    server.alliances.Remove(alliance.id);
    server.chat.DeleteMessages(alliance.id);
    Alliance nobody;
    for (const auto& [id, person] : alliance.people) {
        const Account* const account = server.accounts.Find(id);
        if (!account) continue;
        ReturnEggs(server, nobody, *account);
        SendRoles(server, nobody, {id});
    }
}

// Member actions

void Comment(Client& client, const C2SAllianceCommentRequest& request) {
    constexpr std::size_t maxComments = 50;
    Alliance& alliance = MutableOwnAlliance(client);
    const std::string text = RepairUtf8(request.content.value_or(""));
    if (!IsValidMessage(text)) throw RequestError::BadName;
    const MPAllianceBoardCommentStruct comment{text, client.Me().Id(), static_cast<int32_t>(Now())};
    alliance.comments.push_back(comment);
    if (alliance.comments.size() > maxComments) alliance.comments.erase(alliance.comments.begin());
    NotifyMembers(client.server, alliance, kAllianceCommentResponse,
                  MPAllianceCommentStruct{comment});
}

void Edit(Client& client, const C2SAllianceInfoUpdateRequest& request) {
    Alliance& alliance = MutableOwnAlliance(client, kALeader);
    const auto& [alias, intro, comments, badge, mode] = request.values;
    if (intro) alliance.intro = CheckText(intro);
    if (badge) alliance.badge = CheckBadge(badge);
    if (mode) alliance.mode = CheckMode(*mode);
    MPAllianceInfoUpdateStruct update;
    if (intro) update.allianceInfoUpdate.intro = alliance.intro;
    update.allianceInfoUpdate.badge = badge;
    if (mode) update.allianceInfoUpdate.inviteMode = static_cast<int32_t>(*mode);
    NotifyMembers(client.server, alliance, kAllianceInfoUpdate, update);
}

/// Donates coins to a skill. Each coin adds a point of experience to the skill and to the alliance.
/// Throws a `RequestError` if the skill would exceed its maximum.
void Donate(Client& client, const C2SAllianceSkillDonateRequest& request) {
    const PracticeServer& server = client.server;
    Account& me = client.MutableMe();
    Alliance& alliance = MutableOwnAlliance(client);
    const auto& data = Service<StaticDataContainer>();
    if (!data.GetAllianceSkillData().Find(request.skillid)) throw RequestError::NotNow;
    const int32_t most = data.GetAllianceSkillMaxLevelExp(Def::AllianceSkillType{request.skillid});
    auto skill = std::ranges::find(alliance.skills, request.skillid, &MPAllianceSkillStruct::id);
    const int32_t learned = skill == alliance.skills.end() ? 0 : skill->exp;
    if (request.money < 1 || request.money > most - learned) throw RequestError::NotNow;
    me.Pay({.coins = request.money});
    if (skill == alliance.skills.end()) {
        skill = alliance.skills.insert(alliance.skills.end(), {request.skillid, 0});
    }
    for (int32_t* const total : {&skill->exp, &alliance.exp, &alliance.people[me.Id()].donated}) {
        const int64_t sum = int64_t{*total} + request.money;
        *total = static_cast<int32_t>(std::min<int64_t>(sum, std::numeric_limits<int32_t>::max()));
    }
    NotifyMembers(server, alliance, kAllianceSkillDonateResponse,
                  MPAllianceDonateStruct{*skill, MakeMemberProfile(server, me.Id(), alliance)});
    MPAllianceInfoUpdateStruct update;
    update.allianceInfoUpdate.axp = alliance.exp;
    NotifyMembers(server, alliance, kAllianceInfoUpdate, update);
}

}  // namespace

void SendAlliance(const PracticeServer& server, const Account& member) {
    if (const Alliance* const alliance = server.alliances.FindByPlayer(member.Id())) {
        NotifyMembers(server, *alliance, kAllianceUpdatePush,
                      MPAllianceUpdatePushStruct{MakeFullInfo(server, *alliance)});
    }
}

void SendAllianceTrophies(const PracticeServer& server, const Account& member) {
    if (const Alliance* const alliance = server.alliances.FindByPlayer(member.Id())) {
        SendTrophies(server, *alliance);
    }
}

void AddAlliance(const PracticeServer& server, MPProfile& profile) {
    const Alliance* const alliance = server.alliances.FindByPlayer(*profile.uuid);
    if (!alliance) return;
    const AllianceRole role = alliance->RoleOf(*profile.uuid);
    profile.allianceRole = static_cast<int32_t>(role);
    profile.allianceInfo =
        role >= kAMember ? MakeFullInfo(server, *alliance) : MakeShortInfo(server, *alliance);
}

std::span<const RequestHandler> AllianceHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<SendList>,
        handlerFor<Join>,
        handlerFor<Create>,
        handlerFor<SendAllianceRanking>,
        handlerFor<SendOwnAlliance>,
        handlerFor<Comment>,
        handlerFor<Edit>,
        handlerFor<ChangeRole>,
        handlerFor<Donate>,
        handlerFor<Dismiss>,
    };
    return handlers;
}

}  // namespace ruvo::practice
