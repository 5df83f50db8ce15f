#pragma once

#include <array>
#include <vector>

#include "creatures/GameCharacterBigIcon.h"
#include "definitions/def/Creatures.h"
#include "host/motion/Animator.h"
#include "ui/screens/UIButton.h"

/// Components shared by the breeding and reroll screens.
namespace ruvo {

class Ruvo;

/// The origin of an egg's attribute or skill.
enum class CoupleMode : int32_t { Unknown = 0, Left = 1, Right = 2, Locked = 3 };

/// The frame around an egg's attribute or skill. Its colour indicates the origin.
class CoupleUIFrame final : public host::Component {
public:
    void Show(CoupleMode mode);

private:
    /// Indexed by `CoupleMode`.
    std::vector<host::Color> colors;
    host::Part<host::Image> image{this, ""};

public:
    static constexpr auto fields = Fields(Field("colors", &CoupleUIFrame::colors));
};

/// One of an egg's attributes.
class CoupleUIEggGroupAttr final : public host::Component {
public:
    void ShowUnknown();
    /// Shows the attribute's quality as a crown.
    void ShowCrown(CoupleMode mode, int32_t shift, int32_t maxShift);
    void ShowValue(CoupleMode mode, int32_t value);

    /// Returns null if the attribute can't be locked here.
    UIButton* Button() const { return btn.Get(); }

private:
    void Show(CoupleMode mode, const host::Node* content);

    host::Part<UIButton> btn{this, "", host::Need::Optional};
    host::Part<CoupleUIFrame> frame{this, "Bg"};
    host::Part<host::Image> imgCrown{this, "Content/Image"};
    host::Part<host::Node> imgQuestion{this, "Content/Question"};
    host::Part<UIText> txtUV{this, "Content/txtUV"};
    host::Part<host::Node> checkmark{this, "Kept"};
};

/// One of an egg's skill slots.
class CoupleUISkillGroupCell final : public host::Component {
public:
    void ShowUnknown();
    void ShowEmpty();
    void ShowSkill(CoupleMode mode, int32_t skillId);

    UIButton& Button() const { return *btn; }

private:
    void Show(CoupleMode mode, const host::SpritePtr& icon, bool canBeTouched);

    host::Part<UIButton> btn{this, ""};
    host::Part<host::Image> imgIcon{this, "SkillIcon/imgIcon"};
    host::Part<CoupleUIFrame> frame{this, "Bg"};
    host::Part<host::Node> checkmark{this, "Kept"};
};

/// The panel that shows an egg with its attributes and skills.
class CoupleUIEggPanel final : public host::Component {
public:
    host::Image& EggImage() const { return *imgEgg; }
    /// In the order of `AttributeOrder::List`.
    const auto& Attributes() const { return eggAttr; }
    const auto& Skills() const { return skillGroup; }

private:
    host::Part<host::Image> imgEgg{this, "EggGroup/imgEgg"};
    std::array<host::Part<CoupleUIEggGroupAttr>, 5> eggAttr{
        {{this, "EggGroup/RuvoDetail/Basic/Attribute/HP"},
         {this, "EggGroup/RuvoDetail/Basic/Attribute/ATK"},
         {this, "EggGroup/RuvoDetail/Basic/Attribute/AP"},
         {this, "EggGroup/RuvoDetail/Basic/Attribute/DEF"},
         {this, "EggGroup/RuvoDetail/Basic/Attribute/MR"}}};
    std::array<host::Part<CoupleUISkillGroupCell>, 4> skillGroup{{{this, "SkillGroup/0"},
                                                                  {this, "SkillGroup/1"},
                                                                  {this, "SkillGroup/2"},
                                                                  {this, "SkillGroup/3"}}};
};

/// A slot for one of the parents.
class CoupleUIParentGroup final : public host::Component {
public:
    /// Shows a parent, or an empty slot if `ruvo` is null. `topAttr` is the attribute to display,
    /// and defaults to the creature's best one.
    void SetRuvo(const Ruvo* ruvo, std::optional<Def::RuvoAttributeType> topAttr = {});

    UIButton& Button() const { return *btn; }

private:
    host::Part<UIButton> btn{this, "UIButton"};
    host::Part<GameCharacterBigIcon> imgIcon{this, "IconMask/Icon"};
    host::Part<host::Node> maxUV{this, "MaxUV"};
    host::Part<host::Image> imgCrown{this, "MaxUV/imgCrown"};
    host::Part<UIText> txtAttr{this, "MaxUV/UIText"};
    host::Part<host::Node> lifePoints{this, "LP"};
    host::Part<UIText> txtLP{this, "LP/txtValue"};
    host::Part<host::Node> tapTip{this, "TapTip"};
};

/// The dial that sets which parent the egg takes after.
class CoupleUIChooseType final : public host::Component {
public:
    /// `v` ranges from 0 for the left parent to 100 for the right one. At 50, the parent is chosen
    /// at random.
    void SetDNA(float v);
    /// Plays or stops an animation that prompts the player to turn the dial.
    void ActiveAnimation(bool active);

    UIButton& Button() const { return *btn; }

private:
    void RotateDial(float v);

    float displayedValue = 50;
    host::Part<host::Animator> animator{this, ""};
    host::Part<UIButton> btn{this, "UIButton"};
    host::Part<UIText> txtPrecent{this, "txtPrecent"};
    host::Part<UIText> txtMeaning{this, "Meaning/Text"};
    host::Part<host::Node> imgPointer{this, "imgPointer"};
    host::Part<host::Node> imgPrecent{this, "imgPrecent"};
};

/// Returns the text colour of a price: white if the player can pay it, otherwise red.
host::Color PriceColor(bool canAfford);

/// One currency or item in the breeding cost.
class CoupleUICostGroupCurrency final : public host::Component {
public:
    void SetIcon(host::SpritePtr sprite) { imgCurrency->SetSprite(std::move(sprite)); }
    void SetText(std::string_view text, host::Color color);

private:
    host::Part<host::Image> imgCurrency{this, "imgCurrency"};
    host::Part<UIText> txtCurrency{this, "txtCurrency"};
};

/// The cost of breeding an egg.
struct CoupleCost {
    int32_t coins = 0, gems = 0;
    int32_t skillStones = 0, attrStones = 0, dnaStones = 0;
};

class CoupleUICostGroup final : public host::Component {
public:
    void OnStarted() override;

    /// Shows the cost. Amounts that the player can't pay are red.
    void SetCurrency(const CoupleCost& cost);

    UIButton& BtnConfirm() const { return *btnConfirm; }
    UIButton& BtnCancel() const { return *btnCancel; }

private:
    host::Part<CoupleUICostGroupCurrency> dna{this, "DNA"};
    host::Part<CoupleUICostGroupCurrency> gem{this, "Gem"};
    host::Part<CoupleUICostGroupCurrency> skillLock{this, "SkillLock"};
    host::Part<CoupleUICostGroupCurrency> attrLock{this, "AttrLock"};
    host::Part<UIButton> btnConfirm{this, "btnConfirm"};
    host::Part<UIText> txtCoin{this, "btnConfirm/Label"};
    host::Part<host::Image> imgCoin{this, "btnConfirm/Image"};
    host::Part<UIButton> btnCancel{this, "btnCancel"};
};

}  // namespace ruvo
