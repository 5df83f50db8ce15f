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
#include "ui/model/PopupPresenter.h"
#include "wire/messages/AllianceRequests.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo {

namespace {

using enum AllianceRole;
using enum AllianceStatus;

constexpr std::string_view commentTimeKey = "AllianceLastCommentTime";
constexpr std::string_view seenInvitationsKey = "AllianceSeenInvitations";
/// Preferences key for the UID of the alliance that the player has applied to join. Cleared once
/// the player has seen its welcome message.
constexpr std::string_view requestedAllianceKey = "AllianceAsked";
/// Preferences key for the UID of the player's last alliance. Cleared once the player knows that
/// the membership has ended.
constexpr std::string_view lastAllianceKey = "AllianceMember";
constexpr int32_t eggLifePoints = 99;
/// The server's error code for an alliance that is closed or has been disbanded.
constexpr std::string_view allianceClosedError = "120";

ClanAnalytics& GetClanAnalytics() {
    return EngineAnalyticsManager::Instance().GetRecordingEvent<ClanAnalytics>();
}

template <class Request>
bool SendIfAllowed(bool isAllowed, const Request& request) {
    if (isAllowed) Service<ServerLink>().send(request);
    return isAllowed;
}

PopupRequest CreatePopupRequest(std::string_view title, std::string_view text) {
    return {.title = LanguageMgr::getText(title), .text = LanguageMgr::getText(text)};
}

}  // namespace

AllianceManager::AllianceManager(Player& player) : player(player) {}

std::shared_ptr<AllianceInfo> AllianceManager::GetFullInfo() const {
    return std::dynamic_pointer_cast<AllianceInfo>(currentAlliance);
}

int32_t AllianceManager::GetMaxMember() const {
    return currentAlliance ? currentAlliance->GetLevelData().member : 0;
}

bool AllianceManager::IsLocalPlayer(const AllianceProfile& profile) const {
    return profile.UniqueIdentitifer() == player.UniqueIdentitifer();
}

// Unread applications and comments

bool AllianceManager::HasNewInvitation() const {
    const auto info = GetFullInfo();
    return info && self.CanAcceptEnroll() &&
           std::ranges::any_of(info->invitations, [this](const auto& invitation) {
               return !seenApplicantUids.contains(invitation.first);
           });
}

bool AllianceManager::HasNewComment() const {
    const auto info = GetFullInfo();
    return info && !info->comments.empty() && info->comments.back().timestamp != lastCommentTime;
}

void AllianceManager::SetReadInvitation() {
    const auto info = GetFullInfo();
    if (!info) return;
    seenApplicantUids.clear();
    for (const auto& [uid, profile] : info->invitations) seenApplicantUids.insert(uid);
    SaveLocalData();
}

void AllianceManager::SetReadLastComment() {
    const auto info = GetFullInfo();
    if (!info) return;
    lastCommentTime = info->comments.empty()
                          ? static_cast<int32_t>(Service<ServerTime>().NowTicks())
                          : info->comments.back().timestamp;
    SaveLocalData();
}

void AllianceManager::LoadLocalData(const AllianceInfo& info) {
    const auto& preferences = Service<host::Preferences>();
    lastCommentTime = preferences.GetInt(commentTimeKey);
    seenApplicantUids.clear();
    const std::string storedUids = preferences.GetString(seenInvitationsKey);
    for (const auto& part : storedUids | std::views::split(':')) {
        seenApplicantUids.emplace(part.begin(), part.end());
    }
    // Removes applications that no longer exist, so that a new one from the same player counts as
    // unseen.
    const auto isRemoved = [&](const std::string& uid) { return !info.invitations.Contains(uid); };
    if (std::erase_if(seenApplicantUids, isRemoved) > 0) SaveLocalData();
}

void AllianceManager::SaveLocalData() const {
    auto& preferences = Service<host::Preferences>();
    preferences.SetInt(commentTimeKey, lastCommentTime);
    preferences.SetString(seenInvitationsKey, ShortCut::ToElementsString(seenApplicantUids, ":"));
    preferences.Save();
}

// Requests

void AllianceManager::RequestAllianceInfo() const {
    Service<ServerLink>().send(C2SAllianceInfoRequest::Build());
}

bool AllianceManager::JoinAlliance(const std::string& uid) const {
    Service<ServerLink>().send(C2SAllianceJoinRequest::Build(uid),
                               [uid](const RequestFailure& failure) {
                                   if (failure.code == allianceClosedError)
                                       Service<GlobalAllianceManager>().Remove(uid);
                               });
    return true;
}

