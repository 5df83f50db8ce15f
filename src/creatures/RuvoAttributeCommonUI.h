#pragma once

#include <vector>

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "host/ui/LayoutGroup.h"
#include "ui/screens/UIText.h"

namespace ruvo {

class RuvoAttributeCommonUICell : public host::Component {
public:
    /// Shows an attribute. `delta` is its shift (innate bonus), and `maxShift` is the species'
    /// maximum shift. If `showDetail` is false, hides the value.
    void SetData(std::string_view value, int32_t delta, int32_t maxShift, bool showDetail);

private:
    host::Part<host::Image> imgCrown{this, "BgL/Crown"};
    host::Part<UIText> txtValue{this, "BgR/txtValue"};
};

/// Displays a creature's attributes and life points in a small grid.
class RuvoAttributeCommonUI : public host::Component {
public:
    void OnCreated() override;

    /// Shows a creature's attributes, or question marks if `ruvo` is null.
    void setAttribute(const Ruvo* ruvo);

    // Accessors for screens that adjust this view's layout.

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    host::GridGroup& gridLayoutGroup() const { return *layoutGroup; }

private:
    host::Part<host::GridGroup> layoutGroup{this, "Attributes"};
    std::vector<host::Ref<RuvoAttributeCommonUICell>> cells;
};

}  // namespace ruvo
