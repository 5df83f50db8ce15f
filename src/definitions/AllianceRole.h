#pragma once

#include <cstdint>

namespace ruvo {

/// What a player is in an alliance.
enum class AllianceRole : int32_t {
    kAUnknown = 0,
    /// Has asked to join.
    kAInReivew = 1,
    kAMember = 2,
    kACoLeader = 3,
    kALeader = 4
};

/// How players join an alliance.
enum class AllianceInviteMode : int32_t {
    kInviteModeAuto = 0,
    kInviteModeReview = 1,
    kInviteModePrivate = 2
};

}  // namespace ruvo
