#pragma once

#include <array>
#include <span>
#include <vector>

#include "creatures/RuvoAttributeBasicUI.h"
#include "creatures/RuvoAttributeCommonUI.h"
#include "ui/effects/ExpBar.h"
#include "ui/widgets/PlayerCards.h"

/// Small panels with information about a creature.
namespace ruvo {

/// An attribute with its title.
class GameCharacterAttributeInfoCell : public UIBaseView {
public:
    /// `delta` is the shift if `isNormal` is true, otherwise the growth. Negative growth is hidden.
    void SetAttribute(std::string_view value, int32_t delta, bool isNormal);

private:
    host::Part<UIText> txtValue{this, "TxtValue"};
    host::Part<host::Image> imgCrown{this, "ImgCrown"};
    host::Part<UIText> txtDelta{this, "txtDelta", host::Need::Optional};
};

/// The body size, followed by the attributes in the order of `AttributeOrder::List`.
class GameCharacterAttributeInfoGroup : public UIBaseView {
public:
    void OnCreated() override;

    void setAttribute(const Ruvo& ruvo);
    void SetLevelUpAttribute(const Ruvo& ruvo, std::span<const int32_t> delta);
    void SetLevelUpAttribute(Def::Bodysize bodySize, std::span<const int32_t> attr,
                             std::span<const int32_t> delta);

private:
    void SetCell(std::size_t index, std::string_view value, int32_t delta, bool isNormal);

    std::vector<host::Ref<GameCharacterAttributeInfoCell>> cells;
};

/// A chart of a species' attribute ranks.
class HandBookAttrGroup : public host::Component {
public:
    void SetRuvo(const Ruvo& ruvo);
    /// Returns the icon for a rank, from 1 (D) to 5 (S).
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

/// The details of a newly hatched creature.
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
    /// Shows no values if `ruvo` is null.
    void SetRuvo(const Ruvo* ruvo);

private:
    host::Part<RuvoAttributeBasicUI> attributeGroup{this, "Basic"};
    host::Part<CommonPlayerIcon> icon{this, "CommonPlayerIcon"};
    host::Part<host::Image> imgNature{this, "imgNature"};
    host::Part<UIText> txtLv{this, "Level/UIText"};
};

}  // namespace ruvo
