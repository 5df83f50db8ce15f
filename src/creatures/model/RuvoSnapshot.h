#pragma once

#include "core/RecordStores.h"
#include "creatures/model/RuvoSorting.h"

namespace ruvo {

/// A snapshot of a creature's data, used for breeding partners and market listings.
class RuvoSnapshot : public Ruvo {
public:
    /// Creates a snapshot of a creature's data. Resets the status and all timestamps except the
    /// creation time.
    RuvoSnapshot(std::string uid, RuvoValues values);
};

/// Stores the player's single-use breeding partners, keyed by UID.
class RuvoSnapshotInventry : public ItemInventory<Ruvo>, public ISortingManagerDelegate<Ruvo> {
public:
    bool hasRuvo(std::string_view uid) const { return datas.Contains(uid); }
    RuvoList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override {
        return SortRuvos(GetAll(), sortkey, isDescending);
    }
};

/// Records the species IDs of all creatures and revealed eggs that the player has owned.
class RuvoHistory : public HistoryCache<int32_t> {
public:
    RuvoHistory() { RuvoHistory::load(); }

    void save() override;
    /// Loads the species IDs from the preferences, skipping invalid entries.
    void load() override;
};

}  // namespace ruvo
