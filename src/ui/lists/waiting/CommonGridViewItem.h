#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A cell that shows a creature or an item by its icon.
class CommonGridViewItem : public GridViewItem {
public:
    /// The species of a creature, or the id of an item.
    void SetData(int id, bool isRuvo);

private:
    host::Part<host::Image> imgIcon{this, "imgIcon"};
    host::Part<host::Image> imgFrame{this, "Frame"};
    host::Part<host::Image> imgEggBg{this, "EggBG"};
    host::Part<host::Image> imgRuvoBg{this, "RuvoBG"};
};

}  // namespace ruvo
