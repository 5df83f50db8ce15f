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

/// Displays a creature's five attributes, with a radar chart comparing them to the species' maximum
/// values.
class RuvoAttributeBasicUI : public host::Component {
public:
    /// The information shown next to an attribute. The crown represents the attribute's shift
    /// (innate bonus).
    enum class Mode : int32_t { none = 0, Crown = 1, Growth = 2 };

    void OnCreated() override;

    void setAttribute(const Ruvo& ruvo);
    void ShowEmpty();
    /// Shows the attributes after a level-up (`attr`) and their growth (`delta`), both in
    /// `AttributeOrder::List` order. The other parameters are ignored.
    void SetLevelUpAttributes(Def::Bodysize bodySize, std::span<const int32_t> attr,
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

    /// Shows `value`. In `Crown` mode, also shows the crown for a shift (innate bonus) of `delta`,
    /// where `maxShift` is the species' maximum. The other modes ignore both.
    void SetData(Mode mode, std::string_view value, int32_t delta, int32_t maxShift,
                 bool showDetail);
    void SetQuestion(bool active);

private:
    host::Part<UIText> txtValue{this, "BgR/txtValue"};
    host::Part<host::Image> imgCrown{this, "Image"};
    host::Part<host::Node> imgQuestion{this, "imgQuestion", host::Presence::Optional};
};

/// Displays a creature's attributes or their growth.
class GameCharacterAttributeContent : public UIBaseView {
public:
    /// Shows a creature's attributes, or placeholders if `ruvo` is null.
    void setRuvo(std::shared_ptr<Ruvo> ruvo);
    void RefreshView();
    /// Shows the current attributes and their growth since `previousState`.
    void ShowGrowth(const Ruvo& previousState);

private:
    host::Part<RuvoAttributeBasicUI> attributeGroup{this, "Basic"};
    std::shared_ptr<Ruvo> selectedRuvo;
};

}  // namespace ruvo
