#pragma once

#include "definitions/rows/Creatures.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "player/model/ItemInstance.h"
#include "ui/lists/GridViewItem.h"
#include "ui/screens/UIText.h"

/// Grid cells that contain only an icon and a label.
namespace ruvo {

/// A cell that shows a species' icon and name.
class GeneralCharacterHandBookGridViewItem : public GridViewItem {
public:
    void setData(const RuvoData& species);

private:
    host::Part<host::Image> icon{this, "CharacterGridViewItem/Icon"};
    host::Part<UIText> text{this, "CharacterGridViewItem/Text"};
};

/// A cell that shows an item's icon and quantity.
class InventoryItemGridViewItem : public GridViewItem {
public:
    void SetData(const ItemInstance& item);

private:
    host::Part<host::Image> imgIcon{this, "IconFrame/imgIcon"};
    host::Part<UIText> txtCount{this, "Image/txtCount"};
};

}  // namespace ruvo
