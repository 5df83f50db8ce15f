#pragma once

#include "home/town/NavAgent.h"

namespace ruvo {

/// Makes its object's `NavAgent` walk to the clicked position.
class NavMeshClick final : public host::Component {
public:
    using Requires = std::tuple<NavAgent>;

    void OnFrame() override;
};

}  // namespace ruvo
