#pragma once

#include "home/town/NavAgent.h"

namespace ruvo {

/// Sends the agent on its object wherever the mouse clicks in the world.
class NavMeshClick final : public host::Component {
public:
    using Requires = std::tuple<NavAgent>;

    void OnFrame() override;
};

}  // namespace ruvo
