#include "alliance/model/AllianceManager.h"

#include <algorithm>
#include <ranges>

#include "alliance/model/AllianceMemberManager.h"
#include "alliance/model/GlobalAllianceManager.h"
#include "app/model/AnalyticsRecords.h"
#include "base/Numbers.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/AllianceAnswers.h"
#include "core/ShortCut.h"
#include "creatures/model/RuvoManager.h"
#include "definitions/LanguageMgr.h"
#include "definitions/ServerTime.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Social.h"
#include "host/device/Preferences.h"
#include "player/model/Player.h"
#include "social/model/PlayerProfileCacheDatabase.h"
#include "ui/model/PopupLink.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

using enum AllianceRole;
using enum AllianceStatus;

constexpr std::string_view commentTimeKey = "AllianceLastCommentTime";
constexpr std::string_view invitationsKey = "AllianceSeenInvitations";
/// Which alliance the player has asked to join and has not yet been welcomed to.
constexpr std::string_view askedKey = "AllianceAsked";
/// Of which one the player was a member when they last heard of it.
constexpr std::string_view memberKey = "AllianceMember";
constexpr int32_t eggLifePoints = 99;
/// The server's number for an alliance that has been dissolved or takes nobody in.
constexpr std::string_view notOpen = "120";

ClanAnalytics& Record() {
    return EngineAnalyticsManager::Instance().GetRecordingEvent<ClanAnalytics>();
}

template <class Request>
bool SendIf(bool isAllowed, const Request& request) {
    if (isAllowed) Service<ServerLink>().send(request);
    return isAllowed;
}

PopupRequest Texts(std::string_view title, std::string_view text) {
    return {.title = LanguageMgr::getText(title), .text = LanguageMgr::getText(text)};
}

}  // namespace

AllianceManager::AllianceManager(Player& player) : player(player) {}

std::shared_ptr<AllianceInfo> AllianceManager::FullInfo() const {
    return std::dynamic_pointer_cast<AllianceInfo>(currentAlliance);
}

int32_t AllianceManager::GetMaxMember() const {
    return currentAlliance ? currentAlliance->LevelRow().member : 0;
}

bool AllianceManager::IsMe(const AllianceProfile& profile) const {
    return profile.UniqueIdentitifer() == player.UniqueIdentitifer();
}

// What the player has seen

bool AllianceManager::HasNewInvitation() const {
    const auto info = FullInfo();
    return info && self.CanAcceptEnroll() &&
           std::ranges::any_of(info->invitations, [this](const auto& invitation) {
               return !seenInvitations.contains(invitation.first);
           });
}

bool AllianceManager::HasNewComment() const {
    const auto info = FullInfo();
    return info && !info->comments.empty() && info->comments.back().timestamp != lastCommentTime;
}

void AllianceManager::SetReadInvitation() {
    const auto info = FullInfo();
    if (!info) return;
    seenInvitations.clear();
    for (const auto& [uid, profile] : info->invitations) seenInvitations.insert(uid);
    SaveLocalData();
}

void AllianceManager::SetReadLastComment() {
    const auto info = FullInfo();
    if (!info) return;
    lastCommentTime = info->comments.empty()
                          ? static_cast<int32_t>(Service<ServerTime>().NowTicks())
                          : info->comments.back().timestamp;
    SaveLocalData();
}

void AllianceManager::LoadLocalData(const AllianceInfo& info) {
    const auto& preferences = Service<host::Preferences>();
    lastCommentTime = preferences.GetInt(commentTimeKey);
    seenInvitations.clear();
    const std::string seen = preferences.GetString(invitationsKey);
    for (const auto& part : seen | std::views::split(':')) {
        seenInvitations.emplace(part.begin(), part.end());
    }
    // Who comes back with a new request is new again.
    const auto isGone = [&](const std::string& uid) { return !info.invitations.Contains(uid); };
    if (std::erase_if(seenInvitations, isGone) > 0) SaveLocalData();
}

void AllianceManager::SaveLocalData() const {
    auto& preferences = Service<host::Preferences>();
    preferences.SetInt(commentTimeKey, lastCommentTime);
    preferences.SetString(invitationsKey, ShortCut::ToElementsString(seenInvitations, ":"));
    preferences.Save();
}

// Requests

void AllianceManager::RequestAllianceInfo() const {
    Service<ServerLink>().send(C2SAllianceInfoRequest::Build());
}

bool AllianceManager::JoinAlliance(const std::string& uid) const {
    Service<ServerLink>().send(C2SAllianceJoinRequest::Build(uid), [uid](const Refusal& refusal) {
        if (refusal.code == notOpen) Service<GlobalAllianceManager>().Remove(uid);
    });
    return true;
}

