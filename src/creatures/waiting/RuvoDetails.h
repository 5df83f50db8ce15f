#pragma once

#include <array>
#include <span>
#include <vector>

#include "creatures/RuvoAttributeBasicUI.h"
#include "creatures/RuvoAttributeCommonUI.h"
#include "ui/effects/ExpBar.h"
#include "ui/widgets/PlayerCards.h"

/// Components that display the details of creatures and species.
namespace ruvo {

/// A cell that shows one of a creature's attributes.
class GameCharacterAttributeInfoCell : public UIBaseView {
public:
    /// Shows an attribute's value. If `isShift` is true, `delta` is the attribute's shift
    /// (innate bonus). If `isShift` is false, `delta` is the increase from levelling up, which
    /// is hidden if negative.
    void SetAttribute(std::string_view value, int32_t delta, bool isShift);

private:
    host::Part<UIText> txtValue{this, "TxtValue"};
    host::Part<host::Image> imgCrown{this, "ImgCrown"};
    host::Part<UIText> txtDelta{this, "txtDelta", host::Presence::Optional};
};

/// Displays a creature's body size, followed by its attributes in `AttributeOrder::List` order.
class GameCharacterAttributeInfoGroup : public UIBaseView {
public:
    void OnCreated() override;

    void setAttribute(const Ruvo& ruvo);
    void SetLevelUpAttributes(const Ruvo& ruvo, std::span<const int32_t> delta);
    void SetLevelUpAttributes(Def::Bodysize bodySize, std::span<const int32_t> attr,
                              std::span<const int32_t> delta);

private:
    void SetCell(std::size_t index, std::string_view value, int32_t delta, bool isShift);

    std::vector<host::Ref<GameCharacterAttributeInfoCell>> cells;
};

/// Displays a species' attribute ranks in a radar chart.
class HandBookAttrGroup : public host::Component {
public:
    void SetRuvo(const Ruvo& ruvo);
    /// Returns the icon for an attribute rank, from 1 (D) to 5 (S).
    static host::SpritePtr GetAttrRankIcon(int32_t rank);

private:
    host::Part<host::Polygon> polygon{this, "Polygon"};
    std::array<host::Part<host::Image>, 5> attrRank{{{this, "MR/Image"},
                                                     {this, "PR/Image"},
                                                     {this, "AD/Image"},
                                                     {this, "HP/Image"},
                                                     {this, "AP/Image"}}};
    host::Part<UIText> txtSize{this, "SIZE/Image/UIText"};
};

/// Displays the details of a newly hatched creature.
class RuvoDetailNewCharacter : public host::Component {
public:
    void SetAttribute(const Ruvo& ruvo);

private:
    host::Part<RuvoAttributeCommonUI> attribute{this, "RuvoAttributeCommon"};
    host::Part<ExpBar> expbar{this, "Expbar"};
    host::Part<UIText> txtExp{this, "Exp/txtExp"};
    host::Part<UIText> txtLv{this, "Level/txtLv"};
};

class RuvoDetailWithIcon : public host::Component {
public:
    /// Shows a creature's details, or placeholders if `ruvo` is null.
    void SetRuvo(const Ruvo* ruvo);

private:
    host::Part<RuvoAttributeBasicUI> attributeGroup{this, "Basic"};
    host::Part<CommonPlayerIcon> icon{this, "CommonPlayerIcon"};
    host::Part<host::Image> imgNature{this, "imgNature"};
    host::Part<UIText> txtLv{this, "Level/UIText"};
};

}  // namespace ruvo
