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
    /// `delta` is the shift, of which `maxUV` is the largest.
    void SetData(std::string_view value, int32_t delta, int32_t maxUV, bool showDetail);

private:
    host::Part<host::Image> imgCrown{this, "BgL/Crown"};
    host::Part<UIText> txtValue{this, "BgR/txtValue"};
};

/// The attributes and life points of a creature in a small grid.
class RuvoAttributeCommonUI : public host::Component {
public:
    void OnCreated() override;

    /// None is unknown.
    void setAttribute(const Ruvo* ruvo);

    // For those who fit it into their own screen.

    host::RectTransform& rectTransform() const { return *host::RectTransform::Of(&GetNode()); }
    host::GridGroup& gridLayoutGroup() const { return *layoutGroup; }

private:
    host::Part<host::GridGroup> layoutGroup{this, "Attributes"};
    std::vector<host::Ref<RuvoAttributeCommonUICell>> cells;
};

}  // namespace ruvo