void AllianceManager::JoinAlliance(const SimpleAllianceInfo& alliance) {
    if (alliance.MemberCount() == alliance.LevelRow().member) {
        Tell("home/alliance/title", LanguageMgr::getText("server/log/alliance/full"));
    } else {
        askedAlliance = std::make_shared<SimpleAllianceInfo>(alliance);
        JoinAlliance(alliance.uid);
    }
}

void AllianceManager::CreateAlliance(const std::string& alias, const std::string& intro,
                                     AllianceInviteMode mode, const AllianceBadge& badge) const {
    Service<ServerLink>().send(
        C2SAllianceCreateRequest::Build(alias, mode, {badge.begin(), badge.end()}, intro));
}

bool AllianceManager::Donate(int32_t skillid, int32_t coins) {
    const bool isSent =
        self.CanDonate() &&
        Service<ServerLink>().send(C2SAllianceSkillDonateRequest::Build(skillid, coins));
    if (!isSent) return false;
    donated = coins;
    Record().AddSkillData(skillid, coins);
    return true;
}

bool AllianceManager::Comment(const std::string& content) const {
    if (!self.CanComment()) return false;
    Record().OnSendMsg();
    return SendIf(true, C2SAllianceCommentRequest::Build(content));
}

bool AllianceManager::Hatch(const std::string& ruvoUID) const {
    const auto info = FullInfo();
    const bool hasPlace = info && std::ssize(info->eggs) < info->LevelRow().hatch;
    if (!hasPlace || !self.CanHatch()) return false;
    Record().AddHatchData(ruvoUID);
    return SendIf(true, C2SHatchEgg::Build(ruvoUID, Def::HatchNestType::Guild));
}

bool AllianceManager::GetHatchRuvo(const std::string& uid) const {
    return SendIf(self.CanHatch() && player.Ruvos().hasRuvo(uid), C2SRuvoStatusUpdate::Build(uid));
}

bool AllianceManager::SendRole(const std::string& uid, ruvo::AllianceRole role) const {
    return SendIf(true, C2SAllianceUpdateMemberRoleRequest::Build(uid, role));
}

bool AllianceManager::AcceptEnroll(const std::string& uid) const {
    return self.CanAcceptEnroll() && SendRole(uid, kAMember);
}

bool AllianceManager::RejectEnroll(const std::string& uid) const {
    return self.CanAcceptEnroll() && SendRole(uid, kAUnknown);
}

bool AllianceManager::UpgradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const {
    return self.CanUpgradeMember(GetAllianceAgent(target.Role())) &&
           SendRole(target.UniqueIdentitifer(), role);
}

bool AllianceManager::DowngradeMember(const AllianceProfile& target,
                                      ruvo::AllianceRole role) const {
    return self.CanDowngradeMember(GetAllianceAgent(target.Role())) &&
           SendRole(target.UniqueIdentitifer(), role);
}

bool AllianceManager::ExileMember(const AllianceProfile& target) const {
    return self.CanKickMember(GetAllianceAgent(target.Role())) &&
           SendRole(target.UniqueIdentitifer(), kAUnknown);
}

bool AllianceManager::ChangeAllianceInfoUpdate(
    const std::string& intro, const AllianceBadge& icon, AllianceInviteMode mode,
    std::function<void(const Refusal&)> whenRefused) const {
    using Flags = Def::AllianceInfoUpdateFlags;
    std::map<Flags, C2SAllianceInfoUpdateRequest::Value> changes;
    if (self.CanChangeInviteMode()) changes[Flags::inviteMode] = mode;
    if (self.CanChangeIntro()) changes[Flags::intro] = intro;
    if (self.CanChangeIcon()) changes[Flags::icon] = std::vector<int32_t>(icon.begin(), icon.end());
    return self.Role() == kALeader &&
           Service<ServerLink>().send(C2SAllianceInfoUpdateRequest::Build(changes),
                                      std::move(whenRefused));
}

bool AllianceManager::QuitAlliance() {
    return self.CanQuitAlliance() &&
           Leave(ActionStatus::Quit,
                 C2SAllianceUpdateMemberRoleRequest::Build(player.UniqueIdentitifer(), kAUnknown));
}

bool AllianceManager::DismissAlliance() {
    return self.CanDimissAlliance() &&
           Leave(ActionStatus::Dismiss, C2SAllianceDismissRequest::Build());
}

template <class Request>
bool AllianceManager::Leave(ActionStatus how, const Request& request) {
    const bool isSent = Service<ServerLink>().send(request, *this, [this](const Refusal& refusal) {
        localStatus = ActionStatus::None;
        // The server may have done it, and the player needs no word of it at the next login.
        if (refusal.isLineLost) SetParted();
    });
    if (isSent) localStatus = how;
    return isSent;
}

