#pragma once

#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// A cell that shows a creature or item icon.
class CommonGridViewItem : public GridViewItem {
public:
    /// Shows a creature or item icon. `id` is a species ID if `isRuvo` is true, otherwise an item
    /// ID.
    void SetData(int id, bool isRuvo);

private:
    host::Part<host::Image> imgIcon{this, "imgIcon"};
    host::Part<host::Image> imgFrame{this, "Frame"};
    host::Part<host::Image> imgEggBg{this, "EggBG"};
    host::Part<host::Image> imgRuvoBg{this, "RuvoBG"};
};

}  // namespace ruvo