void AllianceManager::JoinAlliance(const SimpleAllianceInfo& alliance) {
    if (alliance.MemberCount() == alliance.GetLevelData().member) {
        ShowMessage("home/alliance/title", LanguageMgr::getText("server/log/alliance/full"));
    } else {
        requestedAlliance = std::make_shared<SimpleAllianceInfo>(alliance);
        JoinAlliance(alliance.uid);
    }
}

void AllianceManager::CreateAlliance(const std::string& alias, const std::string& intro,
                                     AllianceInviteMode mode, const CoatOfArms& badge) const {
    Service<ServerLink>().send(
        C2SAllianceCreateRequest::Build(alias, mode, {badge.begin(), badge.end()}, intro));
}

bool AllianceManager::Donate(int32_t skillid, int32_t coins) {
    const bool isSent =
        self.CanDonate() &&
        Service<ServerLink>().send(C2SAllianceSkillDonateRequest::Build(skillid, coins));
    if (!isSent) return false;
    pendingDonation = coins;
    GetClanAnalytics().AddSkillData(skillid, coins);
    return true;
}

bool AllianceManager::Comment(const std::string& content) const {
    if (!self.CanComment()) return false;
    GetClanAnalytics().OnSendMsg();
    return SendIfAllowed(true, C2SAllianceCommentRequest::Build(content));
}

bool AllianceManager::Hatch(const std::string& ruvoUID) const {
    const auto info = GetFullInfo();
    const bool hasFreeNest = info && std::ssize(info->eggs) < info->GetLevelData().hatch;
    if (!hasFreeNest || !self.CanHatch()) return false;
    GetClanAnalytics().AddHatchData(ruvoUID);
    return SendIfAllowed(true, C2SHatchEgg::Build(ruvoUID, Def::HatchNestType::Guild));
}

bool AllianceManager::GetHatchRuvo(const std::string& uid) const {
    return SendIfAllowed(self.CanHatch() && player.Ruvos().hasRuvo(uid),
                         C2SRuvoStatusUpdate::Build(uid));
}

bool AllianceManager::SendRoleChange(const std::string& uid, ruvo::AllianceRole role) const {
    return SendIfAllowed(true, C2SAllianceUpdateMemberRoleRequest::Build(uid, role));
}

bool AllianceManager::AcceptEnroll(const std::string& uid) const {
    return self.CanAcceptEnroll() && SendRoleChange(uid, kAMember);
}

bool AllianceManager::RejectEnroll(const std::string& uid) const {
    return self.CanAcceptEnroll() && SendRoleChange(uid, kAUnknown);
}

bool AllianceManager::UpgradeMember(const AllianceProfile& target, ruvo::AllianceRole role) const {
    return self.CanUpgradeMember(GetAllianceAgent(target.Role())) &&
           SendRoleChange(target.UniqueIdentitifer(), role);
}

bool AllianceManager::DowngradeMember(const AllianceProfile& target,
                                      ruvo::AllianceRole role) const {
    return self.CanDowngradeMember(GetAllianceAgent(target.Role())) &&
           SendRoleChange(target.UniqueIdentitifer(), role);
}

bool AllianceManager::ExileMember(const AllianceProfile& target) const {
    return self.CanKickMember(GetAllianceAgent(target.Role())) &&
           SendRoleChange(target.UniqueIdentitifer(), kAUnknown);
}

bool AllianceManager::ChangeAllianceInfoUpdate(
    const std::string& intro, const CoatOfArms& icon, AllianceInviteMode mode,
    std::function<void(const RequestFailure&)> onFailure) const {
    using Flags = Def::AllianceInfoUpdateFlags;
    std::map<Flags, C2SAllianceInfoUpdateRequest::Value> changes;
    if (self.CanChangeInviteMode()) changes[Flags::inviteMode] = mode;
    if (self.CanChangeIntro()) changes[Flags::intro] = intro;
    if (self.CanChangeIcon()) changes[Flags::icon] = std::vector<int32_t>(icon.begin(), icon.end());
    return self.Role() == kALeader &&
           Service<ServerLink>().send(C2SAllianceInfoUpdateRequest::Build(changes),
                                      std::move(onFailure));
}

bool AllianceManager::QuitAlliance() {
    return self.CanQuitAlliance() &&
           SendLeaveRequest(ActionStatus::Quit, C2SAllianceUpdateMemberRoleRequest::Build(
                                                    player.UniqueIdentitifer(), kAUnknown));
}

bool AllianceManager::DismissAlliance() {
    return self.CanDimissAlliance() &&
           SendLeaveRequest(ActionStatus::Dismiss, C2SAllianceDismissRequest::Build());
}