void AllianceManager::Quit() {
    PopupRequest question;
    switch (currentRole) {
        case kAMember:
        case kACoLeader:
            QuitAlliance();
            return;
        case kAInReivew:
            question = Texts("alliance/cancelJoin/title", "alliance/cancelJoin/disc");
            // The card of another one may be open.
            if (currentAlliance) question.text = currentAlliance->alias + "\n" + question.text;
            question.rsc = "AllianceCommonHUD";
            question.onYes = [this] {
                // The alliance may have taken the player in meanwhile.
                if (currentRole == kAInReivew) QuitAlliance();
            };
            break;
        case kALeader:
            question = Texts("alliance/confirmDimiss/title", "alliance/confirmDimiss/disc");
            question.data = {{PopupRequest::kIsDanger, true}};
            question.onYes = [this] { DismissAlliance(); };
            break;
        default:
            return;
    }
    question.kind = PopupRequest::Kind::Question;
    Service<PopupLink>().show(question);
}

// What the server tells

void AllianceManager::SetSelfAllianceRole(ruvo::AllianceRole role) {
    currentRole = role;
    self = GetAllianceAgent(role);
}

void AllianceManager::SetAlliance(std::shared_ptr<SimpleAllianceInfo> alliance) {
    const auto before = FullInfo(), info = std::dynamic_pointer_cast<AllianceInfo>(alliance);
    // Only the ranking tells the place.
    if (before && info && before->uid == info->uid) info->rank = before->rank;
    // It may have been on its way while the player left.
    if (info && !IsMember() && !info->member.Contains(player.UniqueIdentitifer())) return;
    currentAlliance = std::move(alliance);
    if (!currentAlliance) return;
    if (!info) return Remember(askedKey, currentAlliance->uid);
    Service<AllianceMemberManager>().SetAllianceMember(info);
    if (const ProfilePtr* me = info->member.Find(player.UniqueIdentitifer())) {
        UpdateMemberRole(ProfilePtr(*me));
    }
    // The list may say that the player is no member at all.
    if (!currentAlliance) return;
    LoadLocalData(*info);
    Remember(memberKey, info->uid);
    // It may have taken the player in while they were away, which nobody hears at the login.
    const bool isNew = !before || before->uid != info->uid ||
                       Service<host::Preferences>().GetString(askedKey) == info->uid;
    OnAllianceStatusChanged(kAllianceStatusJoined, isNew ? kAUnknown : currentRole);
}

void AllianceManager::Remember(std::string_view key, const std::string& uid) {
    auto& preferences = Service<host::Preferences>();
    if (preferences.GetString(key) == uid) return;
    preferences.SetString(key, uid);
    preferences.Save();
}

void AllianceManager::SetWelcomed() {
    Remember(askedKey, "");
}

bool AllianceManager::SetParted() {
    const bool isNews = !Service<host::Preferences>().GetString(memberKey).empty();
    Remember(memberKey, "");
    return isNews;
}

AllianceStatus AllianceManager::StatusOf(ruvo::AllianceRole newRole) const {
    switch (newRole) {
        case kAMember:
        case kACoLeader:
        case kALeader:
            if (!IsMember()) return kAllianceStatusUnknown;
            return newRole > currentRole ? kAllianceStatusJobUpgrade : kAllianceStatusJobDowngrade;
        case kAInReivew:
            return kAllianceStatusEnrolled;
        case kAUnknown:
            if (localStatus == ActionStatus::Quit) return kAllianceStatusQuit;
            if (currentRole == kAInReivew) return kAllianceStatusRejected;
            return localStatus == ActionStatus::Dismiss ? kAllianceStatusDismiss
                                                        : kAllianceStatusKicked;
    }
    return kAllianceStatusUnknown;
}

void AllianceManager::UpdateSelfRole(ruvo::AllianceRole role) {
    if (role == currentRole) return;
    const AllianceStatus status = StatusOf(role);
    const ruvo::AllianceRole before = currentRole;
    if (role == kAUnknown) currentAlliance = nullptr;
    // The role may come before the alliance, or alone.
    if (role == kAInReivew && !currentAlliance) SetAlliance(std::exchange(askedAlliance, nullptr));
    // Who has left knows it, wherever they are by now.
    if (status == kAllianceStatusQuit || status == kAllianceStatusDismiss) SetParted();
    SetSelfAllianceRole(role);
    localStatus = ActionStatus::None;
    // Whoever is taken in may hear no more than that, and needs the alliance's skills in battles.
    if (IsMember() && !FullInfo()) {
        Service<ServerLink>().SendUnseen(C2SAllianceInfoRequest::Build());
    }
    // All members stand alike.
    if (std::min(role, kAMember) != std::min(before, kAMember)) OnStandingChanged();
    if (status != kAllianceStatusUnknown) OnAllianceStatusChanged(status, before);
}

