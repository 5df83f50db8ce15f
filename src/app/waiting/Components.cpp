#include "app/waiting/Components.h"

#include "alliance/hatchery/waiting/AllianceHatchLayerBottom.h"
#include "alliance/members/waiting/AllianceManagePlayerDetail.h"
#include "alliance/skills/waiting/AllianceSkillLayerIconGroup.h"
#include "alliance/skills/waiting/AllianceSkillLayerInfo.h"
#include "alliance/waiting/AllianceBanners.h"
#include "app/waiting/DownloadMgr.h"
#include "base/Services.h"
#include "battle/hud/waiting/AnimatedGridLayout.h"
#include "battle/hud/waiting/BallSlots.h"
#include "battle/hud/waiting/BallUIHandler.h"
#include "battle/hud/waiting/BattleCounters.h"
#include "battle/hud/waiting/BattleResultLayer.h"
#include "battle/hud/waiting/BattleSettingSkill.h"
#include "battle/hud/waiting/BattleUIParticle.h"
#include "battle/hud/waiting/BattleUIParticleMgr.h"
#include "battle/hud/waiting/BattleUIParticles.h"
#include "battle/hud/waiting/BuffStateItem.h"
#include "battle/hud/waiting/RuvoDetailBattleResult.h"
#include "battle/hud/waiting/TestScripts.h"
#include "battle/hud/waiting/UIBattleBallPoolMask.h"
#include "battle/presentation/waiting/AnimationActiveObjects.h"
#include "battle/presentation/waiting/CameraLookAt.h"
#include "battle/presentation/waiting/EffectParts.h"
#include "battle/presentation/waiting/FlyingObjects.h"
#include "connection/waiting/DemoGame.h"
#include "creatures/body/waiting/CharHandbookReplaceEnv.h"
#include "creatures/inventory/waiting/OtherLists.h"
#include "creatures/inventory/waiting/PlainCells.h"
#include "creatures/waiting/RuvoDetails.h"
#include "economy/breeding/waiting/CoupleReplaceEnv.h"
#include "economy/market/waiting/AuctionGridViewItem.h"
#include "economy/market/waiting/AuctionSellLayer.h"
#include "economy/shop/waiting/ShopPackageItemText.h"
#include "home/town/waiting/NavMeshClick.h"
#include "home/waiting/AdditionToggle.h"
#include "home/waiting/BuildingLayers.h"
#include "host/device/Assets.h"
#include "host/objects/ComponentRegistry.h"
#include "social/chat/waiting/ChannelUIButton.h"
#include "social/invasion/waiting/TeamCells.h"
#include "social/lobby/waiting/LobbyPlayerContent.h"
#include "tutorial/waiting/TutorialObjectTarget.h"
#include "ui/effects/waiting/AutoEffects.h"
#include "ui/effects/waiting/UIAwakeTintColor.h"
#include "ui/env/waiting/EnvAnimators.h"
#include "ui/lists/VExpandableCell.h"
#include "ui/lists/waiting/CommonGridViewItem.h"
#include "ui/lists/waiting/DragDropGridView.h"
#include "ui/lists/waiting/DropAreas.h"
#include "ui/lists/waiting/PageGridView.h"
#include "ui/touch/waiting/RaycastBlocker.h"
#include "ui/widgets/waiting/CommonTagGroup.h"
#include "ui/widgets/waiting/UICommonPlayerDetail.h"

namespace ruvo {

void RegisterWaitingComponents() {
    Service<host::Assets>().Add("assets/waiting");
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        AdditionToggle,
        AllianceBannerGridViewItem,
        AllianceBanners,
        AllianceHatchLayerBottom,
        AllianceManagePlayerDetail,
        AllianceSkillLayerIconGroup,
        AllianceSkillLayerIconGroupv2,
        AllianceSkillLayerInfo,
        AllianceSkillLayerLoopViewItem,
        AlphaControl,
        AnimatedGridLayout,
        AnimationActiveObjects,
        AuctionGridViewItem,
        AuctionSellLayer,
        AutoRawImageUV,
        AutoScale,
        BallUIHandler,
        BattleComboGUI,
        BattleInputGrid,
        BattleMainBallColumn,
        BattlePreFiller,
        BattlePrefillGrid,
        BattleQueueUpBall,
        BattleResultGridViewItem,
        BattleResultLayer,
        BattleResultMemberGroup,
        BattleResultMemeberInfo,
        BattleSettingSkill,
        BattleSettingSkillGroup,
        BattleTimerGUI,
        BattleUIClickCommand,
        BattleUIParticle,
        BattleUIParticleMgr,
        BattleUISkillCommand,
        BattleUITransportCommand,
        BuffStateItem,
        CameraLookAt,
        CastleLayer,
        ChannelUIButton,
        CharHandbookReplaceEnv,
        CommonGridViewItem,
        CommonTagGroup,
        ConfusionParticle,
        CoupleEnvUIHandler,
        CoupleReplaceEnv,
        DemoGame,
        DownloadMgr,
        DownloadUi,
        DragDropArea,
        DragDropGridView,
        GameAggressionTeamGridViewItem,
        GameCharacterAttributeInfoCell,
        GameCharacterAttributeInfoGroup,
        GameCharacterListLayer,
        GameCharacterSellLayer,
        GameEggGridViewItemCell,
        GameJailGridViewCell,
        GeneralCharacterHandBookGridViewItem,
        HandBookAttrGroup,
        HomeBottomBar,
        HomeBuildingLayer,
        HomePVPCount,
        InstantHideFlyingObject,
        InventoryItemGridViewItem,
        LaboratoryLayer,
        LobbyPlayerContent,
        NavMeshClick,
        OnDropArea,
        OnGroundFlyingObject,
        PageGridView,
        QuadShadow,
        RaycastBlocker,
        RuvoDetailBattleResult,
        RuvoDetailNewCharacter,
        RuvoDetailWithIcon,
        ShopPackageItemText,
        TestCamMgr,
        TestCrossAppDataScene,
        TestRuntimeLookAt,
        TutorialObjectTarget,
        UIAwakeTintColor,
        UIBattleBallPoolMask,
        UICommonPlayerDetail,
        VExpandableCell,
        billboard,
        env11_spin,
        env15_boat,
        env20_Blink,
        env20_floatingice,
        testsizescipt
    >();
    // clang-format on
}

}  // namespace ruvo
