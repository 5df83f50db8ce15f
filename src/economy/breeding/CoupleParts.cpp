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

void CoupleUIFrame::Show(CoupleMode mode) {
    image->SetColor(colors.at(static_cast<std::size_t>(mode)));
}

void CoupleUIEggGroupAttr::ShowUnknown() {
    Show(CoupleMode::Unknown, &*imgQuestion);
}

void CoupleUIEggGroupAttr::ShowCrown(CoupleMode mode, int32_t shift, int32_t maxShift) {
    const host::SpritePtr crown = Def::GetAttributeCrown(shift, maxShift);
    if (crown) imgCrown->SetSprite(crown);
    Show(mode, crown ? &imgCrown->GetNode() : nullptr);
}

void CoupleUIEggGroupAttr::ShowValue(CoupleMode mode, int32_t value) {
    txtUV->SetText(std::to_string(value));
    Show(mode, &txtUV->GetNode());
}

void CoupleUIEggGroupAttr::Show(CoupleMode mode, const host::Node* content) {
    frame->Show(mode);
    checkmark->SetActive(mode == CoupleMode::Locked);
    for (host::Node* const one : {&imgCrown->GetNode(), &*imgQuestion, &txtUV->GetNode()}) {
        one->SetActive(one == content);
    }
}

void CoupleUISkillGroupCell::ShowUnknown() {
    Show(CoupleMode::Unknown, Service<CCSpriteController>().getSpriteByName("Common_Element_qsm"),
         false);
}

void CoupleUISkillGroupCell::ShowEmpty() {
    Show(CoupleMode::Unknown, nullptr, false);
}

void CoupleUISkillGroupCell::ShowSkill(CoupleMode mode, int32_t skillId) {
    Show(mode, Def::GetSkillIcon(skillId), true);
}

void CoupleUISkillGroupCell::Show(CoupleMode mode, const host::SpritePtr& icon, bool canBeTouched) {
    btn->SetInteractable(canBeTouched);
    frame->Show(mode);
    checkmark->SetActive(mode == CoupleMode::Locked);
    imgIcon->GetNode().SetActive(icon != nullptr);
    if (icon) imgIcon->SetSprite(icon);
}

void CoupleUIParentGroup::SetRuvo(const Ruvo* ruvo, std::optional<Def::RuvoAttributeType> topAttr) {
    imgIcon->GetNode().SetActive(ruvo);
    maxUV->SetActive(ruvo);
    lifePoints->SetActive(ruvo);
    tapTip->SetActive(!ruvo);
    if (!ruvo) return;

    imgIcon->SetRuvo(ruvo->PID());
    imgIcon->SetLayout(ruvo->RuvoData().coupleDisplay);

    const Def::RuvoAttributeType attr = topAttr.value_or(FindBestAttribute(*ruvo));
    const host::SpritePtr crown =
        Def::GetAttributeCrown(ruvo->GetUVvalue(attr), ruvo->RuvoData().GetRankAttr(attr));
    imgCrown->GetNode().SetActive(crown != nullptr);
    if (crown) imgCrown->SetSprite(crown);
    txtAttr->SetText(Def::GetAttributeLabel(attr));
    txtLP->SetText(Format("{0} / {1}", ruvo->LP(), ruvo->MaxLP()));
}

void CoupleUIChooseType::SetDNA(float v) {
    txtPrecent->SetText(Format("{0:0}%", std::abs(v - 50) * 2));
    txtMeaning->SetLangKey(v == 50  ? "couple/luck"
                           : v < 50 ? "couple/leftParent"
                                    : "couple/rightParent");
    host::StopTweens(*this);
    host::Play(host::Change(
                   *this, [this] { return displayedValue; },
                   [this](float value) { RotateDial(value); }, v, 0.3f)
                   .Ease(host::Ease::OutBack));
}

void CoupleUIChooseType::RotateDial(float v) {
    constexpr float MinPointer = 53, MaxPointer = -53, MinPrecent = 20, MaxPrecent = 160;
    displayedValue = v;
    imgPointer->transform.SetEulerAngles({0, 0, std::lerp(MinPointer, MaxPointer, v / 100)});
    imgPrecent->transform.SetEulerAngles({0, 0, std::lerp(MinPrecent, MaxPrecent, v / 100)});
}

void CoupleUIChooseType::ActiveAnimation(bool active) {
    animator->SetParameter("IsPlay", active);
}

host::Color PriceColor(bool canAfford) {
    return canAfford ? host::white : Def::shortageColor;
}

void CoupleUICostGroupCurrency::SetText(std::string_view text, host::Color color) {
    txtCurrency->SetText(text);
    txtCurrency->SetColor(color);
}

void CoupleUICostGroup::OnStarted() {
    imgCoin->SetSprite(Def::GetCurrencyIcon(Def::CurrencyType::Coins));
    gem->SetIcon(Def::GetCurrencyIcon(Def::CurrencyType::Gem));
    dna->SetIcon(Def::GetItemIcon(Def::DNAStone));
    skillLock->SetIcon(Def::GetItemIcon(Def::SkillStone));
    attrLock->SetIcon(Def::GetItemIcon(Def::AttrStone));
}

void CoupleUICostGroup::SetCurrency(const CoupleCost& cost) {
    const Player& me = Me();
    const auto canPay = [&](int32_t price, Def::CurrencyType currency) {
        return me.CanPay(static_cast<float>(price), currency);
    };
    txtCoin->SetText(LanguageMgr::GetNumberString(cost.coins));
    txtCoin->SetColor(PriceColor(canPay(cost.coins, Def::CurrencyType::Coins)));
    gem->SetText(std::to_string(cost.gems), PriceColor(canPay(cost.gems, Def::CurrencyType::Gem)));
    const auto showStones = [&](CoupleUICostGroupCurrency& place, int32_t item, int32_t count) {
        place.SetText(std::to_string(count), PriceColor(me.CheckItemQuantity(item, count)));
    };
    showStones(*dna, Def::DNAStone, cost.dnaStones);
    showStones(*skillLock, Def::SkillStone, cost.skillStones);
    showStones(*attrLock, Def::AttrStone, cost.attrStones);
}

}  // namespace ruvo
