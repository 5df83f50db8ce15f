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
    for (const auto& told : friends) {
        const auto known = getFriendProfile(told->UniqueIdentitifer());
        if (!known) {
            profiles.Add(told->UniqueIdentitifer(), told);
            continue;
        }
        const FriendRelationShip before = known->RelationShip(), now = told->RelationShip();
        // Some servers only tell what has become of the friendship.
        if (told->Alias().empty()) *told = *known;
        told->SetRelationShip(now);
        *known = *told;
        if (before != FriendRelationShip::kRelationUnknown &&
            now == FriendRelationShip::kRelationUnknown) {
            told->SetRelationShip(FriendRelationShip::kRelationRemoved);
        }
    }
    Service<PlayerProfileCacheDatabase>().add({friends.begin(), friends.end()});
    OnFriendsChanged(friends);
}

}  // namespace ruvo
