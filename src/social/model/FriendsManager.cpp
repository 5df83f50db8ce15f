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
    std::vector<std::shared_ptr<Friend>> sortedProfiles;
    for (const auto& [uid, profile] : profiles) sortedProfiles.push_back(profile);
    std::ranges::stable_sort(sortedProfiles, std::greater(), [](const auto& profile) {
        return std::pair(profile->IsOnline(), profile->LastLoginTimestamp());
    });
    profiles.Clear();
    for (const auto& profile : sortedProfiles) profiles.Add(profile->UniqueIdentitifer(), profile);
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
        const auto existingFriend = getFriendProfile(updated->UniqueIdentitifer());
        if (!existingFriend) {
            profiles.Add(updated->UniqueIdentitifer(), updated);
            continue;
        }
        const FriendRelationShip previousRelationship = existingFriend->RelationShip(),
                                 newRelationship = updated->RelationShip();
        // Some servers send only the new relationship, without the profile.
        if (updated->Alias().empty()) *updated = *existingFriend;
        updated->SetRelationShip(newRelationship);
        *existingFriend = *updated;
        if (previousRelationship != FriendRelationShip::kRelationUnknown &&
            newRelationship == FriendRelationShip::kRelationUnknown) {
            updated->SetRelationShip(FriendRelationShip::kRelationRemoved);
        }
    }
    Service<PlayerProfileCacheDatabase>().add({friends.begin(), friends.end()});
    OnFriendsChanged(friends);
}

}  // namespace ruvo