template <class Request>
bool AllianceManager::SendLeaveRequest(ActionStatus action, const Request& request) {
    const bool isSent =
        Service<ServerLink>().send(request, *this, [this](const RequestFailure& failure) {
            localStatus = ActionStatus::None;
            // After a disconnect, the request may still have succeeded. Prevents the next login
            // from reporting the end of the membership as news.
            if (failure.isDisconnected) AcknowledgeMembershipEnd();
        });
    if (isSent) localStatus = action;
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
            question = CreatePopupRequest("alliance/cancelJoin/title", "alliance/cancelJoin/disc");
            // Names the alliance, since the details of another one may be open.
            if (currentAlliance) question.text = currentAlliance->alias + "\n" + question.text;
            question.templateName = "AllianceCommonHUD";
            question.onYes = [this] {
                // The player may have been accepted in the meantime.
                if (currentRole == kAInReivew) QuitAlliance();
            };
            break;
        case kALeader:
            question =
                CreatePopupRequest("alliance/confirmDimiss/title", "alliance/confirmDimiss/disc");
            question.data = {{PopupRequest::kIsDestructive, true}};
            question.onYes = [this] { DismissAlliance(); };
            break;
        default:
            return;
    }
    question.kind = PopupRequest::Kind::Question;
    Service<PopupPresenter>().show(question);
}

// Updates from the server

void AllianceManager::SetSelfAllianceRole(ruvo::AllianceRole role) {
    currentRole = role;
    self = GetAllianceAgent(role);
}

void AllianceManager::SetAlliance(std::shared_ptr<SimpleAllianceInfo> alliance) {
    const auto previousInfo = GetFullInfo(),
               info = std::dynamic_pointer_cast<AllianceInfo>(alliance);
    // Keeps the rank, since only the ranking contains it.
    if (previousInfo && info && previousInfo->uid == info->uid) info->rank = previousInfo->rank;
    // Ignores a late update from an alliance that the player has left.
    if (info && !IsMember() && !info->member.Contains(player.UniqueIdentitifer())) return;
    currentAlliance = std::move(alliance);
    if (!currentAlliance) return;
    if (!info) return SaveAllianceId(requestedAllianceKey, currentAlliance->uid);
    Service<AllianceMemberManager>().SetAllianceMember(info);
    if (const ProfilePtr* ownProfile = info->member.Find(player.UniqueIdentitifer())) {
        UpdateMemberRole(ProfilePtr(*ownProfile));
    }
    // `UpdateMemberRole` clears the alliance if the player is no longer a member.
    if (!currentAlliance) return;
    LoadLocalData(*info);
    SaveAllianceId(lastAllianceKey, info->uid);
    // If the player was accepted while offline, the event at login had no listeners, so this still
    // counts as new.
    const bool isNew = !previousInfo || previousInfo->uid != info->uid ||
                       Service<host::Preferences>().GetString(requestedAllianceKey) == info->uid;
    OnAllianceStatusChanged(kAllianceStatusJoined, isNew ? kAUnknown : currentRole);
}

void AllianceManager::SaveAllianceId(std::string_view key, const std::string& uid) {
    auto& preferences = Service<host::Preferences>();
    if (preferences.GetString(key) == uid) return;
    preferences.SetString(key, uid);
    preferences.Save();
}

void AllianceManager::AcknowledgeWelcomeMessage() {
    SaveAllianceId(requestedAllianceKey, "");
}

bool AllianceManager::AcknowledgeMembershipEnd() {
    const bool wasUnacknowledged = !Service<host::Preferences>().GetString(lastAllianceKey).empty();
    SaveAllianceId(lastAllianceKey, "");
    return wasUnacknowledged;
}

AllianceStatus AllianceManager::GetStatusAfterRoleChange(ruvo::AllianceRole newRole) const {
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
    const AllianceStatus status = GetStatusAfterRoleChange(role);
    const ruvo::AllianceRole previousRole = currentRole;
    if (role == kAUnknown) currentAlliance = nullptr;
    // The role may arrive before the alliance's data, or without it.
    if (role == kAInReivew && !currentAlliance)
        SetAlliance(std::exchange(requestedAlliance, nullptr));
    // Players who leave voluntarily don't need to be notified later.
    if (status == kAllianceStatusQuit || status == kAllianceStatusDismiss)
        AcknowledgeMembershipEnd();
    SetSelfAllianceRole(role);
    localStatus = ActionStatus::None;
    // Requests the full data, since the server may only have sent the role, and battles need the
    // alliance's skills.
    if (IsMember() && !GetFullInfo()) {
        Service<ServerLink>().SendInBackground(C2SAllianceInfoRequest::Build());
    }
    // All roles from `kAMember` upwards count as members.
    if (std::min(role, kAMember) != std::min(previousRole, kAMember)) OnMembershipChanged();
    if (status != kAllianceStatusUnknown) OnAllianceStatusChanged(status, previousRole);
}

