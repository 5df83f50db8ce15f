#pragma once

#include <memory>
#include <vector>

#include "player/model/PublicProfile.h"

namespace ruvo {

class Friend : public PublicProfile {
public:
    /// The numbers travel.
    enum class FriendRelationShip : int32_t {
        kRelationUnknown = 0,
        /// The player has asked.
        kRelationRequest = 1,
        /// The player has been asked and may answer.
        kRelationWaiting = 2,
        kRelationAcept = 3,
        kRelationBadList = 4,
        /// Only told to listeners.
        kRelationRemoved = 5
    };

    Friend(ProfileValues values, FriendRelationShip relationShip, bool isOnline)
        : PublicProfile(std::move(values)), relationShip(relationShip), isOnline(isOnline) {}

    FriendRelationShip RelationShip() const { return relationShip; }
    void SetRelationShip(FriendRelationShip value) { relationShip = value; }
    bool IsOnline() const { return isOnline; }
    /// `now` is in Unix seconds. Whoever comes has just logged in.
    void SetIsOnline(bool value, int64_t now) {
        isOnline = value;
        if (isOnline) values.lastLoginTimeStamp = now;
    }

private:
    FriendRelationShip relationShip;
    bool isOnline;
};

using FriendList = std::vector<std::shared_ptr<Friend>>;

}  // namespace ruvo
