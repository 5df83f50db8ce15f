#pragma once

#include <functional>

#include "host/objects/Component.h"

namespace ruvo::host {

/// A component that calls `onDestroyed` while it is being destroyed.
struct DestructionCallback : Component {
    void OnDestroyed() override { onDestroyed(); }
    std::function<void()> onDestroyed;
};

}  // namespace ruvo::host
