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
    const auto info = MyAlliance().FullInfo();
    const AllianceSkill* const learned = info ? info->skills.Find(skillid) : nullptr;
    return learned ? learned->exp : 0;
}

}  // namespace

void AllianceSkillLayer::OnCreated() {
    AlliancePage::OnCreated();
    uiGridView->SetDelegates(*this);
    Listen(btnOverview->Clicked, [] { OpenPopup<AllianceSkillHUD>(); });
}

void AllianceSkillLayer::Show() {
    AlliancePage::Show();
    uiGridView->ScrollToTop();
}

void AllianceSkillLayer::OnAllianceInfoChanged(const AllianceManager::InfoChange& change) {
    if (change.status == AllianceManager::InfoUpdate::Skill) Redraw();
}

int AllianceSkillLayer::numberOfItems(GridView&) {
    // Row 0 of the table isn't a skill.
    return std::max(0, Service<StaticDataContainer>().GetAllianceSkillData().Count() - 1);
}

GridViewItem& AllianceSkillLayer::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell = grid.TakeCell<AllianceSkillGridViewItem>("Prefab/Cell/AllianceSkillGridViewItem");
    cell.onClick = [this](int index) { OpenDonationPopup(index + 1); };
    cell.InitView(Def::AllianceSkillType{idx + 1}, GetSkillExp(idx + 1));
    return cell;
}

void AllianceSkillLayer::OpenDonationPopup(int32_t skillid) {
    auto* const hud = OpenPopup<AllianceSkillDonationHUD>();
    if (!hud) return;
    const Def::AllianceSkillType type{skillid};
    const int32_t most = Service<StaticDataContainer>().GetAllianceSkillMaxLevelExp(type);
    hud->SetHint(Def::GetAllianceSkillName(type) + '\n' +
                 GetNextLevelText(type, GetSkillExp(skillid)));
    hud->SetMaxCoins(std::max(0, most - GetSkillExp(skillid)));
    hud->Listen(hud->OnConfirm, [skillid](int32_t coins) { MyAlliance().Donate(skillid, coins); });
}

}  // namespace ruvo
