#pragma once

#include "core/RecordStores.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// A singleton that caches the profiles of friends and alliance members on the device.
class PlayerProfileCacheDatabase : public CacheDatabase<PublicProfile> {
public:
    PlayerProfileCacheDatabase() { PlayerProfileCacheDatabase::load(); }

    std::vector<Record> getCachedList() override;
    /// Stores a copy of the profile in the preferences, without writing them to disk.
    void add(Record profile) override { add(std::vector<Record>{std::move(profile)}); }
    void add(const std::vector<Record>& profiles);
    /// Returns the profile with the given UID, or null if there is none.
    Record get(std::string_view uid) override;
    /// Does nothing. Only `clean` removes profiles.
    void remove(Record) override {}
    void update(Record profile) override { add(std::move(profile)); }
    void save() override;
    void load() override;
    void clean() override;

private:
    void SaveProfileIds() const;
};

}  // namespace ruvo
