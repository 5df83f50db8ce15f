#include "ui/Components.h"

#include "alliance/AllianceHomeLayer.h"
#include "alliance/AllianceMainLayer.h"
#include "alliance/AlliancePopups.h"
#include "alliance/board/AllianceNoticeGridViewItem.h"
#include "alliance/board/AllianceNoticeLayer.h"
#include "alliance/coat/AllianceCoatEditGridViewItem.h"
#include "alliance/coat/AllianceCoatEditLayer.h"
#include "alliance/coat/AllianceCoatingHUD.h"
#include "alliance/hatchery/AllianceHatchGridViewItem.h"
#include "alliance/hatchery/AllianceHatchLayer.h"
#include "alliance/hatchery/AllianceHatchLayerTop.h"
#include "alliance/joining/AllianceBrowserLayer.h"
#include "alliance/joining/AllianceCreateConfirmHUD.h"
#include "alliance/joining/AllianceCreateGroupLayer.h"
#include "alliance/joining/AllianceDetailInputSubLayer.h"
#include "alliance/joining/AllianceDetailSubLayer.h"
#include "alliance/joining/AllianceInfoEditHUD.h"
#include "alliance/joining/AllianceInfoGridViewItem.h"
#include "alliance/joining/AllianceInfoLayer.h"
#include "alliance/joining/AllianceJoinGroupLayer.h"
#include "alliance/joining/AllianceRankingLayer.h"
#include "alliance/members/AllianceManageHUD.h"
#include "alliance/members/AllianceMemberLayer.h"
#include "alliance/members/AllianceMemberSortingHUD.h"
#include "alliance/skills/AllianceSkillDonationHUD.h"
#include "alliance/skills/AllianceSkillGridViewItem.h"
#include "alliance/skills/AllianceSkillHUD.h"
#include "alliance/skills/AllianceSkillLayer.h"
#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterAllianceComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        AllianceActionButton,
        AllianceBrowserLayer,
        AllianceCoatEditGridViewItem,
        AllianceCoatEditLayer,
        AllianceCoatEditSelectionPopup,
        AllianceCoatObject,
        AllianceCoatingHUD,
        AllianceCommonHUD,
        AllianceCreateConfirmHUD,
        AllianceCreateGroupLayer,
        AllianceDetailInputSubLayer,
        AllianceDetailSubLayer,
        AllianceFacts,
        AllianceHatchGridViewItem,
        AllianceHatchLayer,
        AllianceHatchLayerTop,
        AllianceHomeLayer,
        AllianceInfoEditHUD,
        AllianceInfoGridViewItem,
        AllianceInfoLayer,
        AllianceJoinGroupLayer,
        AllianceMainLayer,
        AllianceManageHUD,
        AllianceMemberGridViewItem,
        AllianceMemberLayer,
        AllianceMemberSortBtnDisplay,
        AllianceMemberSortingHUD,
        AllianceModeSelection,
        AllianceNoticeGridViewItem,
        AllianceNoticeLayer,
        AllianceRankingLayer,
        AllianceSkillDonationHUD,
        AllianceSkillGridViewItem,
        AllianceSkillHUD,
        AllianceSkillHUDCell,
        AllianceSkillLayer
    >();
    // clang-format on
}

}  // namespace ruvo
