#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// Widgets that show players.
namespace ruvo {

/// A player's icon, which shows a creature.
class CommonPlayerIcon : public host::Component {
public:
    /// Shows a species' icon, or nothing if `pid` is below 1.
    void SetIcon(int32_t pid);

private:
    host::Part<host::Image> imgIcon{this, "PetIcon"};
};

}  // namespace ruvo
