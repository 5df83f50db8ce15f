#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A mask that covers the balls from the bottom up.
class UIBattleBallPoolMask : public host::Component {
public:
    void ChangePlaneValue(float value, float max);
    void Reset() { ChangePlaneValue(1, 1); }

private:
    host::Part<host::Image> plane{this, "plane"};
};

}  // namespace ruvo