void AllianceManager::UpdateMembers(const std::vector<ProfilePtr>& profiles) {
    for (const ProfilePtr& profile : profiles) UpdateMemberRole(profile);
    Service<PlayerProfileCacheDatabase>().add({profiles.begin(), profiles.end()});
}

void AllianceManager::UpdateMemberRole(const ProfilePtr& profile) {
    if (IsMe(*profile)) UpdateSelfRole(profile->Role());
    const auto info = FullInfo();
    if (!info) return;
    const ProfilePtr* known = info->member.Find(profile->UniqueIdentitifer());
    if (!known) {
        EnrolUser(*info, profile);
    } else if (profile->Role() != kAUnknown) {
        (*known)->SetRole(profile->Role());
    } else {
        const ProfilePtr removed = *known;
        info->member.Remove(profile->UniqueIdentitifer());
        OnAllianceMemberChanged(*removed, MemberUpdate::Exile);
    }
    OnAllianceMemberRoleChanged(*profile);
}

void AllianceManager::EnrolUser(AllianceInfo& info, const ProfilePtr& profile) {
    const std::string& uid = profile->UniqueIdentitifer();
    if (profile->Role() == kAInReivew) {
        info.invitations.Add(uid, profile);
    } else {
        if (profile->Role() != kAUnknown) info.member.Add(uid, profile);
        info.invitations.Remove(uid);
        if (seenInvitations.erase(uid) > 0) SaveLocalData();
    }
    OnAllianceMemberChanged(*profile, MemberUpdate::Enrol);
}

void AllianceManager::UpdateMemberTotalDonate(const AllianceProfile& profile) {
    const auto info = FullInfo();
    if (!info) return;
    if (const ProfilePtr* known = info->member.Find(profile.UniqueIdentitifer())) {
        (*known)->SetTotalDonate(profile.TotalDonate());
    }
    if (IsMe(profile) && donated > 0) player.updateMoney(-std::exchange(donated, 0));
    OnAllianceMemberRoleChanged(profile);
}

void AllianceManager::UpdateAllianceInfo(const S2CAllianceInfoUpdate& update) {
    if (!currentAlliance) return;
    SimpleAllianceInfo& info = *currentAlliance;
    if (update.icons) info.icon = *update.icons;
    if (update.intro) info.intro = *update.intro;
    if (update.leadername && !update.leadername->empty()) info.owner = *update.leadername;
    info.axp = update.axp.value_or(info.axp);
    info.trophies = update.trophies.value_or(info.trophies);
    info.enrollMode = update.inviteMode.value_or(info.enrollMode);
    if (FullInfo()) OnAllianceInfoChanged({InfoUpdate::Detail});
}

void AllianceManager::UpdateComment(const AllianceBoardComment& comment) {
    const auto info = FullInfo();
    if (!info) return;
    info->comments.push_back(comment);
    OnAllianceInfoChanged({InfoUpdate::Comment});
}

void AllianceManager::UpdateSkill(const AllianceSkill& skill) {
    const auto info = FullInfo();
    if (!info) return;
    AlianceSkillUpgradeDelta delta{.skillid = skill.id};
    if (AllianceSkill* const known = info->skills.Find(skill.id)) {
        delta.orginalExp = known->exp;
        delta.deltaExp = Difference(skill.exp, known->exp);
        known->exp = skill.exp;
    } else {
        info->skills.Add(skill.id, skill);
    }
    OnAllianceInfoChanged({.status = InfoUpdate::Skill, .skill = delta});
}

void AllianceManager::UpdateRank(const std::vector<std::shared_ptr<SimpleAllianceInfo>>& ranking) {
    if (!currentAlliance || !IsMember()) return;
    for (const auto& ranked : ranking) {
        if (ranked->uid != currentAlliance->uid) continue;
        currentAlliance->rank = ranked->rank;
        return;
    }
}

void AllianceManager::HatchUpdate(const RuvoList& eggs) {
    const auto info = FullInfo();
    if (!info) return;
    for (const auto& egg : eggs) {
        if (const auto known = info->GetEgg(egg->UID())) {
            RuvoValues values = egg->Values();
            values.lifePoint = values.maxLifePoint = eggLifePoints;
            known->UpdateRuvo(std::move(values));
        } else {
            info->eggs.push_back(egg);
        }
        OnAllianceInfoChanged({InfoUpdate::Egg});
    }
}

void AllianceManager::HatchPop(const std::vector<std::string>& uids) {
    const auto info = FullInfo();
    if (!info) return;
    for (const std::string& uid : uids) {
        const auto egg = std::ranges::find(info->eggs, uid, &Ruvo::UID);
        if (egg != info->eggs.end()) info->eggs.erase(egg);
    }
    OnAllianceInfoChanged({.status = InfoUpdate::Egg, .popEggs = uids});
}

}  // namespace ruvo
