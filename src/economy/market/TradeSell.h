#pragma once

#include "creatures/GameCharacterBigIcon.h"
#include "creatures/RuvoAttributeBasicUI.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "host/ui/InputField.h"

namespace ruvo {

/// A panel that shows the creature to sell.
class TradeSellCurrentChar : public host::Component {
public:
    /// Shows a creature. If `ruvo` is null, prompts the player to choose one.
    void SetRuvo(const std::shared_ptr<Ruvo>& ruvo);
    UIButton& SelectRuvoButton() const { return *btnSelectRuvo; }

private:
    /// Shows the skills, sorted by ID.
    void SetSkillGroup(std::vector<int32_t> skills);

    host::Part<UIButton> btnSelectRuvo{this, "RuvoGroup/IconMask"};
    host::Part<GameCharacterAttributeContent> characterAttribute{this, "RuvoGroup/RuvoDetail"};
    host::Part<host::Node> invitation{this, "Invitation"};
    host::Part<GameCharacterBigIcon> imgRuvo{this, "RuvoGroup/IconMask/Icon"};
    host::Part<host::Node> skills{this, "SkillGroup"};
    std::array<host::Part<host::Image>, 4> skillGroup{{{this, "SkillGroup/0/SkillIcon/imgIcon"},
                                                       {this, "SkillGroup/1/SkillIcon/imgIcon"},
                                                       {this, "SkillGroup/2/SkillIcon/imgIcon"},
                                                       {this, "SkillGroup/3/SkillIcon/imgIcon"}}};
};

/// A form for setting the sale price.
class TradeSellSetPrice : public host::Component {
public:
    void OnCreated() override;
    void ResetAll(bool activeSell);

    /// Raised with the entered price when the sell button is clicked, unless the price is invalid.
    Event<int32_t> OnClickSellBtn;

private:
    void SubmitPrice();

    int32_t price = 0;

    host::Part<host::InputField> input{this, "InputField"};
    host::Part<UIButton> btnSell{this, "btnSell"};
    host::Part<UIText> txtCost{this, "Tip/Cost"};
};

/// The market page for selling a creature.
class TradeSell : public host::Component, public IRuvoSelect {
public:
    void OnCreated() override;
    /// Shows the page and clears the previous selection.
    void OnShow(UIHolder* uiHolder);

    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selectedRuvo) override;
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override;

private:
    void OpenRuvoPicker();
    /// Selects a creature. Pass null to clear the selection.
    void SetCurrentRuvo(const std::shared_ptr<Ruvo>& ruvo);
    void OnSell(int32_t price);

    std::shared_ptr<Ruvo> currentRuvo;
    host::Ref<UIHolder> holder;

    host::Part<TradeSellCurrentChar> currentCharView{this, "TradeSellCurentChar"};
    host::Part<TradeSellSetPrice> setPrice{this, "SetPriceGroup"};
};

}  // namespace ruvo
