#pragma once

#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"
#include "core/Sorting.h"

namespace ruvo {

/// A singleton that sorts the members of the player's alliance and persists the sort order.
class AllianceMemberManager : public SortingManager<AllianceProfile>,
                              public ISortingManagerDelegate<AllianceProfile> {
public:
    using ProfileList = std::vector<std::shared_ptr<AllianceProfile>>;

    AllianceMemberManager() { AllianceMemberManager::load(); }

    /// Sets the alliance whose members are sorted. Must not be null. The alliance is shared, not
    /// copied, so later changes to it take effect.
    void SetAllianceMember(std::shared_ptr<const AllianceInfo> alliance) {
        info = std::move(alliance);
    }
    ProfileList Members() const;
    /// Returns the member with the given UID, or null if there is none.
    std::shared_ptr<AllianceProfile> GetMemberByUID(std::string_view uid) const;
    /// Returns the member with the given UID, or a placeholder profile if there is none.
    std::shared_ptr<AllianceProfile> GetMemberProfile(const std::string& uuid) const;

    /// Selects whether to sort members or applicants.
    void SetSortMode(Def::AllianceMemeberSortingMode value) { mode = value; }
    /// Returns the members or applicants. `sortkey` is a `Def::AllianceMemeberSortingOptions` value
    /// that selects the sort criterion.
    ProfileList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override;

    Def::AllianceMemeberSortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// Sets and saves the sort order, and notifies the listeners with the sorted profiles.
    void SetSorting(Def::AllianceMemeberSortingOptions option, bool isDescending);
    /// Creates an event that is raised with the sorted profiles whenever the sort order is set.
    /// Replaces the previous event and drops its listeners.
    Event<const ProfileList&>& CreateProfilesSortedEvent();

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
