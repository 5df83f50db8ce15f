#include "ui/Components.h"

#include "base/Services.h"
#include "home/GameHomeScene.h"
#include "home/HomeDefaultLayer.h"
#include "home/HomeDefaultOverlay.h"
#include "home/HomeTitleBar.h"
#include "home/news/NewsHUD.h"
#include "home/town/CameraDragger.h"
#include "home/town/NavCharacterManager.h"
#include "host/objects/ComponentRegistry.h"
#ifdef RUVO_DEVELOPER
#include "home/developer/CreatureForms.h"
#endif

namespace ruvo {

void RegisterHomeComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        GameHomeScene,
        HomeDefaultLayer,
        HomeDefaultOverlay,
        HomeSubButtonPanel,
        HomeTitleBar,
        MenuScene3D,
        SceneHitObject,
        CameraLerp,
        CameraDragger,
        NavCharacterManager,
        WalkableGround,
        NavAgent,
        NewsHUD,
        NewLoopViewItem
    >();
    // clang-format on
#ifdef RUVO_DEVELOPER
    Service<host::ComponentRegistry>().Register<GameTransferLayer, GameLevelUpLayer>();
#endif
}

}  // namespace ruvo
