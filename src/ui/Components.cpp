#include "ui/Components.h"

#include "app/AdvertHUD.h"
#include "app/AppUpdateHUD.h"
#include "app/DownloadMgr.h"
#include "app/GameStartScene.h"
#include "app/LoadingScene.h"
#include "app/NewsHUD.h"
#include "app/SceneManager.h"
#include "app/WebViewHUD.h"
#include "base/Services.h"
#include "battle/hud/BallSlots.h"
#include "battle/hud/BattleCounters.h"
#include "battle/hud/BattleDamageGUI.h"
#include "battle/hud/BattleEnemyLabel.h"
#include "battle/hud/BattleResultLayer.h"
#include "battle/hud/BattleResultPopup.h"
#include "battle/hud/BattleSettingPopup.h"
#include "battle/hud/BattleSettingSkill.h"
#include "battle/hud/BattleUIActionQ.h"
#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/hud/BattleUIParticleMgr.h"
#include "battle/hud/BuffStateItem.h"
#include "battle/hud/CharacterGUI.h"
#include "battle/hud/RuvoDetailBattleResult.h"
#include "battle/hud/UIBallPool.h"
#include "battle/hud/UIBallPoolInputPanel.h"
#include "battle/hud/UIBattleBallClickEffect.h"
#include "battle/hud/UIBattleBuffTip.h"
#include "battle/hud/UIBattleQTEGroup.h"
#include "battle/presentation/AnimatControl.h"
#include "battle/presentation/AnimationActiveObjects.h"
#include "battle/presentation/BaseParticle.h"
#include "battle/presentation/BattleEnv19.h"
#include "battle/presentation/Battlefield.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/EffectParts.h"
#include "battle/presentation/GameStartAnimation.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "battle/presentation/RangedAttackObjects.h"
#ifdef RUVO_DEVELOPER
#include "battle/hud/developer/Components.h"
#endif
#include "battle/scene/MainGameScene.h"
#include "connection/MainGameControl.h"
#include "connection/demo/DemoGame.h"
#include "creatures/AttributeInfoHUD.h"
#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/GameCharacterSkillCell.h"
#include "creatures/RuvoDetails.h"
#include "creatures/SkillDetailHUD.h"
#include "creatures/teams/TeamEditMemberGroup.h"
#include "creatures/teams/TeamEditReplaceEnv.h"
#include "home/HomeScene.h"
#include "home/HomeTeam.h"
#include "home/env/CreatureStage.h"
#include "home/env/EnvAnimators.h"
#include "home/env/EnvReplaceMgr.h"
#include "home/env/HomeReplaceEnv.h"
#include "host/objects/ComponentTypes.h"
#include "tutorial/TutorialGate.h"
#include "tutorial/TutorialUiHolderHandler.h"
#include "ui/effects/AnimateEventManager.h"
#include "ui/effects/AutoEffects.h"
#include "ui/effects/CurveScaler.h"
#include "ui/effects/ExpBar.h"
#include "ui/effects/OutlinePlus.h"
#include "ui/effects/SkewUIImage.h"
#include "ui/effects/TapParticleMgr.h"
#include "ui/effects/UIAutoMoveLoop.h"
#include "ui/effects/UIAwakeTintColor.h"
#include "ui/effects/UIMoveInOut.h"
#include "ui/lists/CommonGridViewItem.h"
#include "ui/lists/DragDropGridView.h"
#include "ui/lists/LoopView.h"
#include "ui/lists/PageGridView.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/lists/SlideControl.h"
#include "ui/lists/UIRepeatSelector.h"
#include "ui/lists/UITwoHandleSlider.h"
#include "ui/lists/VExpandGridView.h"
#include "ui/lists/ValueSlider.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/GotItemHUD.h"
#include "ui/popups/InputHUD.h"
#include "ui/screens/UIButton.h"
#include "ui/touch/RaycastBlocker.h"
#include "ui/widgets/CommonButtons.h"
#include "ui/widgets/CommonCurrencyGroup.h"
#include "ui/widgets/CommonTagGroup.h"
#include "ui/widgets/PlayerCards.h"
#include "ui/widgets/UIImageText.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

