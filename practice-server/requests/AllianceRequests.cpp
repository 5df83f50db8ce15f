#include "wire/messages/AllianceRequests.h"

#include <unicode/unistr.h>

#include <algorithm>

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

const AllianceData& GetLevelData(const Alliance& alliance) {
    const auto& data = Service<StaticDataContainer>();
    return data.GetAllianceData()[data.GetLevel(alliance.exp, Def::ExpType::Alliance)];
}

bool HasRoom(const Alliance& alliance) {
    return std::ssize(alliance.Members()) < GetLevelData(alliance).member;
}

// The functions below collect data for clients. Lists omit members whose accounts are corrupt.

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
    const Account* const leader = server.accounts.Find(alliance.GetLeaderId());
    info.owner = leader ? leader->profile.alias : "";
    info.inivitationMode = static_cast<int32_t>(alliance.mode);
    info.exp = alliance.exp;
    info.intro = alliance.intro;
    info.membercount = static_cast<int32_t>(alliance.Members().size());
    info.trophies = Trophies(server, alliance);
    info.badge = alliance.badge;
    return info;
}

MPAllianceProfileMemberStruct MakeMemberProfile(const PracticeServer& server, const std::string& id,
                                                const Alliance& alliance) {
    const Account& account = server.GetAccount(id);
    const MPFriendStruct card = MakePublicProfile(server, account, account);
    const auto found = alliance.memberships.find(id);
    const auto membership =
        found == alliance.memberships.end() ? Alliance::Membership() : found->second;
    return {id,
            card.alias,
            card.petid,
            account.lastLoginTime,
            membership.role,
            membership.donatedCoins,
            card.exp,
            card.teamscore,
            card.playerTitle};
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
    for (const auto& [id, person] : alliance.memberships) {
        const Account* const account = server.accounts.Find(id);
        if (!account) continue;
        const bool isMember = alliance.GetRole(id) >= kAMember;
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
    for (const std::string& member : alliance.Members()) server.SendToPlayer(member, type, record);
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
        if (alliance.GetRole(id) < kAMember) server.SendToPlayer(id, kAllianceMemberUpdate, roles);
    }
    SendTrophies(server, alliance);
}

// Joining

/// Returns the player's alliance. Throws a `RequestError` if the player isn't in one, or if the
/// player's role is below `minRole`.
const Alliance& GetOwnAlliance(const Client& client, AllianceRole minRole = kAMember) {
    const std::string& me = client.GetAccount().Id();
    const Alliance* const alliance = client.server.alliances.FindByPlayer(me);
    if (!alliance) throw RequestError::NotInAlliance;
    if (alliance->GetRole(me) < minRole) throw RequestError::PermissionDenied;
    return *alliance;
}

Alliance& GetMutableOwnAlliance(const Client& client, AllianceRole minRole = kAMember) {
    return client.server.alliances.Change(GetOwnAlliance(client, minRole).id);
}

void CheckNotInAlliance(const Client& client) {
    if (client.server.alliances.FindByPlayer(client.GetAccount().Id()))
        throw RequestError::InvalidState;
}

void Join(Client& client, const C2SAllianceJoinRequest& request) {
    PracticeServer& server = client.server;
    const std::string& me = client.GetAccount().Id();
    CheckNotInAlliance(client);
    const Alliance* const found = server.alliances.Find(request.allianceid.value_or(""));
    if (!found || found->mode == AllianceInviteMode::kInviteModePrivate) {
        throw RequestError::AllianceClosed;
    }
    if (!HasRoom(*found)) throw RequestError::CapacityReached;
    Alliance& alliance = server.alliances.Change(found->id);
    const AllianceRole role =
        alliance.mode == AllianceInviteMode::kInviteModeAuto ? kAMember : kAInReivew;
    alliance.memberships[me] = {static_cast<int32_t>(role), 0};
    client.Send(kAllianceJoinResponse,
                MPAllianceJoinStruct{static_cast<int32_t>(role),
                                     role == kAMember ? MakeFullInfo(server, alliance)
                                                      : MakeShortInfo(server, alliance)});
    const MPAllianceUpdateMemberRoleStruct roles{{{MakeMemberProfile(server, me, alliance)}}};
    for (const std::string& member : alliance.Members()) {
        if (member != me) server.SendToPlayer(member, kAllianceMemberUpdate, roles);
    }
    if (role == kAMember) SendTrophies(server, alliance);
}

