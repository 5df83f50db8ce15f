#include "ui/Components.h"

#include "base/Services.h"
#include "battle/hud/BattleDamageGUI.h"
#include "battle/hud/BattleEnemyLabel.h"
#include "battle/hud/BattleMeters.h"
#include "battle/hud/BattleResultPopup.h"
#include "battle/hud/BattleResultPopupCharHUD.h"
#include "battle/hud/BattleResultPopupItemGroup.h"
#include "battle/hud/BattleResultPopupRuvoGroup.h"
#include "battle/hud/BattleSettingGroupGUI.h"
#include "battle/hud/BattleSettingIconGroup.h"
#include "battle/hud/BattleSettingPopup.h"
#include "battle/hud/BattleUIActionQ.h"
#include "battle/hud/BattleUIActionQCharIcon.h"
#include "battle/hud/BattleUIDisplayMgr.h"
#include "battle/hud/BattleUIReadyCounter.h"
#include "battle/hud/CharStateDisplay.h"
#include "battle/hud/CharacterGUI.h"
#include "battle/hud/SelectTargetMgr.h"
#include "battle/hud/UIBallPool.h"
#include "battle/hud/UIBallPoolInputPanel.h"
#include "battle/hud/UIBattleBallCell.h"
#include "battle/hud/UIBattleBallClickEffect.h"
#include "battle/hud/UIBattleBallRecord.h"
#include "battle/hud/UIBattleBuffTip.h"
#include "battle/hud/UIBattleQTEBallIcon.h"
#include "battle/hud/UIBattleQTEGroup.h"
#include "battle/hud/UIBattleQTEGroup_VsIcon.h"
#include "battle/hud/UIBattleQTERequirement.h"
#include "battle/hud/UICharDisplayBuff.h"
#include "battle/hud/UIComboGroup.h"
#include "battle/presentation/AttackCamClips.h"
#include "battle/presentation/BaseParticle.h"
#include "battle/presentation/BattleEnv19.h"
#include "battle/presentation/Battlefield.h"
#include "battle/presentation/CameraClips.h"
#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/CharacterBody.h"
#include "battle/presentation/EffectParts.h"
#include "battle/presentation/GameStartAnimation.h"
#include "battle/presentation/MainGameBackgroundMgr.h"
#include "battle/presentation/MainGameRuvoPositionHandler.h"
#include "battle/presentation/RangedAttackObjects.h"
#include "battle/presentation/ShakeHandle.h"
#include "battle/presentation/baseBackgroundObject.h"
#include "battle/scene/MainGameScene.h"
#include "host/objects/ComponentRegistry.h"
#ifdef RUVO_DEVELOPER
#include "battle/hud/developer/Components.h"
#endif

namespace ruvo {

void RegisterBattleComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        CharacterBody,
        BaseParticle,
        Battlefield,
        MainGameRuvoPositionHandler,
        GuardParticle,
        ParticlePlayDestroy,
        ParticleCollisionReceiver,
        ColliderTriggerReceiver,
        baseFlyingObject,
        TeleportRangedObject,
        LaserRangedObject,
        CameraMotionMgr,
        ShakeHandle,
        GameStartCamClip,
        NormalCamClip,
        BattleAttackCamClip,
        UltraCamClip,
        GameEndCamClip,
        MainGameBackgroundMgr,
        baseBackgroundObject,
        UltraENVBackground,
        BattleEnv19,
        BattleEnv19Side,
        BattleEnv19Template,
        GameStartAnimation,
        CharacterGUI,
        BattleUIDisplayMgr,
        SelectTargetMgr,
        BattleUIReadyCounter,
        BattleSettingGroupGUI,
        BattleSettingPopup,
        BattleSettingIconGroup,
        BattleSettingIcon,
        CharStateDisplay,
        UICharDisplayBuff,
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
        BattleUIActionQ,
        BattleUIActionQCharIcon,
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
        MainGameScene
    >();
    // clang-format on
#ifdef RUVO_DEVELOPER
    RegisterDeveloperComponents();
#endif
}

}  // namespace ruvo
