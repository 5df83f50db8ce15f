#include "alliance/skills/AllianceSkillHUD.h"

#include "alliance/AlliancePage.h"
#include "base/Services.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo {

void AllianceSkillHUDCell::Init(Def::AllianceSkillType type) {
    skillType = type;
    txtName->SetText(Def::GetAllianceSkillName(type));
}

void AllianceSkillHUDCell::SetData(bool isLock, int32_t lv, float precent) {
    imgIcon->SetSprite(Def::GetAllianceSkillIcon(skillType, isLock));
    txtLv->GetNode().SetActive(!isLock);
    txtPrecent->GetNode().SetActive(!isLock);
    txtLv->SetText(Format("{0} {1}/{2}", LanguageMgr::getText("common/level"), lv,
                          Service<StaticDataContainer>().GetAllianceSkillMaxLevel(skillType)));
    txtPrecent->SetText(Format("{0:0.0}%", precent * 100));
}

void AllianceSkillHUD::OnCreated() {
    HUD::OnCreated();
    Listen(btnConfirm->Clicked, [this] { Dismiss(); });
    int32_t kind = 0;
    for (AllianceSkillHUDCell* const cell : GetCells()) cell->Init(Def::AllianceSkillType{++kind});
}

void AllianceSkillHUD::Show() {
    HUD::Show();
    const auto info = MyAlliance().GetFullInfo();
    const auto& data = Service<StaticDataContainer>();
    int32_t kind = 0;
    for (AllianceSkillHUDCell* const cell : GetCells()) {
        const Def::AllianceSkillType type{++kind};
        const AllianceSkill* const allianceSkill = info ? info->skills.Find(kind) : nullptr;
        const int32_t level =
            data.GetAllianceSkillLevel(allianceSkill ? allianceSkill->exp : 0, type);
        cell->SetData(false, level, data.GetAllianceSkillMultiFromLV(level, type));
    }
}

}  // namespace ruvo