std::string ValidateText(const NullableText& text) {
    constexpr int maxLength = 500;
    const std::string repaired = RepairUtf8(text.value_or(""));
    if (Utf16Length(repaired) > maxLength) throw RequestError::InvalidText;
    return repaired;
}

std::vector<int32_t> ValidateBadge(const NullableList<int32_t>& badge) {
    if (!badge || badge->size() != static_cast<std::size_t>(Def::CoatIndex::TOTAL)) {
        throw RequestError::InvalidText;
    }
    return *badge;
}

AllianceInviteMode ValidateMode(AllianceInviteMode mode) {
    if (mode < AllianceInviteMode::kInviteModeAuto ||
        mode > AllianceInviteMode::kInviteModePrivate) {
        throw RequestError::InvalidState;
    }
    return mode;
}

void Create(Client& client, const C2SAllianceCreateRequest& request) {
    Account& me = client.GetMutableAccount();
    CheckNotInAlliance(client);
    Alliance alliance;
    alliance.id = GenerateObjectId();
    alliance.name = ValidateName(request.alias);
    alliance.intro = ValidateText(request.info);
    alliance.badge = ValidateBadge(request.badge);
    alliance.mode = ValidateMode(request.inivitationMode);
    me.Pay({.coins = Def::GetAllianceFoundingCost()});
    alliance.memberships[me.Id()] = {static_cast<int32_t>(kALeader), 0};
    const Alliance& newAlliance = client.server.alliances.Add(std::move(alliance));
    client.Send(kAllianceCreateResponse,
                MPAllianceCreateStruct{MakeFullInfo(client.server, newAlliance), me.profile.money});
}

// Viewing alliances

/// Folds the case of all letters, not only ASCII, for case-insensitive comparisons.
std::string FoldCase(const std::string& text) {
    std::string foldedText;
    icu::UnicodeString::fromUTF8(text).foldCase().toUTF8String(foldedText);
    return foldedText;
}

void SendAllianceList(Client& client, const C2SAllianceListRequest& request) {
    client.GetAccount();
    const std::string searchText = FoldCase(request.search.value_or(""));
    MPAllianceListStruct page{{{}}};
    int32_t skipCount = std::max(0, request.offset);
    for (const Alliance& alliance : client.server.alliances.All()) {
        const bool isMatch = alliance.mode == request.invitemode &&
                             FoldCase(alliance.name).find(searchText) != std::string::npos;
        if (!isMatch || skipCount-- > 0) continue;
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
        const Alliance* const mine = client.server.alliances.FindByPlayer(client.GetAccount().Id());
        const auto index =
            std::ranges::find(ranking, mine, [](const auto& entry) { return entry.second; }) -
            ranking.begin();
        first = index == std::ssize(ranking)
                    ? ranking.size()
                    : static_cast<std::size_t>(std::max<std::ptrdiff_t>(0, index - pageSize / 2));
    }
    MPAllianceRankingStruct page{{{}}, request.myrank};
    for (std::size_t i = first; i < ranking.size() && i - first < pageSize; ++i) {
        page.ranklist->push_back({GetRank(ranking, ranking[i].first, trophies),
                                  MakeShortInfo(server, *ranking[i].second)});
    }
    client.Send(kAllianceRankingResponse, page);
}

void SendOwnAlliance(Client& client, const C2SAllianceInfoRequest&) {
    client.Send(kAllianceUpdatePush,
                MPAllianceUpdatePushStruct{MakeFullInfo(client.server, GetOwnAlliance(client))});
}

// Members

