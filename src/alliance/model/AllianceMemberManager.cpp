#include "alliance/model/AllianceMemberManager.h"

#include "base/Services.h"
#include "host/device/Preferences.h"

namespace ruvo {

namespace {

constexpr std::string_view memberSortOptionKey = "ALLIANCE_SORT_KEY";
constexpr std::string_view memberSortOrderKey = "ALLIANCE_SORT_ORDER";

/// Indexed by `Def::AllianceMemeberSortingOptions`.
const std::array<const SortingRule<AllianceProfile>*, 5> memberSortingRules = {
    &keySortingRule<AllianceProfile, &AllianceProfile::Exp>,
    &keySortingRule<AllianceProfile, &AllianceProfile::Role>,
    &keySortingRule<AllianceProfile, &AllianceProfile::LastLoginTimestamp>,
    &keySortingRule<AllianceProfile, &AllianceProfile::TeamScore>,
    &keySortingRule<AllianceProfile, &AllianceProfile::TotalDonate>,
};

AllianceMemberManager::ProfileList ToProfileList(const AllianceInfo::ProfileMap& profiles) {
    AllianceMemberManager::ProfileList list;
    for (const auto& [uid, profile] : profiles) list.push_back(profile);
    return list;
}

}  // namespace

AllianceMemberManager::ProfileList AllianceMemberManager::Members() const {
    return ToProfileList(info->member);
}

std::shared_ptr<AllianceProfile> AllianceMemberManager::GetMemberByUID(std::string_view uid) const {
    const auto* found = info->member.Find(uid);
    return found ? *found : nullptr;
}

std::shared_ptr<AllianceProfile> AllianceMemberManager::GetMemberProfile(
    const std::string& uuid) const {
    if (const auto member = GetMemberByUID(uuid)) return member;
    ProfileValues card;
    card.uniqueId = uuid;
    card.alias = "???";
    return std::make_shared<AllianceProfile>(card, AllianceRole::kAUnknown, 0);
}

AllianceMemberManager::ProfileList AllianceMemberManager::sort(int32_t sortkey, bool isDescending,
                                                               const std::any&) {
    const bool isMemberMode = mode == Def::AllianceMemeberSortingMode::kMember;
    return SortByOption(ToProfileList(isMemberMode ? info->member : info->invitations),
                        memberSortingRules, sortkey, isDescending);
}

void AllianceMemberManager::SetSorting(Def::AllianceMemeberSortingOptions option,
                                       bool isDescending) {
    lastOption = option;
    lastIsDescending = isDescending;
    (*listener)(sort(static_cast<int32_t>(option), isDescending));
    save();
}

Event<const AllianceMemberManager::ProfileList&>&
AllianceMemberManager::CreateProfilesSortedEvent() {
    listener = std::make_unique<Event<const ProfileList&>>();
    return *listener;
}

void AllianceMemberManager::save() {
    auto& preferences = Service<host::Preferences>();
    preferences.SetInt(memberSortOptionKey, static_cast<int32_t>(lastOption));
    preferences.SetInt(memberSortOrderKey, lastIsDescending ? 1 : 0);
    preferences.Save();
}

void AllianceMemberManager::load() {
    const auto& preferences = Service<host::Preferences>();
    lastOption = Def::AllianceMemeberSortingOptions{preferences.GetInt(memberSortOptionKey)};
    lastIsDescending = preferences.GetInt(memberSortOrderKey) != 0;
}

}  // namespace ruvo