void RegisterUiComponents() {
    // clang-format off
    Service<host::ComponentTypes>().Register<
        AnimatControl,
        AnimationEventReceiver,
        CharacterBody,
        BaseParticle,
        Battlefield,
        MainGameRuvoPositionHandler,
        GuardParticle,
        ParticlePlayDestroy,
        ParticleCollisionReceiver,
        ColliderTriggerReceiver,
        billboard,
        QuadShadow,
        ConfusionParticle,
        baseFlyingObject,
        OnGroundFlyingObject,
        InstantHideFlyingObject,
        TeleportRangedObject,
        LaserRangedObject,
        CameraMotionMgr,
        ShakeHandle,
        GameStartCamClip,
        NormalCamClip,
        BattleAttackCamClip,
        GameEndCamClip,
        CameraLookAt,
        MainGameBackgroundMgr,
        baseBackgroundObject,
        UltraENVBackground,
        BattleEnv19,
        BattleEnv19Side,
        BattleEnv19Template,
        GameStartAnimation,
        AnimationActiveObjects,
        CharacterGUI,
        BattleUIDisplayMgr,
        SelectTargetMgr,
        BattleUIReadyCounter,
        BattleSettingGroupGUI,
        BattleSettingPopup,
        BattleSettingIconGroup,
        BattleSettingIcon,
        BattleSettingSkill,
        BattleSettingSkillGroup,
        CharStateDisplay,
        UICharDisplayBuff,
        BuffStateItem,
        UIBattleBuffTip,
        UIBattleBuffTipCell,
        BattleDamageGUI,
        DamageTextDisplay,
        BattleEnemyLabel,
        BattleResultPopup,
        BattleResultPopupItemGroup,
        BattleResultPopupGridViewItem,
        BattleResultPopupRuvoGroup,
        BattleResultPopupRuvoEXP,
        BattleResultPopupCharHUD,
        BattleResultLevelUpEffect,
        BattleResultLayer,
        BattleResultMemberGroup,
        BattleResultMemeberInfo,
        BattleResultGridViewItem,
        RuvoDetailBattleResult,
        BattleTimerGUI,
        BattleComboGUI,
        BattleUIActionQ,
        BattleUIActionQCharIcon,
        BattleUIParticleMgr,
        BattleUIClickCommand,
        BattleUISkillCommand,
        BattleUIParticle,
        BattleUITransportCommand,
        UIBattleQTEGroup,
        UIBattleQTEGroup_VsIcon,
        UIBattleQTEGroupResult,
        UIBallPool,
        UIBattleSlider,
        UIBattleFireFever,
        UIBattleFireQTE,
        UIBattleTimeLine,
        UIBattleBallRecord,
        UIBattleBallRecordSlot,
        UIComboGroup,
        UIComboGroupCell,
        UIBattleFeverActiveGroup,
        UIBattleQTEBallIcon,
        UIBattleQTERequirement,
        UIBattleQTERequirement_BallCount,
        UIBattleQTERequirement_BallCountCell,
        UIBattleQTERequirement_CommandCount,
        UIBattleQTERequirement_CommandCountCell,
        UIBallPoolInputPanel,
        UIBattleBallCell,
        GlidingImage,
        UIBattleBallClickEffect,
        UIBattleBallClickEffectCell,
        BallUIHandler,
        UIBattleBallPoolMask,
        AnimatedGridLayout,
        BattleInputGrid,
        BattlePrefillGrid,
        BattleMainBallColumn,
        BattlePreFiller,
        BattleQueueUpBall,
        UIExtension::OutlinePlus,
        SkewUIImage,
        GridView,
        DragDropGridView,
        OnDropArea,
        DragDropArea,
        RefreshableGridview,
        PageGridView,
        LoopView,
        LoopViewTouchArea,
        CommonGridViewItem,
        VExpandGridView,
        VExpandableCell,
        SlideControl,
        UITwoHandleSlider,
        UITwoHandleSliderHandler,
        ValueSlider,
        SettingSlider,
        UIRepeatSelector,
        UIHolder,
        UIBackgroundBase,
        UIBackgroundBlur,
        CameraTexture,
        UIBaseView,
        UIButton,
        V2UIButton,
        UIText,
        CommonHUD,
        CreateProfileHUD,
        InputHUD,
        GotItemHUD,
        GotItemContent,
        GotItemListContent,
        GotItemGridViewItem,
        LoadingHUD,
        AdvertHUD,
        AppUpdateHUD,
        NewsHUD,
        NewLoopViewItem,
        WebViewHUD,
        DownloadUi,
        DownloadMgr,
        LoadingScene,
        GameStartScene,
        GameStartUILayer,
        MainGameScene,
        HomeScene,
        HomeGreetingLayer,
        HomeTeam,
        EnvReplaceData,
        CharStutasReplaceEnv,
        CharHandbookReplaceEnv,
        GameLobbyMainReplaceEnv,
        HomeReplaceEnv,
        TeamEditReplaceEnv,
        env11_spin,
        env15_boat,
        env20_Blink,
        env20_floatingice,
        BeforeStartScene,
        RaycastBlocker,
        RaycastColliderCamera,
        AlphaControl,
        AnimateEventCallback,
        AutoFlash,
        AutoRawImageUV,
        AutoRotate,
        AutoScale,
        CurveScaler,
        ExpBar,
        TapParticleMgr,
        TapParticleObject,
        UIAutoMoveLoop,
        UIAwakeTintColor,
        UIMoveInOut,
        DemoGame,
        MainGameControl,
        TutorialGate,
        TutorialUiHolderHandler,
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
        GameCharacterAttributeInfoCell,
        GameCharacterAttributeInfoGroup,
        HandBookAttrGroup,
        RuvoDetailNewCharacter,
        RuvoDetailWithIcon,
        AttributeInfoHUD,
        GameCharacterSkillCell,
        GameCharacterSkillContent,
        SkillDetailHUD,
        TeamEditTeamIdx,
        TeamEditMemberGroup,
        TeamEditMemberInfo,
        TeamCharPreview,
        TeamEditMemberDetail,
        CommonCurrencyGroup,
        CommonPlayerIcon,
        UICommonPlayerDetail,
        CommonHelpBtn,
        CommonBestCommandUI,
        CommonSortButtonDisplay,
        CommonTagGroup,
        UIImageText,
        WorldImage,
        Arrival
    >();
    // clang-format on
#ifdef RUVO_DEVELOPER
    RegisterDeveloperComponents();
#endif
}

}  // namespace ruvo
