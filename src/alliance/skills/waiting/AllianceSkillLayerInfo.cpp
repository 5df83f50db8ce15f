#include "alliance/skills/waiting/AllianceSkillLayerInfo.h"

#include "base/Services.h"
#include "definitions/Icons.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo {

void AllianceSkillLayerInfo::OnCreated() {
    imgCurrency->SetSprite(Def::GetCurrencyIcon(Def::CurrencyType::Coins));
    Listen(btnFunction->Clicked, [this] {
        if (onClickFunction) onClickFunction();
    });
    SetData({.id = 1});
}

void AllianceSkillLayerInfo::SetData(const AllianceSkill& data) {
    const auto& staticData = Service<StaticDataContainer>();
    const Def::AllianceSkillType type{data.id};
    const int32_t level = staticData.GetAllianceSkillLevel(data.exp, type);
    txtLv->SetText(std::to_string(level));
    txtAffect->SetText(
        Format("{0:0.0}%", staticData.GetAllianceSkillMultiFromLV(level, type) * 100));
    txtAffectLabel->SetTextKey("alliance/skill/description" + std::to_string(data.id));
    btnFunction->SetInteractable(level < staticData.GetAllianceSkillMaxLevel(type));
    UpdateExpText(data.exp, type);
    expbar->SetData(data.exp, data.exp, Def::ExpType::AllianceSkill, type);
}

void AllianceSkillLayerInfo::UpdateExpText(int32_t exp, Def::AllianceSkillType type) {
    const auto& staticData = Service<StaticDataContainer>();
    const int32_t level = staticData.GetAllianceSkillLevel(exp, type);
    const bool isMaxLevel = level >= staticData.GetAllianceSkillMaxLevel(type);
    const int32_t missingExp =
        isMaxLevel ? 0 : staticData.GetAllianceSkillExp(level + 1, type) - exp;
    txtExp->SetText(Format("{0} {1}", LanguageMgr::getText("charInfo/nextLv"), missingExp));
}

void AllianceSkillLayerInfo::PlayLevelUpAnimation(int32_t orginalExp, int32_t newExp,
                                                  Def::AllianceSkillType type) {
    expbar->SetData(orginalExp, newExp, Def::ExpType::AllianceSkill, type,
                    [this, newExp, type](bool isAnimationEnd) {
                        if (isAnimationEnd) UpdateExpText(newExp, type);
                    });
    expbar->PlayAnimation();
}

}  // namespace ruvo
