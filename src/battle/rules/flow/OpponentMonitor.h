#pragma once

#include "base/Event.h"

namespace ruvo {

/// Detects when the opponent leaves a real-time battle, even while the scene is still loading.
class OpponentMonitor {
public:
    OpponentMonitor();

    /// Resets the state for a new battle.
    void Reset() { hasLeft = false; }
    bool HasLeft() const { return hasLeft; }

    Event<> OnOpponentLeft;

private:
    bool hasLeft = false;
    Subscription subscription;
};

}  // namespace ruvo
