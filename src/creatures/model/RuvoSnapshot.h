#pragma once

#include "core/RecordStores.h"
#include "creatures/model/RuvoSorting.h"

namespace ruvo {

/// A snapshot of a creature, for breeding partners and market offers.
class RuvoSnapshot : public Ruvo {
public:
    /// Resets the status and all times except the creation time.
    RuvoSnapshot(std::string uid, RuvoValues values);
};

/// The player's single-use breeding partners, keyed by UID.
class RuvoSnapshotInventry : public ItemInventory<Ruvo>, public ISortingManagerDelegate<Ruvo> {
public:
    bool hasRuvo(std::string_view uid) const { return datas.Contains(uid); }
    RuvoList sort(int32_t sortkey, bool isDescending, const std::any& = {}) override {
        return SortRuvos(GetAll(), sortkey, isDescending);
    }
};

/// The IDs of the species that the player has met.
class RuvoHistory : public HistoryCache<int32_t> {
public:
    RuvoHistory() { RuvoHistory::load(); }

    void save() override;
    /// Loads the IDs from the preferences. Skips invalid entries.
    void load() override;
};

}  // namespace ruvo
