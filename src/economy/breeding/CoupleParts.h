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

/// Where an egg's attribute or skill comes from: unknown, inherited from the left or right parent,
/// or locked by the player.
enum class TraitOrigin : int32_t { Unknown = 0, Left = 1, Right = 2, Locked = 3 };

/// The frame around an egg's attribute or skill, colour-coded by origin.
class CoupleUIFrame final : public host::Component {
public:
    void Show(TraitOrigin mode);

private:
    /// Frame colours, indexed by `TraitOrigin`.
    std::vector<host::Color> colorsByOrigin;
    host::Part<host::Image> image{this, ""};

public:
    static constexpr auto fields = Fields(Field("colors", &CoupleUIFrame::colorsByOrigin));
};

/// Displays one of an egg's attributes.
class CoupleUIEggGroupAttr final : public host::Component {
public:
    void ShowUnknown();
    /// Shows the crown icon for the attribute's shift (innate bonus).
    void ShowCrown(TraitOrigin mode, int32_t shift, int32_t maxShift);
    void ShowValue(TraitOrigin mode, int32_t value);

    /// Returns the button that locks the attribute, or null if the screen has no lock buttons.
    UIButton* Button() const { return lockButton.Get(); }

private:
    void Show(TraitOrigin mode, const host::Node* content);

    host::Part<UIButton> lockButton{this, "", host::Presence::Optional};
    host::Part<CoupleUIFrame> frame{this, "Bg"};
    host::Part<host::Image> imgCrown{this, "Content/Image"};
    host::Part<host::Node> imgQuestion{this, "Content/Question"};
    host::Part<UIText> txtUV{this, "Content/txtUV"};
    host::Part<host::Node> checkmark{this, "Kept"};
};

/// Displays one of an egg's skill slots.
class CoupleUISkillGroupCell final : public host::Component {
public:
    void ShowUnknown();
    void ShowEmpty();
    void ShowSkill(TraitOrigin mode, int32_t skillId);

    UIButton& Button() const { return *slotButton; }

private:
    void Show(TraitOrigin mode, const host::SpritePtr& icon, bool isInteractable);

    host::Part<UIButton> slotButton{this, ""};
    host::Part<host::Image> imgIcon{this, "SkillIcon/imgIcon"};
    host::Part<CoupleUIFrame> frame{this, "Bg"};
    host::Part<host::Node> checkmark{this, "Kept"};
};

/// A panel that shows an egg with its attributes and skills.
class CoupleUIEggPanel final : public host::Component {
public:
    host::Image& EggImage() const { return *imgEgg; }
    /// Returns the attribute views in `AttributeOrder::List` order.
    const auto& AttributeViews() const { return attributes; }
    const auto& Skills() const { return skillGroup; }

private:
    host::Part<host::Image> imgEgg{this, "EggGroup/imgEgg"};
    std::array<host::Part<CoupleUIEggGroupAttr>, 5> attributes{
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

/// The slot for one of the two parents.
class CoupleUIParentGroup final : public host::Component {
public:
    /// Shows a parent, or an empty slot if `ruvo` is null. `displayedAttribute` defaults to the
    /// creature's best attribute.
    void SetRuvo(const Ruvo* ruvo, std::optional<Def::RuvoAttributeType> displayedAttribute = {});

    UIButton& Button() const { return *slotButton; }

private:
    host::Part<UIButton> slotButton{this, "UIButton"};
    host::Part<GameCharacterBigIcon> imgIcon{this, "IconMask/Icon"};
    host::Part<host::Node> attributePanel{this, "MaxUV"};
    host::Part<host::Image> imgCrown{this, "MaxUV/imgCrown"};
    host::Part<UIText> attributeText{this, "MaxUV/UIText"};
    host::Part<host::Node> lpPanel{this, "LP"};
    host::Part<UIText> lpText{this, "LP/txtValue"};
    host::Part<host::Node> tapPrompt{this, "TapTip"};
};

/// The dial for choosing which parent the egg takes after.
class CoupleUIChooseType final : public host::Component {
public:
    /// Rotates the dial to a value from 0 (left parent) to 100 (right parent). At 50, the parent is
    /// picked at random.
    void SetDNA(float dialValue);
    /// Plays or stops an animation that prompts the player to turn the dial.
    void ActiveAnimation(bool active);

    UIButton& Button() const { return *dialButton; }

private:
    void RotateDial(float dialValue);

    float displayedValue = 50;
    host::Part<host::Animator> animator{this, ""};
    host::Part<UIButton> dialButton{this, "UIButton"};
    host::Part<UIText> txtPrecent{this, "txtPrecent"};
    host::Part<UIText> descriptionText{this, "Meaning/Text"};
    host::Part<host::Node> pointer{this, "imgPointer"};
    host::Part<host::Node> percentLabel{this, "imgPrecent"};
};

/// Returns the text colour for a price: white if affordable, otherwise red.
host::Color GetPriceColor(bool canAfford);

/// Displays the amount of a single currency or item needed for breeding.
class CoupleUICostGroupCurrency final : public host::Component {
public:
    void SetIcon(host::SpritePtr sprite) { imgCurrency->SetSprite(std::move(sprite)); }
    void SetText(std::string_view text, host::Color color);

private:
    host::Part<host::Image> imgCurrency{this, "imgCurrency"};
    host::Part<UIText> amountText{this, "txtCurrency"};
};

/// The cost of breeding an egg.
struct CoupleCost {
    int32_t coins = 0, gems = 0;
    int32_t skillStones = 0, attributeStones = 0, dnaStones = 0;
};

class CoupleUICostGroup final : public host::Component {
public:
    void OnStarted() override;

    /// Shows the cost, in red if the player can't afford it.
    void SetCurrency(const CoupleCost& cost);

    UIButton& BtnConfirm() const { return *btnConfirm; }
    UIButton& CancelButton() const { return *btnCancel; }

private:
    host::Part<CoupleUICostGroupCurrency> dnaStoneCost{this, "DNA"};
    host::Part<CoupleUICostGroupCurrency> gemCost{this, "Gem"};
    host::Part<CoupleUICostGroupCurrency> skillStoneCost{this, "SkillLock"};
    host::Part<CoupleUICostGroupCurrency> attributeStoneCost{this, "AttrLock"};
    host::Part<UIButton> btnConfirm{this, "btnConfirm"};
    host::Part<UIText> txtCoin{this, "btnConfirm/Label"};
    host::Part<host::Image> coinIcon{this, "btnConfirm/Image"};
    host::Part<UIButton> btnCancel{this, "btnCancel"};
};

}  // namespace ruvo
