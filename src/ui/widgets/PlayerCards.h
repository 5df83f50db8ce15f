#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// How screens show players.
namespace ruvo {

/// The creature that stands for a player.
class CommonPlayerIcon : public host::Component {
public:
    /// A species; nothing is shown for those below 1.
    void SetIcon(int32_t pid);

private:
    host::Part<host::Image> imgIcon{this, "PetIcon"};
};

}  // namespace ruvo
