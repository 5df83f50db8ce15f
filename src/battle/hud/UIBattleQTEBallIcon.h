#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"

namespace ruvo {

/// A ball that a QTE asks for.
class UIBattleQTEBallIcon final : public host::Component {
public:
    /// -1 stands for any ball, which is never gray.
    void SetBall(int32_t ballID, bool isGray);

private:
    host::Part<host::Image> icon{this, ""};
};

}  // namespace ruvo
