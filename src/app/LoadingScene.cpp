#include "app/LoadingScene.h"

#include "app/ServerFiles.h"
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
        if (!isReachable || trying.IsRunning() || SceneManager::Instance().IsLoading()) return;
        attempts = 0;
        trying = Start(Reconnect(0));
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
    if (!network.isConnected()) return void(trying = Start(Reconnect()));
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *network.currentConnection());
}

void LoadingScene::KeepTrying() {
    constexpr int32_t most = 3;
    auto& network = NetworkHelper::Instance();
    // Who is on the way to the title has given up.
    if (trying.IsRunning() || HUDController::Instance().AnyAlert() ||
        SceneManager::Instance().IsLoading()) {
        return;
    }
    if (wasRefused) {
        network.Disconnect(false);
        return GoToTitle();
    }
    if (network.isConnected() || network.IsConnecting()) return;
    if (attempts < most) return void(trying = Start(Reconnect()));
    network.ShowNetworkError();
}

host::Routine LoadingScene::Reconnect(float wait) {
    ++attempts;
    co_await host::RealSeconds(wait);
    const ServerFilesCheck files;
    co_await host::Until([&] { return files.IsOver(); });
    if (SceneManager::Instance().IsLoading()) co_return;
    files.HaveChanged() ? GoToTitle() : NetworkHelper::Instance().Reconnect();
}

void LoadingScene::GoToTitle() {
    Service<ProfileManager>().clear();
    SceneManager::Instance().replaceScene("MainGameStart");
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
