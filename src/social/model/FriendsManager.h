#pragma once

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "social/model/Friend.h"

namespace ruvo {

/// Stores the player's friends, pending friend requests and search results, keyed by UID.
class FriendsManager : public IBoundable {
public:
    using FriendRelationShip = Friend::FriendRelationShip;

    /// Returns the profile with the given UID, or null if there is none.
    std::shared_ptr<Friend> getFriendProfile(std::string_view uid) const;
    bool hasFriendId(std::string_view uid) const { return profiles.Contains(uid); }
    /// Returns the players with the given relationship, in the order of the last `Sort` call.
    /// Players added since then come last.
    FriendList GetFriends(FriendRelationShip relationShip) const;
    /// Sorts all players by online status, then by most recent login.
    void Sort();

    /// Adds players, skipping any already stored.
    void addFriends(const FriendList& friends);
    /// Applies friend updates from the server. Ended relationships are reported to listeners as
    /// `kRelationRemoved`.
    void updateFriends(const FriendList& friends);
    bool removeFriend(std::string_view uid) { return profiles.Remove(uid); }
    void clear() { profiles.Clear(); }

    int32_t GetMax() const override { return 50; }
    /// Returns the number of accepted friends.
    int32_t GetCount() const override;

    Event<const FriendList&> OnFriendsChanged;

private:
    OrderedMap<std::string, std::shared_ptr<Friend>> profiles;
};

}  // namespace ruvo
