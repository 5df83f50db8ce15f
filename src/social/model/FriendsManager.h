#pragma once

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "social/model/Friend.h"

namespace ruvo {

/// The player's friends and pending friend requests, keyed by UID.
class FriendsManager : public IBoundable {
public:
    using FriendRelationShip = Friend::FriendRelationShip;

    /// Returns null if the UID is unknown.
    std::shared_ptr<Friend> getFriendProfile(std::string_view uid) const;
    bool hasFriendId(std::string_view uid) const { return profiles.Contains(uid); }
    /// Returns the players with this relationship, in the order of the last `Sort`. Players added
    /// since then come last.
    FriendList GetFriends(FriendRelationShip relationShip) const;
    /// Sorts the players by online status, then by most recent login.
    void Sort();

    /// Adds new players. Existing entries are left unchanged.
    void addFriends(const FriendList& friends);
    /// Merges an update from the server. Listeners receive ended relationships as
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
