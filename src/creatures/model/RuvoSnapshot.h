#pragma once

#include "core/RecordStores.h"
#include "creatures/model/RuvoSorting.h"

namespace ruvo {

/// A copy of somebody's creature: a partner that can be used once, or one on the market.
class RuvoSnapshot : public Ruvo {
public:
    /// Its status and its times, except for that of its creation, are not taken over.
    RuvoSnapshot(std::string uid, RuvoValues values);
};

/// The partners that can be used once, by their uid.
class RuvoSnapshotInventry : public ItemInventory<Ruvo>, public ISortingManagerDelegate<Ruvo> {
public:
    bool hasRuvo(std::string_view uid) const { return datas.Contains(uid); }
    RuvoList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override {
        return SortRuvos(GetAll(), sortkey, isDescending);
    }
};

/// The species that the player has met, by their ids.
class RuvoHistory : public HistoryCache<int32_t> {
public:
    RuvoHistory() { RuvoHistory::load(); }

    void save() override;
    /// From the preferences. What is no number there is left out.
    void load() override;
};

}  // namespace ruvo
