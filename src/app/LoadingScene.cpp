#include "app/LoadingScene.h"

#include "base/Log.h"
#include "connection/NetworkHelper.h"
#include "connection/UNetworkReachability.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"

namespace ruvo {

void LoadingScene::OnCreated() {
    WufScene::OnCreated();
    Listen(UNetworkReachability::Instance().OnNetworkStatuseChanged, [this](bool isReachable) {
        // Who is on the way to another scene has given up.
        if (!isReachable || SceneManager::Instance().IsLoading()) return;
        attempts = 0;
        NetworkHelper::Instance().Reconnect();
    });
}

void LoadingScene::onSceneLoaded(const Dictionary& data) {
    if (data.Get(kFunction) != "reload") return;
    // Nothing is hidden any more, and popups must be seen.
    cover->SetSortingLayer("HUD");
    cover->SetSortingOrder(0);
    auto& network = NetworkHelper::Instance();
    Log::Info(std::string("onSceneLoaded ") + (network.isConnected() ? "True" : "False"));
    isReloading = true;
    Start(LookForServer());
    Keep(NotificationHelper::Instance().On(NotificationDef::kEventPlayerProfileCancel,
                                           [this] { wasRefused = true; }));
    // No screen shows the player any more; the login brings everything anew.
    if (Service<ProfileManager>().IsSignedIn()) Me().clear();
    if (!network.isConnected()) return Start(Reconnect()), void();
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *network.currentConnection());
}

void LoadingScene::KeepTrying() {
    constexpr int32_t most = 3;
    auto& network = NetworkHelper::Instance();
    // Who is on the way to the title has given up.
    if (isAboutToTry || HUDController::Instance().AnyAlert() ||
        SceneManager::Instance().IsLoading()) {
        return;
    }
    if (wasRefused) {
        network.Disconnect(false);
        Service<ProfileManager>().clear();
        return SceneManager::Instance().replaceScene("MainGameStart");
    }
    if (network.isConnected() || network.IsConnecting()) return;
    if (attempts < most) return Start(Reconnect()), void();
    network.ShowNetworkError();
}

host::Routine LoadingScene::Reconnect() {
    isAboutToTry = true;
    ++attempts;
    co_await host::RealSeconds(0.5);
    isAboutToTry = false;
    if (!SceneManager::Instance().IsLoading()) NetworkHelper::Instance().Reconnect();
}

host::Routine LoadingScene::LookForServer() {
    for (;;) {
        co_await host::RealSeconds(1);
        NetworkHelper::Instance().LookForServer();
    }
}

void LoadingScene::OnFrame() {
    if (isReloading) KeepTrying();
}

}  // namespace ruvo
