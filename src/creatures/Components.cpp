#include "ui/Components.h"

#include "base/Services.h"
#include "creatures/AttributeInfoHUD.h"
#include "creatures/GameCharacterBigIcon.h"
#include "creatures/GameCharacterCellParts.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/GameCharacterName.h"
#include "creatures/GameCharacterSkillCell.h"
#include "creatures/RuvoAttributeBasicUI.h"
#include "creatures/RuvoAttributeCommonUI.h"
#include "creatures/SkillDetailHUD.h"
#include "creatures/SkillSigns.h"
#include "creatures/UseLpPotionHUD.h"
#include "creatures/ZeroLpHUD.h"
#include "creatures/body/AnimatControl.h"
#include "creatures/body/CreatureStage.h"
#ifdef RUVO_DEVELOPER
#include "creatures/developer/Components.h"
#endif
#include "creatures/info/GameCharacterInfoLayer.h"
#include "creatures/inventory/ExileRuvoConfirmHUD.h"
#include "creatures/inventory/GeneralCharacterHandBookLayer.h"
#include "creatures/inventory/Inventorylayer.h"
#include "creatures/inventory/OnceRuvoLayer.h"
#include "creatures/items/GotItemContent.h"
#include "creatures/items/GotItemHUD.h"
#include "creatures/items/UIImageText.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "creatures/picker/SortingHUD.h"
#include "creatures/teams/TeamCharPreview.h"
#include "creatures/teams/TeamEditMemberDetail.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/teams/TeamEditReplaceEnv.h"
#include "creatures/teams/TeamEditUILayer.h"
#include "creatures/teams/TeamViewBaseLayer.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterCreatureComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        AnimatControl,
        AnimationEventReceiver,
        GotItemHUD,
        GotItemContent,
        GotItemListContent,
        GotItemGridViewItem,
        CharStutasReplaceEnv,
        TeamEditReplaceEnv,
        GameCharacterGridViewItemCell,
        GameCharacterGridViewItemCell_Egg,
        GameCharacterGridViewItemCell_Jail,
        GameCharacterGridViewItemCell_Item,
        RuvoAttributeBasicUI,
        RuvoAttributeBasicUICell,
        GameCharacterAttributeContent,
        RuvoAttributeCommonUI,
        RuvoAttributeCommonUICell,
        GameCharacterBigIcon,
        GameCharacterName,
        AttributeInfoHUD,
        GameCharacterSkillCell,
        GameCharacterSkillContent,
        SkillDetailHUD,
        SkillSigns,
        RuvoSelectHUD,
        RuvoSelectHUDTitle,
        RuvoSelectHUDTitleCell,
        SortingHUD,
        ZeroLpHUD,
        UseLpPotionHUD,
        UseLpPotionHUDItemCell,
        GameCharacterInfoLayer,
        RuvoWindow,
        Inventorylayer,
        InventoryRuvoPage,
        InventoryEggPage,
        InventoryPartnerPage,
        ExileRuvoConfirmHUD,
        OnceRuvoLayer,
        GeneralCharacterHandBookLayer,
        TeamEditUILayer,
        TeamEditTeamIdx,
        TeamEditMemberGroup,
        TeamEditMemberInfo,
        TeamCharPreview,
        TeamEditMemberDetail,
        UIImageText
    >();
    // clang-format on
#ifdef RUVO_DEVELOPER
    RegisterPreviewComponents();
#endif
}

}  // namespace ruvo
