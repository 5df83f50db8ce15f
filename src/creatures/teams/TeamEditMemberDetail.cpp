#include "creatures/teams/TeamEditMemberDetail.h"

#include <algorithm>

#include "creatures/Attributes.h"
#include "creatures/SkillDetailHUD.h"
#include "definitions/Icons.h"

namespace ruvo {

void TeamEditMemberDetail::OnCreated() {
    for (auto* const image : skillGroupRect->GetAllInChildren<host::Image>()) {
        skillGroup.emplace_back(image);
    }
    for (auto* const button : skillGroupRect->GetAllInChildren<UIButton>()) {
        Listen(button->Clicked, [this, i = skillGroupBtn.size()] { ShowSkillDetailHUD(i); });
        skillGroupBtn.emplace_back(button);
    }
    imgUnknown->SetActive(false);
}

void TeamEditMemberDetail::SetData(const Ruvo* ruvo) {
    attributeGroup->SetActive(ruvo);
    skillGroupRect->SetActive(ruvo);
    imgUnknown->SetActive(!ruvo);
    if (ruvo) SetAttributeGroup(*ruvo);
    SetSkillGroup(ruvo);
}

void TeamEditMemberDetail::SetAttributeGroup(const Ruvo& ruvo) {
    constexpr host::Color attributeColor{1, 0.92f, 0.016f, 1};
    for (const Value& value : values) {
        value.text->SetText(std::to_string(Def::GetAttribute(ruvo, value.type)));
        value.text->SetColor(ruvo.LP() == 0 ? Def::warningColor : attributeColor);
    }
}

void TeamEditMemberDetail::SetSkillGroup(const Ruvo* ruvo) {
    ruvoSkillList.clear();
    if (!ruvo) return;
    ruvoSkillList = ruvo->SkillList();
    std::ranges::sort(ruvoSkillList);
    for (std::size_t i = 0; i < skillGroup.size(); ++i) {
        const bool isShown = i < ruvoSkillList.size();
        skillGroup[i]->GetNode().SetActive(isShown);
        if (isShown) skillGroup[i]->SetSprite(Def::GetSkillIcon(ruvoSkillList[i]));
    }
}

void TeamEditMemberDetail::ShowSkillDetailHUD(std::size_t btnIdx) const {
    if (btnIdx >= ruvoSkillList.size()) return;
    Def::PushSkillDetailHud(skillGroupBtn[btnIdx]->GetNode(),
                            SkillDetailHUD::SkillDetailType::RuvoSkill, ruvoSkillList[btnIdx]);
}

}  // namespace ruvo
