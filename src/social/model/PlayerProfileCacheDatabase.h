#pragma once

#include "core/RecordStores.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// A singleton that stores the profiles of friends and alliance members on the device, so that they
/// are available before login. No screen uses it yet.
class PlayerProfileCacheDatabase : public CacheDatabase<PublicProfile> {
public:
    PlayerProfileCacheDatabase() { PlayerProfileCacheDatabase::load(); }

    std::vector<Record> getCachedList() override;
    /// Stores a copy of the profile. It is written to disk when the preferences are next saved.
    void add(Record profile) override { add(std::vector<Record>{std::move(profile)}); }
    void add(const std::vector<Record>& profiles);
    /// Returns null if the UID is unknown.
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
