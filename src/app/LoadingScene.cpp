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
        // If another scene is loading, the player has given up reconnecting.
        if (!isReachable || reconnectRoutine.IsRunning() || SceneManager::Instance().IsLoading())
            return;
        attempts = 0;
        reconnectRoutine = Start(Reconnect(0));
    });
}

void LoadingScene::onSceneLoaded(const Dictionary& data) {
    if (data.Get(kFunction) != "reload") return;
    // Moves the cover behind popups, which must be visible while reconnecting.
    cover->SetSortingLayer("HUD");
    cover->SetSortingOrder(0);
    auto& network = NetworkHelper::Instance();
    Log::Info(std::string("onSceneLoaded ") + (network.isConnected() ? "True" : "False"));
    isReloading = true;
    Start(PollServer());
    Keep(NotificationHelper::Instance().On(NotificationDef::kEventPlayerProfileCancel,
                                           [this] { wasRejected = true; }));
    // Discards the player's data, which no screen uses any more. The login replaces it.
    if (Service<ProfileManager>().IsSignedIn()) Me().clear();
    if (!network.isConnected()) return void(reconnectRoutine = Start(Reconnect()));
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *network.currentConnection());
}

void LoadingScene::UpdateReconnection() {
    constexpr int32_t most = 3;
    auto& network = NetworkHelper::Instance();
    // If the title is loading, the player has given up.
    if (reconnectRoutine.IsRunning() || HUDController::Instance().AnyAlert() ||
        SceneManager::Instance().IsLoading()) {
        return;
    }
    if (wasRejected) {
        network.Disconnect(false);
        return GoToTitle();
    }
    if (network.isConnected() || network.IsConnecting()) return;
    if (attempts < most) return void(reconnectRoutine = Start(Reconnect()));
    network.ShowNetworkError();
}

host::Routine LoadingScene::Reconnect(float wait) {
    ++attempts;
    co_await host::RealSeconds(wait);
    const ServerFilesCheck files;
    co_await host::Until([&] { return files.IsFinished(); });
    if (SceneManager::Instance().IsLoading()) co_return;
    files.HaveChanged() ? GoToTitle() : NetworkHelper::Instance().Reconnect();
}

void LoadingScene::GoToTitle() {
    Service<ProfileManager>().clear();
    SceneManager::Instance().replaceScene("MainGameStart");
}

host::Routine LoadingScene::PollServer() {
    for (;;) {
        co_await host::RealSeconds(1);
        NetworkHelper::Instance().ProbeServer();
    }
}

void LoadingScene::OnFrame() {
    if (isReloading) UpdateReconnection();
}

}  // namespace ruvo
