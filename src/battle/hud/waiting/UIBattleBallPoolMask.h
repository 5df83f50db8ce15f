#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// Covers the balls from below up to a share of its height.
class UIBattleBallPoolMask : public host::Component {
public:
    void ChangePlaneValue(float value, float max);
    void Reset() { ChangePlaneValue(1, 1); }

private:
    host::Part<host::Image> plane{this, "plane"};
};

}  // namespace ruvo
