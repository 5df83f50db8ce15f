#pragma once

#include <functional>

#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/Team.h"

namespace ruvo {

/// Manages the player's creatures, keyed by UID.
class RuvoManager : public IBoundable, public ISortingManagerDelegate<Ruvo> {
public:
    explicit RuvoManager(const TeamManager& teams) : teams(teams) {}

    /// Returns the creature with this UID, or null if the player doesn't own it.
    std::shared_ptr<Ruvo> getRuvo(std::string_view uid) const;
    bool hasRuvo(std::string_view uid) const { return mDict.Contains(uid); }
    /// Returns all creatures in insertion order.
    RuvoList GetAllRuvo() const;
    RuvoList GetAllRuvo(const std::function<bool(const Ruvo&)>& predicate) const;

    RuvoList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override {
        return SortRuvos(GetAllRuvo(), sortkey, isDescending);
    }

    /// Adds or updates creatures with data from the server. Existing creatures are updated in
    /// place.
    void updateRuvos(const RuvoList& ruvos);
    bool removeRuvo(std::string_view uid) { return mDict.Remove(uid); }
    void clear() { mDict.Clear(); }
    void LevelUp(std::string_view uid, int32_t exp);
    void ChangeLP(std::string_view uid, int32_t lp);

    /// Returns true if the creature is available and not on a team.
    bool isEnable(std::string_view uid) const;
    bool IsOnTeam(std::string_view uid) const { return hasRuvo(uid) && teams.HasMember(uid); }
    bool IsOnTrade(std::string_view uid) const;
    /// Returns true if the player has never owned a creature or revealed egg of the species.
    bool IsNew(int32_t speciesId) const { return !ruvoHistoryCache.hasHistory(speciesId); }

    /// Returns the maximum number of creatures that the player can own.
    int32_t GetMax() const override { return capacity; }
    void SetCapacity(int32_t value) { capacity = value; }
    int32_t GetCount() const override { return static_cast<int32_t>(mDict.Count()); }

    /// Raised by `updateRuvos`. For existing creatures, the list contains temporary copies, not the
    /// objects returned by `getRuvo`.
    Event<const RuvoList&> OnRuvoChanged;

private:
    void addRuvo(const std::shared_ptr<Ruvo>& ruvo);

    const TeamManager& teams;
    OrderedMap<std::string, std::shared_ptr<Ruvo>> mDict;
    RuvoHistory ruvoHistoryCache;
    int32_t capacity = 0;
};

}  // namespace ruvo
