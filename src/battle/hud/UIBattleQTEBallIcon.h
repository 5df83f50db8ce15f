#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// The icon for a ball required by a QTE.
class UIBattleQTEBallIcon final : public host::Component {
public:
    /// A `ballID` of -1 means any ball. Its icon is never grey.
    void SetBall(int32_t ballID, bool isGray);

private:
    host::Part<host::Image> icon{this, ""};
};

}  // namespace ruvo
