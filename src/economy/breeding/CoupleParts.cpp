#include "economy/breeding/CoupleParts.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "base/Text.h"
#include "creatures/Attributes.h"
#include "definitions/CCSpriteController.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/rows/Creatures.h"
#include "host/time/Tween.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

namespace {

Def::RuvoAttributeType FindBestAttribute(const Ruvo& ruvo) {
    return *std::ranges::max_element(AttributeOrder::List, {}, [&](Def::RuvoAttributeType type) {
        return ruvo.GetUVvalue(type);
    });
}

}  // namespace

void CoupleUIFrame::Show(TraitOrigin mode) {
    image->SetColor(colorsByOrigin.at(static_cast<std::size_t>(mode)));
}

void CoupleUIEggGroupAttr::ShowUnknown() {
    Show(TraitOrigin::Unknown, &*imgQuestion);
}

void CoupleUIEggGroupAttr::ShowCrown(TraitOrigin mode, int32_t shift, int32_t maxShift) {
    const host::SpritePtr crown = Def::GetAttributeCrown(shift, maxShift);
    if (crown) imgCrown->SetSprite(crown);
    Show(mode, crown ? &imgCrown->GetNode() : nullptr);
}

void CoupleUIEggGroupAttr::ShowValue(TraitOrigin mode, int32_t value) {
    txtUV->SetText(std::to_string(value));
    Show(mode, &txtUV->GetNode());
}

void CoupleUIEggGroupAttr::Show(TraitOrigin mode, const host::Node* content) {
    frame->Show(mode);
    checkmark->SetActive(mode == TraitOrigin::Locked);
    for (host::Node* const one : {&imgCrown->GetNode(), &*imgQuestion, &txtUV->GetNode()}) {
        one->SetActive(one == content);
    }
}

void CoupleUISkillGroupCell::ShowUnknown() {
    Show(TraitOrigin::Unknown, Service<CCSpriteController>().getSpriteByName("Common_Element_qsm"),
         false);
}

void CoupleUISkillGroupCell::ShowEmpty() {
    Show(TraitOrigin::Unknown, nullptr, false);
}

void CoupleUISkillGroupCell::ShowSkill(TraitOrigin mode, int32_t skillId) {
    Show(mode, Def::GetSkillIcon(skillId), true);
}

void CoupleUISkillGroupCell::Show(TraitOrigin mode, const host::SpritePtr& icon,
                                  bool isInteractable) {
    slotButton->SetInteractable(isInteractable);
    frame->Show(mode);
    checkmark->SetActive(mode == TraitOrigin::Locked);
    imgIcon->GetNode().SetActive(icon != nullptr);
    if (icon) imgIcon->SetSprite(icon);
}

void CoupleUIParentGroup::SetRuvo(const Ruvo* ruvo,
                                  std::optional<Def::RuvoAttributeType> displayedAttribute) {
    imgIcon->GetNode().SetActive(ruvo);
    attributePanel->SetActive(ruvo);
    lpPanel->SetActive(ruvo);
    tapPrompt->SetActive(!ruvo);
    if (!ruvo) return;

    imgIcon->SetRuvo(ruvo->SpeciesId());
    imgIcon->SetLayout(ruvo->RuvoData().coupleDisplay);

    const Def::RuvoAttributeType attr = displayedAttribute.value_or(FindBestAttribute(*ruvo));
    const host::SpritePtr crown =
        Def::GetAttributeCrown(ruvo->GetUVvalue(attr), ruvo->RuvoData().GetRankAttr(attr));
    imgCrown->GetNode().SetActive(crown != nullptr);
    if (crown) imgCrown->SetSprite(crown);
    attributeText->SetText(Def::GetAttributeLabel(attr));
    lpText->SetText(Format("{0} / {1}", ruvo->LP(), ruvo->MaxLP()));
}

void CoupleUIChooseType::SetDNA(float dialValue) {
    txtPrecent->SetText(Format("{0:0}%", std::abs(dialValue - 50) * 2));
    descriptionText->SetTextKey(dialValue == 50  ? "couple/luck"
                                : dialValue < 50 ? "couple/leftParent"
                                                 : "couple/rightParent");
    host::StopTweens(*this);
    host::Play(host::Change(
                   *this, [this] { return displayedValue; },
                   [this](float value) { RotateDial(value); }, dialValue, 0.3f)
                   .Ease(host::Ease::OutBack));
}

void CoupleUIChooseType::RotateDial(float dialValue) {
    constexpr float MinPointer = 53, MaxPointer = -53, MinPrecent = 20, MaxPrecent = 160;
    displayedValue = dialValue;
    pointer->transform.SetEulerAngles({0, 0, std::lerp(MinPointer, MaxPointer, dialValue / 100)});
    percentLabel->transform.SetEulerAngles(
        {0, 0, std::lerp(MinPrecent, MaxPrecent, dialValue / 100)});
}

void CoupleUIChooseType::ActiveAnimation(bool active) {
    animator->SetParameter("IsPlay", active);
}

host::Color GetPriceColor(bool canAfford) {
    return canAfford ? host::white : Def::warningColor;
}

void CoupleUICostGroupCurrency::SetText(std::string_view text, host::Color color) {
    amountText->SetText(text);
    amountText->SetColor(color);
}

void CoupleUICostGroup::OnStarted() {
    coinIcon->SetSprite(Def::GetCurrencyIcon(Def::CurrencyType::Coins));
    gemCost->SetIcon(Def::GetCurrencyIcon(Def::CurrencyType::Gem));
    dnaStoneCost->SetIcon(Def::GetItemIcon(Def::DNAStone));
    skillStoneCost->SetIcon(Def::GetItemIcon(Def::SkillStone));
    attributeStoneCost->SetIcon(Def::GetItemIcon(Def::AttrStone));
}

void CoupleUICostGroup::SetCurrency(const CoupleCost& cost) {
    const Player& me = Me();
    const auto canPay = [&](int32_t price, Def::CurrencyType currency) {
        return me.CanPay(static_cast<float>(price), currency);
    };
    txtCoin->SetText(LanguageMgr::GetNumberString(cost.coins));
    txtCoin->SetColor(GetPriceColor(canPay(cost.coins, Def::CurrencyType::Coins)));
    gemCost->SetText(std::to_string(cost.gems),
                     GetPriceColor(canPay(cost.gems, Def::CurrencyType::Gem)));
    const auto showStones = [&](CoupleUICostGroupCurrency& view, int32_t item, int32_t count) {
        view.SetText(std::to_string(count), GetPriceColor(me.CheckItemQuantity(item, count)));
    };
    showStones(*dnaStoneCost, Def::DNAStone, cost.dnaStones);
    showStones(*skillStoneCost, Def::SkillStone, cost.skillStones);
    showStones(*attributeStoneCost, Def::AttrStone, cost.attributeStones);
}

}  // namespace ruvo
