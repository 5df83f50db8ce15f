#pragma once

#include "base/Event.h"

namespace ruvo {

/// Tracks whether the rival has left a real-time battle. Active even before the battle starts,
/// because the rival may leave while the scene is loading.
class RivalMonitor {
public:
    RivalMonitor();

    /// Resets the state for a new battle.
    void Reset() { hasLeft = false; }
    bool HasLeft() const { return hasLeft; }

    Event<> OnRivalLeft;

private:
    bool hasLeft = false;
    Subscription subscription;
};

}  // namespace ruvo
