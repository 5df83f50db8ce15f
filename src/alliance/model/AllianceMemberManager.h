#pragma once

#include "alliance/model/AllianceInfo.h"
#include "base/Event.h"
#include "core/Sorting.h"

namespace ruvo {

/// The members of the player's alliance as lists. Key and order are remembered on the device.
/// Exists once.
class AllianceMemberManager : public SortingManager<AllianceProfile>,
                              public ISortingManagerDelegate<AllianceProfile> {
public:
    using ProfileList = std::vector<std::shared_ptr<AllianceProfile>>;

    AllianceMemberManager() { AllianceMemberManager::load(); }

    /// Later changes of the record show here.
    void SetAllianceMember(std::shared_ptr<const AllianceInfo> alliance) {
        info = std::move(alliance);
    }
    ProfileList Members() const;
    /// The member, or none.
    std::shared_ptr<AllianceProfile> GetMemberByUID(std::string_view uid) const;
    /// For somebody who is no member, one of whom only the id is known.
    std::shared_ptr<AllianceProfile> GetMemberProfile(const std::string& uuid) const;

    /// Whether members are sorted, or those who would like to be one.
    void SetSortMode(Def::AllianceMemeberSortingMode value) { mode = value; }
    /// By a `Def::AllianceMemeberSortingOptions`.
    ProfileList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override;

    Def::AllianceMemeberSortingOptions LastOption() const { return lastOption; }
    bool LastIsDescending() const { return lastIsDescending; }
    /// Tells the listener the profiles in their new order.
    void SetSorting(Def::AllianceMemeberSortingOptions option, bool isDescending);
    /// For the one screen that shows the result. Whoever listened before it hears nothing more.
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
