#pragma once

#include <span>
#include <vector>

#include "creatures/model/Ruvo.h"
#include "host/objects/Part.h"
#include "host/ui/Image.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIText.h"

namespace ruvo {

class RuvoAttributeBasicUICell;

/// A creature's five attributes, with a chart that compares them to the maximum for its species.
class RuvoAttributeBasicUI : public host::Component {
public:
    /// What a cell shows besides the value: nothing, a crown for the inherited bonus, or the
    /// increase.
    enum class Mode : int32_t { none = 0, Crown = 1, Detla = 2 };

    void OnCreated() override;

    void setAttribute(const Ruvo& ruvo);
    void ShowEmpty();
    /// Shows the attributes after a level-up, and their growth. `attr` and `delta` are in the order
    /// of `AttributeOrder::List`. The other parameters are unused.
    void SetLevelUpAttribute(Def::Bodysize bodySize, std::span<const int32_t> attr,
                             std::span<const int32_t> delta, int32_t lp, int32_t maxLp);

private:
    std::vector<host::Ref<RuvoAttributeBasicUICell>> cells;
    host::Part<host::Node> attribute{this, "Attribute"};
    host::Part<host::Polygon> standValue{this, "Value/StandValue"};
    host::Part<host::Polygon> outstandValue{this, "Value/OutStandValue"};
};

class RuvoAttributeBasicUICell : public host::Component {
public:
    using Mode = RuvoAttributeBasicUI::Mode;

    /// `delta` is the growth in mode `Detla`, otherwise the shift. `maxUV` is the maximum shift.
    void SetData(Mode mode, std::string_view value, int32_t delta, int32_t maxUV, bool showDetail);
    void SetQuestion(bool active);

private:
    host::Part<UIText> txtValue{this, "BgR/txtValue"};
    host::Part<host::Image> imgCrown{this, "Image"};
    host::Part<host::Node> imgQuestion{this, "imgQuestion", host::Need::Optional};
};

/// A view that shows a creature's attributes, or their growth.
class GameCharacterAttributeContent : public UIBaseView {
public:
    /// Shows no values if `ruvo` is null.
    void setRuvo(std::shared_ptr<Ruvo> ruvo);
    void RefreshView();
    /// Shows the current attributes and their growth since `before`.
    void ShowGrowth(const Ruvo& before);

private:
    host::Part<RuvoAttributeBasicUI> attributeGroup{this, "Basic"};
    std::shared_ptr<Ruvo> selectedRuvo;
};

}  // namespace ruvo
