#pragma once

#include <memory>
#include <vector>

#include "player/model/PublicProfile.h"

namespace ruvo {

class Friend : public PublicProfile {
public:
    /// The signed-in player's relationship with another player. The values are part of the server
    /// protocol.
    enum class FriendRelationShip : int32_t {
        kRelationUnknown = 0,
        /// The player has sent a friend request.
        kRelationRequest = 1,
        /// The player has received a friend request.
        kRelationWaiting = 2,
        kRelationAcept = 3,
        kRelationBadList = 4,
        /// The relationship has ended. Only used to notify listeners.
        kRelationRemoved = 5
    };

    Friend(ProfileValues values, FriendRelationShip relationShip, bool isOnline)
        : PublicProfile(std::move(values)), relationShip(relationShip), isOnline(isOnline) {}

    FriendRelationShip RelationShip() const { return relationShip; }
    void SetRelationShip(FriendRelationShip value) { relationShip = value; }
    bool IsOnline() const { return isOnline; }
    /// Sets the online status. If `value` is true, also sets the last login time to `currentTime`,
    /// a Unix timestamp in seconds.
    void SetIsOnline(bool value, int64_t currentTime) {
        isOnline = value;
        if (isOnline) values.lastLoginTimeStamp = currentTime;
    }

private:
    FriendRelationShip relationShip;
    bool isOnline;
};

using FriendList = std::vector<std::shared_ptr<Friend>>;

}  // namespace ruvo
