#include "social/model/FriendsManager.h"

#include <algorithm>

#include "base/Services.h"
#include "social/model/PlayerProfileCacheDatabase.h"

namespace ruvo {

std::shared_ptr<Friend> FriendsManager::getFriendProfile(std::string_view uid) const {
    const auto* found = profiles.Find(uid);
    return found ? *found : nullptr;
}

FriendList FriendsManager::GetFriends(FriendRelationShip relationShip) const {
    FriendList friends;
    for (const auto& [uid, profile] : profiles) {
        if (profile->RelationShip() == relationShip) friends.push_back(profile);
    }
    return friends;
}

void FriendsManager::Sort() {
    std::vector<std::shared_ptr<Friend>> sorted;
    for (const auto& [uid, profile] : profiles) sorted.push_back(profile);
    std::ranges::stable_sort(sorted, std::greater(), [](const auto& one) {
        return std::pair(one->IsOnline(), one->LastLoginTimestamp());
    });
    profiles.Clear();
    for (const auto& profile : sorted) profiles.Add(profile->UniqueIdentitifer(), profile);
}

int32_t FriendsManager::GetCount() const {
    return static_cast<int32_t>(GetFriends(FriendRelationShip::kRelationAcept).size());
}

void FriendsManager::addFriends(const FriendList& friends) {
    std::vector<std::shared_ptr<PublicProfile>> added;
    for (const auto& newFriend : friends) {
        if (profiles.Add(newFriend->UniqueIdentitifer(), newFriend)) added.push_back(newFriend);
    }
    Service<PlayerProfileCacheDatabase>().add(added);
}

void FriendsManager::updateFriends(const FriendList& friends) {
    for (const auto& updated : friends) {
        const auto known = getFriendProfile(updated->UniqueIdentitifer());
        if (!known) {
            profiles.Add(updated->UniqueIdentitifer(), updated);
            continue;
        }
        const FriendRelationShip before = known->RelationShip(), now = updated->RelationShip();
        // Some servers send only the new relationship, without the profile.
        if (updated->Alias().empty()) *updated = *known;
        updated->SetRelationShip(now);
        *known = *updated;
        if (before != FriendRelationShip::kRelationUnknown &&
            now == FriendRelationShip::kRelationUnknown) {
            updated->SetRelationShip(FriendRelationShip::kRelationRemoved);
        }
    }
    Service<PlayerProfileCacheDatabase>().add({friends.begin(), friends.end()});
    OnFriendsChanged(friends);
}

}  // namespace ruvo
