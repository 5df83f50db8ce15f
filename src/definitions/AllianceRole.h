#pragma once

#include <cstdint>

namespace ruvo {

/// A player's role in an alliance.
enum class AllianceRole : int32_t {
    kAUnknown = 0,
    /// Applied to join, but not yet accepted.
    kAInReivew = 1,
    kAMember = 2,
    kACoLeader = 3,
    kALeader = 4
};

/// How players can join an alliance.
enum class AllianceInviteMode : int32_t {
    kInviteModeAuto = 0,
    kInviteModeReview = 1,
    kInviteModePrivate = 2
};

}  // namespace ruvo
