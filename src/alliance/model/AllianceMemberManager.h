#pragma once

#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"
#include "core/Sorting.h"

namespace ruvo {

/// A singleton that sorts the members of the player's alliance. The sort order is saved on the
/// device.
class AllianceMemberManager : public SortingManager<AllianceProfile>,
                              public ISortingManagerDelegate<AllianceProfile> {
public:
    using ProfileList = std::vector<std::shared_ptr<AllianceProfile>>;

    AllianceMemberManager() { AllianceMemberManager::load(); }

    /// Sets the alliance whose members are sorted. Later changes to the alliance are reflected
    /// here.
    void SetAllianceMember(std::shared_ptr<const AllianceInfo> alliance) {
        info = std::move(alliance);
    }
    ProfileList Members() const;
    /// Returns null if there is no such member.
    std::shared_ptr<AllianceProfile> GetMemberByUID(std::string_view uid) const;
    /// Returns the member, or a placeholder with only the UID if there is none.
    std::shared_ptr<AllianceProfile> GetMemberProfile(const std::string& uuid) const;

    /// Selects whether to sort members or applicants.
    void SetSortMode(Def::AllianceMemeberSortingMode value) { mode = value; }
    /// `sortkey` is a `Def::AllianceMemeberSortingOptions`.
    ProfileList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override;

    Def::AllianceMemeberSortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// Saves the sort order and passes the sorted profiles to the current listener.
    void SetSorting(Def::AllianceMemeberSortingOptions option, bool isDescending);
    /// Returns a new event for the sorted profiles, replacing the previous event and its listener.
    Event<const ProfileList&>& NewListener();

    void save() override;
    void load() override;

private:
    std::shared_ptr<const AllianceInfo> info = std::make_shared<AllianceInfo>();
    std::unique_ptr<Event<const ProfileList&>> listener =
        std::make_unique<Event<const ProfileList&>>();
    Def::AllianceMemeberSortingMode mode{};
    Def::AllianceMemeberSortingOptions lastOption{};
    bool lastIsDescending = false;
};

}  // namespace ruvo
