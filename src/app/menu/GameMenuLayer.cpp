#include "app/menu/GameMenuLayer.h"

#include "app/MainApplication.h"
#include "app/WebViewHUD.h"
#include "app/menu/GameSettingHUD.h"
#include "app/model/Settings.h"
#include "connection/NetworkHelper.h"
#include "connection/model/ServerLink.h"
#include "definitions/def/Screens.h"
#include "ui/NativeWrapper.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

void GameMenuLayer::OnCreated() {
    UIBaseView::OnCreated();
    const auto openOnClick = [this](UIButton& button, std::string_view screen) {
        Listen(button.Clicked, [this, screen] { Holder()->Push(screen); });
    };
    openOnClick(*btnHandBook, "GeneralCharacterHandBookLayer");
    openOnClick(*btnJoinAlliance, "AllianceMainLayer");
    openOnClick(*btnShop, "GameInventoryLayer_Item");
#ifdef RUVO_DEVELOPER
    if (MainApplication::Instance().EnableDebugMode) {
        if (btnTransferPet) {
            btnTransferPet->Show();
            openOnClick(*btnTransferPet, "Developer/GameTransferPetLayer");
        }
        btnLevelup->Show();
        openOnClick(*btnLevelup, "Developer/GameLevelUpLayer");
        introVideoButton->Show();
        Listen(introVideoButton->Clicked,
               [] { SceneManager::Instance().replaceScene(Def::SceneVideo); });
    }
#endif
    Listen(btnAcEdit->Clicked, [] { OpenPopup<AccountEditHUD>(); });
    Listen(btnSetting->Clicked, [] { OpenPopup<GameSettingHUD>(); });
    Listen(btnWebsite->Clicked, [this] { OpenWebsite(); });
    Listen(btnOTP->Clicked, [] { Service<ServerLink>().send(C2SRequestOTP::Build()); });
    Listen(btnContact->Clicked, [] {
        NativeWrapper::Instance().SendMailSupport(Service<Settings>().supportEmail,
                                                  "Regarding support", "");
    });
    Listen(btnBackToTitle->Clicked, [] { NetworkHelper::Instance().Disconnect(true); });
}

void GameMenuLayer::OpenWebsite() {
    // The page's address is in the version file, which isn't available if downloads are disabled.
    const auto& config = MainApplication::Instance().appConfig;
    const std::string page = config ? config->WebUrl() : Service<Settings>().shareUrl;
    if (page.empty()) return ShowMessage("web/title", LanguageMgr::getText("web/none"));
    OpenPopup<WebViewHUD>({{WebViewHUD::kWebViewLink, page}});
}

void LobbyCreateLayer::OnCreated() {
    UIBaseView::OnCreated();
    Listen(btnRealTime->Clicked, [this] { Holder()->Push("GameInvitationLayer"); });
    Listen(btnAggressive->Clicked, [this] { Holder()->Push("GameAggressionLayer"); });
}

}  // namespace ruvo
