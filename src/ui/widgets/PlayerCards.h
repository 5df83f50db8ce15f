#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIText.h"

/// Widgets that display player information.
namespace ruvo {

/// A player's avatar, displayed as a creature icon.
class CommonPlayerIcon : public host::Component {
public:
    /// Shows the icon of a species, or no icon if `speciesId` is less than 1.
    void SetIcon(int32_t speciesId);

private:
    host::Part<host::Image> imgIcon{this, "PetIcon"};
};

}  // namespace ruvo