void AllianceManager::UpdateMembers(const std::vector<ProfilePtr>& profiles) {
    for (const ProfilePtr& profile : profiles) UpdateMemberRole(profile);
    Service<PlayerProfileCacheDatabase>().add({profiles.begin(), profiles.end()});
}

void AllianceManager::UpdateMemberRole(const ProfilePtr& profile) {
    if (IsLocalPlayer(*profile)) UpdateSelfRole(profile->Role());
    const auto info = GetFullInfo();
    if (!info) return;
    const ProfilePtr* existingMember = info->member.Find(profile->UniqueIdentitifer());
    if (!existingMember) {
        EnrolUser(*info, profile);
    } else if (profile->Role() != kAUnknown) {
        (*existingMember)->SetRole(profile->Role());
    } else {
        const ProfilePtr removedMember = *existingMember;
        info->member.Remove(profile->UniqueIdentitifer());
        OnAllianceMemberChanged(*removedMember, MemberUpdate::Exile);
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
        if (seenApplicantUids.erase(uid) > 0) SaveLocalData();
    }
    OnAllianceMemberChanged(*profile, MemberUpdate::Enrol);
}

void AllianceManager::UpdateMemberTotalDonate(const AllianceProfile& profile) {
    const auto info = GetFullInfo();
    if (!info) return;
    if (const ProfilePtr* existingMember = info->member.Find(profile.UniqueIdentitifer())) {
        (*existingMember)->SetTotalDonate(profile.TotalDonate());
    }
    if (IsLocalPlayer(profile) && pendingDonation > 0)
        player.updateMoney(-std::exchange(pendingDonation, 0));
    OnAllianceMemberRoleChanged(profile);
}

void AllianceManager::UpdateAllianceInfo(const S2CAllianceInfoUpdate& update) {
    if (!currentAlliance) return;
    SimpleAllianceInfo& info = *currentAlliance;
    if (update.icons) info.icon = *update.icons;
    if (update.intro) info.intro = *update.intro;
    if (update.leadername && !update.leadername->empty()) info.owner = *update.leadername;
    info.exp = update.exp.value_or(info.exp);
    info.trophies = update.trophies.value_or(info.trophies);
    info.inviteMode = update.inviteMode.value_or(info.inviteMode);
    if (GetFullInfo()) OnAllianceInfoChanged({InfoUpdate::Detail});
}

void AllianceManager::UpdateComment(const AllianceBoardComment& comment) {
    const auto info = GetFullInfo();
    if (!info) return;
    info->comments.push_back(comment);
    OnAllianceInfoChanged({InfoUpdate::Comment});
}

void AllianceManager::UpdateSkill(const AllianceSkill& skill) {
    const auto info = GetFullInfo();
    if (!info) return;
    AlianceSkillUpgradeDelta delta{.skillid = skill.id};
    if (AllianceSkill* const existingSkill = info->skills.Find(skill.id)) {
        delta.orginalExp = existingSkill->exp;
        delta.deltaExp = SaturatingSubtract(skill.exp, existingSkill->exp);
        existingSkill->exp = skill.exp;
    } else {
        info->skills.Add(skill.id, skill);
    }
    OnAllianceInfoChanged({.status = InfoUpdate::Skill, .skill = delta});
}

void AllianceManager::UpdateRank(const std::vector<std::shared_ptr<SimpleAllianceInfo>>& ranking) {
    if (!currentAlliance || !IsMember()) return;
    for (const auto& rankedAlliance : ranking) {
        if (rankedAlliance->uid != currentAlliance->uid) continue;
        currentAlliance->rank = rankedAlliance->rank;
        return;
    }
}

void AllianceManager::HatchUpdate(const RuvoList& eggs) {
    const auto info = GetFullInfo();
    if (!info) return;
    for (const auto& egg : eggs) {
        if (const auto existingEgg = info->GetEgg(egg->UID())) {
            RuvoValues values = egg->Values();
            values.lifePoint = values.maxLifePoint = eggLifePoints;
            existingEgg->UpdateRuvo(std::move(values));
        } else {
            info->eggs.push_back(egg);
        }
        OnAllianceInfoChanged({InfoUpdate::Egg});
    }
}

void AllianceManager::HatchPop(const std::vector<std::string>& uids) {
    const auto info = GetFullInfo();
    if (!info) return;
    for (const std::string& uid : uids) {
        const auto egg = std::ranges::find(info->eggs, uid, &Ruvo::UID);
        if (egg != info->eggs.end()) info->eggs.erase(egg);
    }
    OnAllianceInfoChanged({.status = InfoUpdate::Egg, .removedEggUids = uids});
}

}  // namespace ruvo
