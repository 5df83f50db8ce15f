#pragma once

#include <array>
#include <span>
#include <vector>

#include "creatures/RuvoAttributeBasicUI.h"
#include "creatures/RuvoAttributeCommonUI.h"
#include "ui/effects/ExpBar.h"
#include "ui/widgets/PlayerCards.h"

/// Small panels that tell about one creature.
namespace ruvo {

/// One attribute with its title.
class GameCharacterAttributeInfoCell : public UIBaseView {
public:
    /// `delta` is the shift of a normal one, and otherwise the growth; below 0 there is none.
    void SetAttrubite(std::string_view value, int32_t delta, bool isNormal);

private:
    host::Part<UIText> txtValue{this, "TxtValue"};
    host::Part<host::Image> imgCrown{this, "ImgCrown"};
    host::Part<UIText> txtDelta{this, "txtDelta", host::Need::Optional};
};

/// The body size, and below it the attributes as in `AttributeOrder::List`.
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

/// How good a species can become.
class HandBookAttrGroup : public host::Component {
public:
    void SetRuvo(const Ruvo& ruvo);
    /// From D for 1 to S for 5.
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

/// A creature that has just hatched.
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
    /// None shows no values.
    void SetRuvo(const Ruvo* ruvo);

private:
    host::Part<RuvoAttributeBasicUI> attributeGroup{this, "Basic"};
    host::Part<CommonPlayerIcon> icon{this, "CommonPlayerIcon"};
    host::Part<host::Image> imgNature{this, "imgNature"};
    host::Part<UIText> txtLv{this, "Level/UIText"};
};

}  // namespace ruvo
