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
    /// `delta` is the shift, and `maxUV` is the maximum shift.
    void SetData(std::string_view value, int32_t delta, int32_t maxUV, bool showDetail);

private:
    host::Part<host::Image> imgCrown{this, "BgL/Crown"};
    host::Part<UIText> txtValue{this, "BgR/txtValue"};
};

/// A small grid with a creature's attributes and life points.
class RuvoAttributeCommonUI : public host::Component {
public:
    void OnCreated() override;

    /// Shows all values as unknown if `ruvo` is null.
    void setAttribute(const Ruvo* ruvo);

    // Accessors for screens that adjust the layout

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    host::GridGroup& gridLayoutGroup() const { return *layoutGroup; }

private:
    host::Part<host::GridGroup> layoutGroup{this, "Attributes"};
    std::vector<host::Ref<RuvoAttributeCommonUICell>> cells;
};

}  // namespace ruvo
