#include "alliance/skills/AllianceSkillGridViewItem.h"

#include "base/Services.h"
#include "creatures/SkillDetailHUD.h"
#include "definitions/Icons.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"

namespace ruvo {

std::string GetNextLevelText(Def::AllianceSkillType type, int32_t exp) {
    const auto& data = Service<StaticDataContainer>();
    const int32_t level = data.GetAllianceSkillLevel(exp, type);
    if (level >= data.GetAllianceSkillMaxLevel(type)) {
        return LanguageMgr::getText("alliance/skill/top");
    }
    const float bonusIncrease = data.GetAllianceSkillMultiFromLV(level + 1, type) -
                                data.GetAllianceSkillMultiFromLV(level, type);
    return Format(LanguageMgr::getText("alliance/skill/missing"),
                  LanguageMgr::GetNumberString(data.GetAllianceSkillExp(level + 1, type) - exp),
                  bonusIncrease * 100);
}

void AllianceSkillGridViewItem::OnCreated() {
    GridViewItem::OnCreated();
    Listen(btnIcon->Clicked, [this] { ShowDetail(); });
    Listen(donateButton->Clicked, [this] {
        if (onClick) onClick(GetIndex());
    });
}

void AllianceSkillGridViewItem::InitView(Def::AllianceSkillType type, int32_t exp) {
    const auto& data = Service<StaticDataContainer>();
    skilltype = type;
    const int32_t level = data.GetAllianceSkillLevel(exp, type);
    txtLv->SetText(std::to_string(level));
    txtSkillName->SetText(Def::GetAllianceSkillName(type));
    txtExp->SetText(GetNextLevelText(type, exp));
    imgIcon->SetSprite(Def::GetAllianceSkillIcon(type, false));
    donateButton->SetInteractable(level < data.GetAllianceSkillMaxLevel(type));
    expBar->SetData(exp, exp, Def::ExpType::AllianceSkill, type);
}

void AllianceSkillGridViewItem::ShowDetail() const {
    const auto& icon = *host::RectTransform::Of(&btnIcon->GetNode());
    Def::PushSkillDetailHud(icon.GetCamera(), btnIcon->GetNode().transform.WorldPosition(),
                            SkillDetailHUD::SkillDetailType::AllianceSkill,
                            static_cast<int32_t>(skilltype));
}

}  // namespace ruvo