/// Brings a player's eggs home from the alliance's nests. Eggs that are ready hatch.
void ReturnEggs(PracticeServer& server, const Alliance& alliance, const Account& account) {
    HatchOverdueEggs(server, account, 0);
    const auto isInAllianceNest = [](const auto& ruvo) {
        return ruvo->lastStatus == RuvoStatus::kLocateGuild;
    };
    if (std::ranges::none_of(*account.profile.ruvos, isInAllianceNest)) return;
    Account& owner = server.accounts.Change(account.Id());
    std::vector<MPRuvoStruct> returnedEggs;
    MPAllianceHatchPopStruct removedEggs{{{}}};
    for (auto& ruvo : *owner.profile.ruvos) {
        if (!isInAllianceNest(ruvo)) continue;
        ruvo->lastStatus = RuvoStatus::kLocateEgg;
        // Stores the remaining hatching time for the next nest.
        ruvo->hatchTime -= Now();
        returnedEggs.push_back(*ruvo);
        removedEggs.eggsid->push_back(ruvo->uid);
    }
    SendRuvos(server, owner, returnedEggs);
    NotifyMembers(server, alliance, kAllianceHatchPop, removedEggs);
}

/// Removes a member or an applicant. Members can leave, or be expelled by the leader. The leader
/// can't leave. Applicants can withdraw, or be rejected by leaders and co-leaders.
void Remove(Client& client, Alliance& alliance, const std::string& target) {
    PracticeServer& server = client.server;
    const std::string& me = client.GetAccount().Id();
    const AllianceRole ownRole = alliance.GetRole(me), targetRole = alliance.GetRole(target);
    const bool isMe = target == me;
    const bool isAllowed = isMe                       ? ownRole != kALeader
                           : targetRole == kAInReivew ? ownRole >= kACoLeader
                                                      : ownRole == kALeader;
    if (!isAllowed) throw RequestError::PermissionDenied;
    ReturnEggs(server, alliance, server.GetAccount(target));
    alliance.memberships.erase(target);
    SendRoles(server, alliance, {target});
}

void ChangeRole(Client& client, const C2SAllianceUpdateMemberRoleRequest& request) {
    PracticeServer& server = client.server;
    const std::string& me = client.GetAccount().Id();
    const std::string target = request.allianceProfileid.value_or("");
    const bool isRemoval = request.role == kAUnknown;
    // The player to be removed may already have left.
    const auto sendRemoval = [&] {
        client.Send(kAllianceMemberUpdate, MPAllianceUpdateMemberRoleStruct{
                                               {{MakeMemberProfile(server, target, Alliance())}}});
    };
    if (isRemoval && target == me && !server.alliances.FindByPlayer(me)) return sendRemoval();
    // Applicants can withdraw.
    Alliance& alliance = GetMutableOwnAlliance(client, target == me ? kAInReivew : kACoLeader);
    if (!server.accounts.Find(target)) throw RequestError::UnknownPlayer;
    if (!alliance.memberships.contains(target)) {
        if (!isRemoval) throw RequestError::PlayerHasLeft;
        return sendRemoval();
    }
    if (isRemoval) return Remove(client, alliance, target);

    const AllianceRole ownRole = alliance.GetRole(me), targetRole = alliance.GetRole(target);
    const bool isValidRole = request.role >= kAMember && request.role <= kALeader;
    if (target == me || !isValidRole || request.role > ownRole || targetRole > ownRole)
        throw RequestError::PermissionDenied;
    const bool isApplicant = targetRole == kAInReivew;
    if (isApplicant && request.role != kAMember) throw RequestError::PermissionDenied;
    if (isApplicant && !HasRoom(alliance)) throw RequestError::CapacityReached;
    alliance.memberships[target].role = static_cast<int32_t>(request.role);
    std::vector<std::string> changed = {target};
    if (request.role == kALeader) {
        alliance.memberships[me].role = static_cast<int32_t>(kACoLeader);
        changed.push_back(me);
    }
    SendRoles(server, alliance, changed);
    if (isApplicant) {
        server.SendToPlayer(target, kAllianceUpdatePush,
                            MPAllianceUpdatePushStruct{MakeFullInfo(server, alliance)});
    }
    if (request.role == kALeader) {
        MPAllianceInfoUpdateStruct update;
        update.allianceInfoUpdate.leadername = server.GetAccount(target).profile.alias;
        NotifyMembers(server, alliance, kAllianceInfoUpdate, update);
    }
}

