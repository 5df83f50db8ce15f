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
        // While another scene is loading, this one doesn't need to reconnect.
        if (!isReachable || reconnectCoroutine.IsRunning() || SceneManager::Instance().IsLoading())
            return;
        reconnectAttemptCount = 0;
        reconnectCoroutine = Start(Reconnect(0));
    });
}

void LoadingScene::onSceneLoaded(const Dictionary& data) {
    if (data.Get(kAction) != "reload") return;
    // Moves the cover behind popups, which must be visible while reconnecting.
    coverCanvas->SetSortingLayer("HUD");
    coverCanvas->SetSortingOrder(0);
    auto& network = NetworkHelper::Instance();
    Log::Info(std::string("onSceneLoaded ") + (network.isConnected() ? "True" : "False"));
    isReconnecting = true;
    Start(PollServer());
    Keep(NotificationHelper::Instance().On(NotificationDef::kEventPlayerProfileCancel,
                                           [this] { isLoginRejected = true; }));
    // Discards the player's data, which no screen uses any more. The login replaces it.
    if (Service<ProfileManager>().IsSignedIn()) Me().clear();
    if (!network.isConnected()) return void(reconnectCoroutine = Start(Reconnect()));
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *network.currentConnection());
}

void LoadingScene::UpdateReconnection() {
    constexpr int32_t maxAttempts = 3;
    auto& network = NetworkHelper::Instance();
    // If another scene is loading, reconnecting has succeeded or been abandoned.
    if (reconnectCoroutine.IsRunning() || HUDController::Instance().AnyAlert() ||
        SceneManager::Instance().IsLoading()) {
        return;
    }
    if (isLoginRejected) {
        network.Disconnect(false);
        return OpenTitleScene();
    }
    if (network.isConnected() || network.IsConnecting()) return;
    if (reconnectAttemptCount < maxAttempts) return void(reconnectCoroutine = Start(Reconnect()));
    network.ShowNetworkError();
}

host::Coroutine LoadingScene::Reconnect(float delay) {
    ++reconnectAttemptCount;
    co_await host::RealSeconds(delay);
    const ServerFilesCheck filesCheck;
    co_await host::Until([&] { return filesCheck.IsFinished(); });
    if (SceneManager::Instance().IsLoading()) co_return;
    filesCheck.HaveFilesChanged() ? OpenTitleScene() : NetworkHelper::Instance().Reconnect();
}

void LoadingScene::OpenTitleScene() {
    Service<ProfileManager>().clear();
    SceneManager::Instance().replaceScene("MainGameStart");
}

host::Coroutine LoadingScene::PollServer() {
    for (;;) {
        co_await host::RealSeconds(1);
        NetworkHelper::Instance().ProbeServer();
    }
}

void LoadingScene::OnFrame() {
    if (isReconnecting) UpdateReconnection();
}

}  // namespace ruvo
