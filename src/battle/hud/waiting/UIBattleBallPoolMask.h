#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A mask that covers the balls from the bottom up.
class UIBattleBallPoolMask : public host::Component {
public:
    void SetCoverage(float value, float max);
    void Reset() { SetCoverage(1, 1); }

private:
    host::Part<host::Image> coverImage{this, "plane"};
};

}  // namespace ruvo
