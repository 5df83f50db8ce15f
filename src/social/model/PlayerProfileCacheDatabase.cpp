#include "social/model/PlayerProfileCacheDatabase.h"

#include <array>
#include <ranges>

#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Preferences.h"

namespace ruvo {

namespace {

constexpr std::string_view profileIdsKey = "pcache:keys";

struct StoredNumber {
    std::string_view key;
    int32_t ProfileValues::* value;
};
constexpr std::array storedNumbers = {
    StoredNumber{"pcache:pid:{0}", &ProfileValues::defaultPetId},
    StoredNumber{"pcache:trophies:{0}", &ProfileValues::trophies},
    StoredNumber{"pcache:teamScore:{0}", &ProfileValues::teamscore},
    StoredNumber{"pcache:level:{0}", &ProfileValues::lv},
};
constexpr std::string_view aliasKey = "pcache:alias:{0}";
constexpr std::string_view lastLoginKey = "pcache:lasttt:{0}";

ProfileValues ToProfileValues(const PublicProfile& profile) {
    ProfileValues card;
    card.uniqueId = profile.UniqueIdentitifer();
    card.alias = profile.Alias();
    card.defaultPetId = profile.DefaultPetID();
    card.teamscore = profile.TeamScore();
    card.trophies = profile.Trophies();
    card.lv = profile.Level();
    card.lastLoginTimeStamp = profile.LastLoginTimestamp();
    return card;
}

void Save(const ProfileValues& card) {
    auto& preferences = Service<host::Preferences>();
    for (const auto& [key, value] : storedNumbers) {
        preferences.SetInt(Format(key, card.uniqueId), card.*value);
    }
    preferences.SetString(Format(aliasKey, card.uniqueId), card.alias);
    preferences.SetInt(Format(lastLoginKey, card.uniqueId),
                       static_cast<int32_t>(card.lastLoginTimeStamp));
}

}  // namespace

std::vector<PlayerProfileCacheDatabase::Record> PlayerProfileCacheDatabase::getCachedList() {
    std::vector<Record> all;
    for (const auto& [uid, profile] : assets) all.push_back(profile);
    return all;
}

void PlayerProfileCacheDatabase::add(const std::vector<Record>& profiles) {
    const auto previousCount = assets.Count();
    for (const Record& profile : profiles) {
        const ProfileValues card = ToProfileValues(*profile);
        assets.Set(card.uniqueId, std::make_shared<PublicProfile>(card));
        Save(card);
    }
    if (assets.Count() != previousCount) SaveProfileIds();
}

PlayerProfileCacheDatabase::Record PlayerProfileCacheDatabase::get(std::string_view uid) {
    const Record* found = assets.Find(uid);
    return found ? *found : nullptr;
}

void PlayerProfileCacheDatabase::save() {
    for (const auto& [uid, profile] : assets) Save(ToProfileValues(*profile));
    SaveProfileIds();
}

void PlayerProfileCacheDatabase::SaveProfileIds() const {
    std::string keys;
    for (const auto& [uid, profile] : assets) keys += uid + ':';
    Service<host::Preferences>().SetString(profileIdsKey, keys);
}

void PlayerProfileCacheDatabase::load() {
    const auto& preferences = Service<host::Preferences>();
    const std::string keys = preferences.GetString(profileIdsKey);
    for (const auto& part : keys | std::views::split(':')) {
        ProfileValues card;
        card.uniqueId.assign(part.begin(), part.end());
        card.lv = 1;
        if (card.uniqueId.empty()) continue;
        for (const auto& [key, value] : storedNumbers) {
            card.*value = preferences.GetInt(Format(key, card.uniqueId), card.*value);
        }
        card.alias = preferences.GetString(Format(aliasKey, card.uniqueId));
        assets.Set(card.uniqueId, std::make_shared<PublicProfile>(card));
    }
}

void PlayerProfileCacheDatabase::clean() {
    auto& preferences = Service<host::Preferences>();
    for (const auto& [uid, profile] : assets) {
        for (const auto& [key, value] : storedNumbers) preferences.Remove(Format(key, uid));
        preferences.Remove(Format(aliasKey, uid));
        preferences.Remove(Format(lastLoginKey, uid));
    }
    assets.Clear();
    SaveProfileIds();
    preferences.Save();
}

}  // namespace ruvo
