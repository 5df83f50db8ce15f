#pragma once

#include "base/Event.h"
#include "base/OrderedMap.h"
#include "connection/model/IBoundable.h"
#include "social/model/Friend.h"

namespace ruvo {

/// The player's friends, and who would like to be one, by their uid.
class FriendsManager : public IBoundable {
public:
    using FriendRelationShip = Friend::FriendRelationShip;

    /// The friend, or none.
    std::shared_ptr<Friend> getFriendProfile(std::string_view uid) const;
    bool hasFriendId(std::string_view uid) const { return profiles.Contains(uid); }
    /// Those of one relationship, as they were last sorted. Later ones stand behind them.
    FriendList GetFriends(FriendRelationShip relationShip) const;
    /// Who is there comes first, then who came last.
    void Sort();

    /// Those who are known already stay as they are.
    void addFriends(const FriendList& friends);
    /// Takes in what the server tells. Where a relationship ends, the listeners get the record as
    /// removed.
    void updateFriends(const FriendList& friends);
    bool removeFriend(std::string_view uid) { return profiles.Remove(uid); }
    void clear() { profiles.Clear(); }

    int32_t GetMax() const override { return 50; }
    /// Only accepted friends count.
    int32_t GetCount() const override;

    Event<const FriendList&> OnFriendsChanged;

private:
    OrderedMap<std::string, std::shared_ptr<Friend>> profiles;
};

}  // namespace ruvo
