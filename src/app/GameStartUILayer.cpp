#include "app/GameStartUILayer.h"

#include "app/MainApplication.h"
#include "app/model/Settings.h"
#include "base/Numbers.h"
#include "connection/NetworkHelper.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "definitions/CCSpriteController.h"
#include "definitions/LanguageMgr.h"
#include "host/device/Download.h"
#include "host/ui/Tweens.h"
#include "player/model/ProfileManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/resources/AAssetBundleController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

namespace {

host::Tween FadeImageTo(host::Image& image, float alpha) {
    host::Color color = image.GetColor();
    color.a = alpha;
    return host::ColorTo(image, color, 1.3f);
}

void LogIn(NetworkHelper& network) {
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *network.currentConnection());
}

/// Deletes all downloads, shows a message, then restarts the title scene.
void ClearDownloadsAndRestart(std::string_view titleKey, std::string_view textKey) {
    AAssetBundleController::Instance().ClearAssetBundle();
    Service<host::DownloadCache>().Clear();
    ShowMessage(titleKey, LanguageMgr::getText(textKey),
                [] { SceneManager::Instance().replaceScene("BeforeStart"); });
}

}  // namespace

void GameStartUILayer::OnCreated() {
    UIBaseView::OnCreated();
    ActiveDownloadBar(false);
    ActiveCheckingTip(false);
    ActiveStartContent(false);
    for (const auto* const part : {&startGameButton, &loadProfileButton}) {
        UIButton& button = **part;
        Listen(button.Clicked, [this, &button] { OnButtonClick(button); });
    }
    Listen(clearCacheButton->Clicked, [this] { ShowClearCacheConfirmation(); });

    // Enables the buttons again after a failed connection or login, or when asking for a password.
    auto& bus = NotificationHelper::Instance();
    const auto enableButtons = [this] {
        isSendLogin = false;
        startGameButton->SetInteractable(true);
        loadProfileButton->SetInteractable(true);
    };
    Keep(bus.On(NotificationDef::kEventSocketDisconnected, enableButtons));
    Keep(bus.On(NotificationDef::kEventPlayerProfileCancel, enableButtons));
    Keep(bus.On(NotificationDef::kEventSocketConnected, [this, enableButtons] {
        isSendLogin = false;
        if (Service<ProfileManager>().requestOTP) enableButtons();
    }));
}

void GameStartUILayer::OnStarted() {
    const auto language = Service<LanguageMgr>().getLanguage();
    const bool isChinese = language == LanguageMgr::LanguageType::LANG_TC ||
                           language == LanguageMgr::LanguageType::LANG_SC;
    chineseLogo->SetActive(isChinese);
    englishLogo->SetActive(!isChinese);
    const float alpha = startGameImage->GetColor().a;
    host::PlayForever({FadeImageTo(*startGameImage, 0), FadeImageTo(*startGameImage, alpha)});
}

void GameStartUILayer::OnMessage(std::string_view name, const std::any&) {
    if (name != "OnAnimationEnd") return;
    animator->SetParameter("Play", 1);
    OnStartAnimationEnd();
}

void GameStartUILayer::SetDownloadBarValue(float fraction) {
    progressBarFill->SetFillAmount(fraction);
    percentageText->SetText(Format("{0}%", Truncate<int32_t>(fraction * 100)));
    particleGroup->UpdateValues(fraction);
}

void GameStartUILayer::ActiveDownloadBar(bool isActive) {
    GetNode().Find("LoadingBar")->SetActive(isActive);
}

void GameStartUILayer::ActiveCheckingTip(bool isActive) {
    statusText->GetNode().SetActive(isActive);
}

void GameStartUILayer::SetCheckingTipContent(std::string_view text) {
    statusText->SetText(text);
}

void GameStartUILayer::ActiveStartContent(bool isActive) {
    // The player ID depends on the server, which is identified by the version file. New players
    // have no ID yet.
    const std::string id = Service<ProfileManager>().UniqueIdentifier();
    playerIdText->GetNode().SetActive(isActive && !id.empty());
    playerIdText->SetText(LanguageMgr::getText("common/playerid") + " : " + id);
    loginGroup->SetAlpha(isActive ? 1 : 0);
    loginGroup->SetInteractable(isActive);
    loginGroup->SetBlocksRaycasts(isActive);
}

void GameStartUILayer::OnButtonClick(UIButton& button) {
    if (isSendLogin) return;
    Service<ProfileManager>().requestOTP = &button == loadProfileButton.Get();
    // Reloads the sprites, since those of an older version refer to files that no longer exist.
    auto& sprites = Service<CCSpriteController>();
    sprites.removeCCTexture();
    try {
        sprites.loadSpriteAltas(
            AAssetBundleController::Instance().GetBundleSprites("packedtexture"));
    } catch (const std::exception& error) {
        Log::Exception("Can't load the game's images", error);
        return ClearDownloadsAndRestart("common/error", "error/download");
    }
    button.SetInteractable(false);
    isSendLogin = true;

    const auto& config = MainApplication::Instance().appConfig;
    const auto& settings = Service<Settings>();
    const std::string domain = config ? config->ServerDomain() : settings.serverDomain;
    const int32_t port = config ? config->ServerPort() : settings.serverPort;
    Log::Info(Format("Connect server {0}/{1}", domain, port));
    auto& network = NetworkHelper::Instance();
    if (network.isConnected()) return LogIn(network);
    network.ConnectSocket(domain, port);
}

void GameStartUILayer::ShowClearCacheConfirmation() {
    ShowConfirmation(
        *this, "common/warning", LanguageMgr::getText("common/confirm/clearCache"),
        [] { ClearDownloadsAndRestart("commom/quit/title", "commom/alert/clearedCache"); });
}

}  // namespace ruvo
