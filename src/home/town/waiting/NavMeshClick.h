#pragma once

#include "home/town/NavAgent.h"

namespace ruvo {

/// A component that sends its agent to wherever the player clicks.
class NavMeshClick final : public host::Component {
public:
    using Requires = std::tuple<NavAgent>;

    void OnFrame() override;
};

}  // namespace ruvo
