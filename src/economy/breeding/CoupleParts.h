#pragma once

#include <array>
#include <vector>

#include "creatures/GameCharacterBigIcon.h"
#include "definitions/def/Creatures.h"
#include "host/motion/Animator.h"
#include "ui/screens/UIButton.h"

/// The pieces of the screens in which an egg is made.
namespace ruvo {

class Ruvo;

/// Where an egg has something from.
enum class CoupleMode : int32_t { Unknown = 0, Left = 1, Right = 2, Locked = 3 };

/// The frame of what an egg has. Its colour says where that is from; what is locked has a tick,
/// too.
class CoupleUIFrame final : public host::Component {
public:
    void Show(CoupleMode mode);

private:
    /// By `CoupleMode`.
    std::vector<host::Color> colors;
    host::Part<host::Image> image{this, ""};

public:
    static constexpr auto fields = Fields(Field("colors", &CoupleUIFrame::colors));
};

/// An attribute of an egg.
class CoupleUIEggGroupAttr final : public host::Component {
public:
    void ShowUnknown();
    /// How good it is.
    void ShowCrown(CoupleMode mode, int32_t shift, int32_t largestShift);
    /// What it will be.
    void ShowValue(CoupleMode mode, int32_t value);

    /// None where it cannot be locked.
    UIButton* Button() const { return btn.Get(); }

private:
    void Show(CoupleMode mode, const host::Node* content);

    host::Part<UIButton> btn{this, "", host::Need::Optional};
    host::Part<CoupleUIFrame> frame{this, "Bg"};
    host::Part<host::Image> imgCrown{this, "Content/Image"};
    host::Part<host::Node> imgQuestion{this, "Content/Question"};
    host::Part<UIText> txtUV{this, "Content/txtUV"};
    host::Part<host::Node> tick{this, "Kept"};
};

/// A skill that an egg has, or may have.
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
    host::Part<host::Node> tick{this, "Kept"};
};

/// The egg with what is known of it.
class CoupleUIEggPanel final : public host::Component {
public:
    host::Image& Picture() const { return *imgEgg; }
    /// As in `AttributeOrder::List`.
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

/// A parent, or the place for one.
class CoupleUIParentGroup final : public host::Component {
public:
    /// None is a free place. Without `topAttr` its best attribute is shown.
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

/// The dial that says which parent decides about the child.
class CoupleUIChooseType final : public host::Component {
public:
    /// From 0 for the left parent to 100 for the right one; 50 is chance.
    void SetDNA(float v);
    /// Invites the player to choose.
    void ActiveAnimation(bool active);

    UIButton& Button() const { return *btn; }

private:
    void Turn(float v);

    float shown = 50;
    host::Part<host::Animator> animator{this, ""};
    host::Part<UIButton> btn{this, "UIButton"};
    host::Part<UIText> txtPrecent{this, "txtPrecent"};
    host::Part<UIText> txtMeaning{this, "Meaning/Text"};
    host::Part<host::Node> imgPointer{this, "imgPointer"};
    host::Part<host::Node> imgPrecent{this, "imgPrecent"};
};

/// Red when the player lacks what is asked for.
host::Color PriceColor(bool isThere);

/// How many of something a breeding takes.
class CoupleUICostGroupCurrency final : public host::Component {
public:
    void SetIcon(host::SpritePtr sprite) { imgCurrency->SetSprite(std::move(sprite)); }
    void SetText(std::string_view text, host::Color color);

private:
    host::Part<host::Image> imgCurrency{this, "imgCurrency"};
    host::Part<UIText> txtCurrency{this, "txtCurrency"};
};

/// What a breeding takes.
struct CoupleCost {
    int32_t coins = 0, gems = 0;
    int32_t skillStones = 0, attrStones = 0, dnaStones = 0;
};

class CoupleUICostGroup final : public host::Component {
public:
    void OnStarted() override;

    /// What the player lacks is red.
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