void Dismiss(Client& client, const C2SAllianceDismissRequest&) {
    PracticeServer& server = client.server;
    const Alliance alliance = GetOwnAlliance(client, kALeader);
    server.alliances.Remove(alliance.id);
    server.chat.DeleteMessages(alliance.id);
    Alliance emptyAlliance;
    for (const auto& [id, person] : alliance.memberships) {
        const Account* const account = server.accounts.Find(id);
        if (!account) continue;
        ReturnEggs(server, emptyAlliance, *account);
        SendRoles(server, emptyAlliance, {id});
    }
}

// Member actions

void Comment(Client& client, const C2SAllianceCommentRequest& request) {
    constexpr std::size_t maxComments = 50;
    Alliance& alliance = GetMutableOwnAlliance(client);
    const std::string text = RepairUtf8(request.content.value_or(""));
    if (!IsValidMessage(text)) throw RequestError::InvalidText;
    const MPAllianceBoardCommentStruct comment{text, client.GetAccount().Id(),
                                               static_cast<int32_t>(Now())};
    alliance.comments.push_back(comment);
    if (alliance.comments.size() > maxComments) alliance.comments.erase(alliance.comments.begin());
    NotifyMembers(client.server, alliance, kAllianceCommentResponse,
                  MPAllianceCommentStruct{comment});
}

void Edit(Client& client, const C2SAllianceInfoUpdateRequest& request) {
    Alliance& alliance = GetMutableOwnAlliance(client, kALeader);
    const auto& [alias, intro, comments, badge, mode] = request.values;
    if (intro) alliance.intro = ValidateText(intro);
    if (badge) alliance.badge = ValidateBadge(badge);
    if (mode) alliance.mode = ValidateMode(*mode);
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
    Account& me = client.GetMutableAccount();
    Alliance& alliance = GetMutableOwnAlliance(client);
    const auto& data = Service<StaticDataContainer>();
    if (!data.GetAllianceSkillData().Find(request.skillid)) throw RequestError::InvalidState;
    const int32_t maxExp =
        data.GetAllianceSkillMaxLevelExp(Def::AllianceSkillType{request.skillid});
    auto skill = std::ranges::find(alliance.skills, request.skillid, &MPAllianceSkillStruct::id);
    const int32_t currentExp = skill == alliance.skills.end() ? 0 : skill->exp;
    if (request.money < 1 || request.money > maxExp - currentExp) throw RequestError::InvalidState;
    me.Pay({.coins = request.money});
    if (skill == alliance.skills.end()) {
        skill = alliance.skills.insert(alliance.skills.end(), {request.skillid, 0});
    }
    for (int32_t* const total :
         {&skill->exp, &alliance.exp, &alliance.memberships[me.Id()].donatedCoins}) {
        const int64_t sum = int64_t{*total} + request.money;
        *total = static_cast<int32_t>(std::min<int64_t>(sum, std::numeric_limits<int32_t>::max()));
    }
    NotifyMembers(server, alliance, kAllianceSkillDonateResponse,
                  MPAllianceDonateStruct{*skill, MakeMemberProfile(server, me.Id(), alliance)});
    MPAllianceInfoUpdateStruct update;
    update.allianceInfoUpdate.exp = alliance.exp;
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
    const AllianceRole role = alliance->GetRole(*profile.uuid);
    profile.allianceRole = static_cast<int32_t>(role);
    profile.allianceInfo =
        role >= kAMember ? MakeFullInfo(server, *alliance) : MakeShortInfo(server, *alliance);
}

std::span<const RequestHandler> AllianceHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<SendAllianceList>,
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
