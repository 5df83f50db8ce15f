#include "app/LoadingScene.h"

#include "base/Log.h"
#include "connection/NetworkHelper.h"
#include "connection/UNetworkReachability.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "player/model/ProfileManager.h"

namespace ruvo {

void LoadingScene::onSceneLoaded(const Dictionary& data) {
    if (data.Get<std::string>("function") != "reload") return;
    // Nothing is hidden any more, and popups must be seen.
    cover->SetSortingOrder(0);
    auto& network = NetworkHelper::Instance();
    Log::Info(std::string("onSceneLoaded ") + (network.isConnected() ? "True" : "False"));
    // No screen shows the player any more; the login brings everything anew.
    if (Service<ProfileManager>().IsSignedIn()) Service<ProfileManager>().Me().clear();
    if (!network.isConnected()) return Start(Reconnect()), void();
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *network.currentConnection());
}

host::Routine LoadingScene::Reconnect() {
    co_await host::RealSeconds(0.5);
    NetworkHelper::Instance().Reconnect();
}

void LoadingScene::OnFrame() {
    const bool isConnectable = UNetworkReachability::Instance().IsConnectable();
    if (isConnectable && !wasConnectable) NetworkHelper::Instance().Reconnect();
    wasConnectable = isConnectable;
}

}  // namespace ruvo
