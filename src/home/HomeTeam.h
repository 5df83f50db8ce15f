#pragma once

#include "host/objects/Node.h"

namespace ruvo {

/// The team with which the player battles, each member at the place of one of its children.
class HomeTeam final : public host::Component {
public:
    void OnCreated() override;
};

}  // namespace ruvo
