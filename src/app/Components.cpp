#include "app/Components.h"

#include "app/AppUpdateHUD.h"
#include "app/GameStartScene.h"
#include "app/GameStartUILayer.h"
#include "app/GameStartVideo.h"
#include "app/LoadingScene.h"
#include "app/Overlays.h"
#include "app/WebViewHUD.h"
#include "app/menu/GameMenuLayer.h"
#include "app/menu/GameSettingHUD.h"
#include "base/Services.h"
#include "host/objects/ComponentRegistry.h"
#include "ui/Components.h"

namespace ruvo {

void RegisterAppComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        AppUpdateHUD,
        BuildOverlay,
        FPSDrawer,
        WebViewHUD,
        LoadingScene,
        GameStartScene,
        GameStartUILayer,
        GameStartVideoScene,
        UiGameStartVideo,
        GameMenuLayer,
        GameSettingHUD,
        AccountEditHUD,
        LobbyCreateLayer
    >();
    // clang-format on
}

void RegisterComponents() {
    RegisterUiComponents();
    RegisterCreatureComponents();
    RegisterConnectionComponents();
    RegisterBattleComponents();
    RegisterHomeComponents();
    RegisterDungeonComponents();
    RegisterShopComponents();
    RegisterItemComponents();
    RegisterMarketComponents();
    RegisterBreedingComponents();
    RegisterHatchingComponents();
    RegisterAllianceComponents();
    RegisterFriendComponents();
    RegisterChatComponents();
    RegisterMailComponents();
    RegisterRankingComponents();
    RegisterLobbyComponents();
    RegisterInvasionComponents();
    RegisterTutorialComponents();
    RegisterAppComponents();
}

}  // namespace ruvo
