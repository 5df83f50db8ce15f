#pragma once

#include "core/RecordStores.h"
#include "player/model/PublicProfile.h"

namespace ruvo {

/// The cards of friends and members of the alliance, kept in the preferences so that they could be
/// shown before a login. No screen does that. Exists once.
class PlayerProfileCacheDatabase : public CacheDatabase<PublicProfile> {
public:
    PlayerProfileCacheDatabase() { PlayerProfileCacheDatabase::load(); }

    std::vector<Record> getCachedList() override;
    /// Keeps a copy. It reaches the disk with the next save of the preferences.
    void add(Record profile) override { add(std::vector<Record>{std::move(profile)}); }
    void add(const std::vector<Record>& profiles);
    /// The card, or none.
    Record get(std::string_view uid) override;
    /// Cards stay until all of them go.
    void remove(Record) override {}
    void update(Record profile) override { add(std::move(profile)); }
    void save() override;
    void load() override;
    void clean() override;

private:
    void SaveKeys() const;
};

}  // namespace ruvo
