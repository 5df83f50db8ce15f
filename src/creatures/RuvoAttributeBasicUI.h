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

/// The five attributes of a creature beside a chart, which compares them with what its species can
/// reach.
class RuvoAttributeBasicUI : public host::Component {
public:
    /// What a cell shows besides the value.
    enum class Mode : int32_t { none = 0, Crown = 1, Detla = 2 };

    void OnCreated() override;

    void setAttribute(const Ruvo& ruvo);
    void ShowEmpty();
    /// The attributes at a new level, and by how much they have grown; both as in
    /// `AttributeOrder::List`. The body size and the life points are not shown.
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

    /// `delta` is the shift, of which `maxUV` is the largest, or the growth.
    void SetData(Mode mode, std::string_view value, int32_t delta, int32_t maxUV, bool showDetail);
    void SetQuestion(bool active);

private:
    host::Part<UIText> txtValue{this, "BgR/txtValue"};
    host::Part<host::Image> imgCrown{this, "Image"};
    host::Part<host::Node> imgQuestion{this, "imgQuestion", host::Need::Optional};
};

/// The same as a view.
class GameCharacterAttributeContent : public UIBaseView {
public:
    /// None shows no values.
    void setRuvo(std::shared_ptr<Ruvo> ruvo);
    void RefreshView();
    /// By how much the attributes are higher than before; the chart stays as it is.
    void ShowGrowth(const Ruvo& before);

private:
    host::Part<RuvoAttributeBasicUI> attributeGroup{this, "Basic"};
    std::shared_ptr<Ruvo> selectedRuvo;
};

}  // namespace ruvo
