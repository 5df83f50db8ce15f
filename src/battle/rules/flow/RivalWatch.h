#pragma once

#include "base/Event.h"

namespace ruvo {

/// Knows whether the rival of a real-time battle has left. They may do so while its scene loads, so
/// it watches from the moment when the battle is announced.
class RivalWatch {
public:
    RivalWatch();

    /// Another battle is announced.
    void Begin() { hasLeft = false; }
    bool HasLeft() const { return hasLeft; }

    Event<> OnLeft;

private:
    bool hasLeft = false;
    Subscription subscription;
};

}  // namespace ruvo
