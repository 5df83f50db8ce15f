#include "ui/Components.h"

#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "ui/adverts/AdvertHUD.h"
#include "ui/adverts/AdvertSign.h"
#include "ui/effects/AnimateEventManager.h"
#include "ui/effects/AutoEffects.h"
#include "ui/effects/CurveScaler.h"
#include "ui/effects/ExpBar.h"
#include "ui/effects/OutlinePlus.h"
#include "ui/effects/SkewUIImage.h"
#include "ui/effects/TapParticleMgr.h"
#include "ui/effects/UIAutoMoveLoop.h"
#include "ui/effects/UIMoveInOut.h"
#include "ui/env/EnvAnimators.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/env/HomeReplaceEnv.h"
#include "ui/env/ReplaceableEnvObject.h"
#include "ui/env/ScreenCameraTransition.h"
#include "ui/lists/GridView.h"
#include "ui/lists/LoopView.h"
#include "ui/lists/PullSign.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/lists/SlideControl.h"
#include "ui/lists/UIRepeatSelector.h"
#include "ui/lists/UITwoHandleSlider.h"
#include "ui/lists/VExpandGridView.h"
#include "ui/lists/ValueSlider.h"
#include "ui/popups/CommonHUD.h"
#include "ui/popups/CreateProfileHUD.h"
#include "ui/popups/HUD.h"
#include "ui/popups/InputHUD.h"
#include "ui/screens/SceneManager.h"
#include "ui/screens/UIBackgroundController.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"
#include "ui/screens/UIHolder.h"
#include "ui/screens/UIText.h"
#include "ui/touch/RaycastColliderCamera.h"
#include "ui/widgets/CommonButtons.h"
#include "ui/widgets/CommonCurrencyGroup.h"
#include "ui/widgets/PlayerCards.h"
#include "ui/widgets/RepeatingButton.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

void RegisterUiComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        AdvertHUD,
        AdvertSign,
        UIExtension::OutlinePlus,
        SkewUIImage,
        GridView,
        RefreshableGridview,
        PullSign,
        LoopView,
        LoopViewTouchArea,
        VExpandGridView,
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
        LoadingHUD,
        EnvReplaceData,
        GameLobbyMainReplaceEnv,
        HomeReplaceEnv,
        ScreenCameraTransition,
        FlagShapeKey,
        BeforeStartScene,
        RaycastColliderCamera,
        AnimateEventCallback,
        AutoFlash,
        AutoRotate,
        CurveScaler,
        ExpBar,
        TapParticleMgr,
        TapParticleObject,
        UIAutoMoveLoop,
        UIMoveInOut,
        CommonCurrencyGroup,
        CommonPlayerIcon,
        CommonHelpBtn,
        CommonBestCommandUI,
        CommonSortButtonDisplay,
        RepeatingButton,
        WorldImage,
        Arrival
    >();
    // clang-format on
}

}  // namespace ruvo
