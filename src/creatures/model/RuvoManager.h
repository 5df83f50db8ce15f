#pragma once

#include <functional>

#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "creatures/model/RuvoSnapshot.h"
#include "creatures/model/Team.h"

namespace ruvo {

/// The creatures that the player owns, by their uid.
class RuvoManager : public IBoundable, public ISortingManagerDelegate<Ruvo> {
public:
    explicit RuvoManager(const TeamManager& teams) : teams(teams) {}

    /// The creature, or none.
    std::shared_ptr<Ruvo> getRuvo(std::string_view uid) const;
    bool hasRuvo(std::string_view uid) const { return mDict.Contains(uid); }
    /// In the order in which they came.
    RuvoList GetAllRuvo() const;
    RuvoList GetAllRuvo(const std::function<bool(const Ruvo&)>& accepts) const;

    RuvoList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override {
        return SortRuvos(GetAllRuvo(), sortkey, isDescending);
    }

    /// Takes in what the server tells. A creature that is known already stays the same object and
    /// gets the new values.
    void updateRuvos(const RuvoList& ruvos);
    bool removeRuvo(std::string_view uid) { return mDict.Remove(uid); }
    void clear() { mDict.Clear(); }
    void LevelUp(std::string_view uid, int32_t exp);
    void ChangeLP(std::string_view uid, int32_t lp);

    /// Free, and in no team.
    bool isEnable(std::string_view uid) const;
    bool IsOnTeam(std::string_view uid) const { return hasRuvo(uid) && teams.HasMember(uid); }
    bool IsOnTrade(std::string_view uid) const;
    /// Whether the player has never met the species.
    bool IsNew(int32_t species) const { return !ruvoHistoryCache.hasHistory(species); }

    /// How many creatures the player may own.
    int32_t GetMax() const override { return maxCapacity; }
    void SetMax(int32_t value) { maxCapacity = value; }
    int32_t GetCount() const override { return static_cast<int32_t>(mDict.Count()); }

    /// With the creatures as the server told them.
    Event<const RuvoList&> OnRuvoChanged;

private:
    void addRuvo(const std::shared_ptr<Ruvo>& ruvo);

    const TeamManager& teams;
    OrderedMap<std::string, std::shared_ptr<Ruvo>> mDict;
    RuvoHistory ruvoHistoryCache;
    int32_t maxCapacity = 0;
};

}  // namespace ruvo
