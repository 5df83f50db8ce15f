#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// The icon of a ball required by a QTE (quick-time event).
class UIBattleQTEBallIcon final : public host::Component {
public:
    /// Shows a ball's icon, greyed out if `isGray` is true. If `ballID` is -1, shows the "any ball"
    /// icon and ignores `isGray`.
    void SetBall(int32_t ballID, bool isGray);

private:
    host::Part<host::Image> icon{this, ""};
};

}  // namespace ruvo
