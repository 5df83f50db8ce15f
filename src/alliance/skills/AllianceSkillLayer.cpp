#include "alliance/skills/AllianceSkillLayer.h"

#include "alliance/skills/AllianceSkillDonationHUD.h"
#include "alliance/skills/AllianceSkillGridViewItem.h"
#include "alliance/skills/AllianceSkillHUD.h"
#include "base/Services.h"
#include "definitions/Names.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/def/Screens.h"
#include "definitions/rows/Social.h"
#include "ui/popups/HUDController.h"

namespace ruvo {

namespace {

int32_t GetSkillExp(int32_t skillid) {
    const auto info = MyAlliance().GetFullInfo();
    const AllianceSkill* const allianceSkill = info ? info->skills.Find(skillid) : nullptr;
    return allianceSkill ? allianceSkill->exp : 0;
}

}  // namespace

void AllianceSkillLayer::OnCreated() {
    AlliancePage::OnCreated();
    uiGridView->SetDelegates(*this);
    Listen(overviewButton->Clicked, [] { OpenPopup<AllianceSkillHUD>(); });
}

void AllianceSkillLayer::Show() {
    AlliancePage::Show();
    uiGridView->ScrollToTop();
}

void AllianceSkillLayer::OnAllianceInfoChanged(const AllianceManager::InfoChange& change) {
    if (change.status == AllianceManager::InfoUpdate::Skill) UpdateContent();
}

int AllianceSkillLayer::numberOfItems(GridView&) {
    // Row 0 of the table isn't a skill.
    return std::max(0, Service<StaticDataContainer>().GetAllianceSkillData().Count() - 1);
}

GridViewItem& AllianceSkillLayer::gridViewDidCreateItem(GridView& grid, int itemIndex) {
    auto& cell =
        grid.AcquireCell<AllianceSkillGridViewItem>("Prefab/Cell/AllianceSkillGridViewItem");
    cell.onClick = [this](int index) { OpenDonationPopup(index + 1); };
    cell.InitView(Def::AllianceSkillType{itemIndex + 1}, GetSkillExp(itemIndex + 1));
    return cell;
}

void AllianceSkillLayer::OpenDonationPopup(int32_t skillid) {
    auto* const popup = OpenPopup<AllianceSkillDonationHUD>();
    if (!popup) return;
    const Def::AllianceSkillType type{skillid};
    const int32_t maxExp = Service<StaticDataContainer>().GetAllianceSkillMaxLevelExp(type);
    popup->SetHint(Def::GetAllianceSkillName(type) + '\n' +
                   GetNextLevelText(type, GetSkillExp(skillid)));
    popup->SetMaxCoins(std::max(0, maxExp - GetSkillExp(skillid)));
    popup->Listen(popup->OnConfirm,
                  [skillid](int32_t coins) { MyAlliance().Donate(skillid, coins); });
}

}  // namespace ruvo
