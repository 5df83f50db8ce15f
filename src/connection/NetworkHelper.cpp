#include "connection/NetworkHelper.h"

#include "base/Json.h"
#include "base/Log.h"
#include "base/Text.h"
#include "connection/MessageDump.h"
#include "connection/UNetworkReachability.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "core/QmScheduler.h"
#include "core/ThreadHelper.h"
#include "definitions/LanguageMgr.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/HUDController.h"
#include "ui/screens/SceneManager.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

NetworkHelper::NetworkHelper() {
    // Services are destroyed in reverse order of creation. Creating the main-thread queue first
    // keeps it alive until the network thread, which posts to it, has stopped.
    ThreadHelper::InitThreadHandler();
    Service<host::Network>();

    auto& link = Service<ServerLink>();
    link.isConnected = [this] { return isConnected(); };
    link.showLoadingIndicator = [this] {
        isConnected() ? void(HUDController::createLoadingHUD()) : ShowNetworkError();
    };
    link.sendMessage = [this](InnerGamePacketType type, MessageBody body) {
        SendMessageBody(type, std::move(body));
    };
    reachabilitySubscription = UNetworkReachability::Instance().OnNetworkStatuseChanged.Subscribe(
        [this](bool isReachable) {
            if (!isReachable) Disconnect(false);
        });
}

NetworkHelper::~NetworkHelper() {
    if (curSocketConnection) curSocketConnection->Disconnect();
}

void NetworkHelper::ConnectSocket(const std::string& ip, int32_t port) {
    // An attempt that is no longer monitored must not block a new one.
    const bool isConnecting =
        startService >= 0 && curSocketConnection &&
        curSocketConnection->State() == SimpleSocket::SocketConnectingState::connecting;
    if (isConnected() || isConnecting) return;

    disconnectBySelf = false;
    lastConnectedIp = ip;
    lastConnectedPort = port;
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketStartConnect);
    Log::Info(Format("ConnectSocket: {0} : {1}", ip, port));
    try {
        Open(ip, port);
    } catch (const std::exception& error) {
        Log::Exception("Can't connect to the game server", error);
        CheckNetworkConnectivity();
    }
}

void NetworkHelper::Open(const std::string& ip, int32_t port) {
    CloseConnection();
    const int32_t current = connectionAttemptId;
    wasServerReached = false;
    const auto onMainThread = [this, current](auto step) {
        return [this, current, step](auto... data) {
            ThreadHelper::RunInMainThread(
                [this, current, step](const auto&... args) {
                    if (current == connectionAttemptId) step(args...);
                },
                std::move(data)...);
        };
    };
    serverAddress = host::ResolveHost(ip, static_cast<uint16_t>(port)).at(0);
    curSocketConnection = SimpleSocket::Create(
        serverAddress, {onMainThread([this] { DidSocketConnected(); }),
                        onMainThread([this](const MessageBody& body) { DidReceivedPacket(body); }),
                        onMainThread([this] { DidSocketDisconnected(); })});
    StartMonitoring();
}

void NetworkHelper::Reconnect() {
    if (!lastConnectedIp.empty() && lastConnectedPort > 0) {
        // Passes a copy, because `ConnectSocket` assigns to `lastConnectedIp`.
        ConnectSocket(std::string(lastConnectedIp), lastConnectedPort);
    }
}

void NetworkHelper::Disconnect(bool isuser) {
    // Set even if the connection has just been closed, because the main thread may not have been
    // notified yet.
    if (isuser && curSocketConnection) disconnectBySelf = true;
    if (!isConnected()) return;
    disconnectBySelf = isuser;
    curSocketConnection->Disconnect();
}

void NetworkHelper::StartMonitoring() {
    constexpr int64_t secondsBetweenChecks = 3;
    StopMonitoring();
    startService = QmScheduler::Instance().SetInterval(
        TimeSpan{secondsBetweenChecks * TimeSpan::ticksPerSecond},
        // `DoNotQueue` skips the checks that were missed while the device was asleep. Otherwise
        // they would count as time that the server took to respond.
        [this] { CheckNetworkConnectivity(); }, QmScheduler::ScheduleFlags::DoNotQueue);
}

void NetworkHelper::StopMonitoring() {
    if (startService >= 0) QmScheduler::Instance().RemoveHandler(std::exchange(startService, -1));
}

void NetworkHelper::CheckNetworkConnectivity() {
    // `DidSocketDisconnected` will follow shortly and handle this.
    if (curSocketConnection &&
        curSocketConnection->State() == SimpleSocket::SocketConnectingState::disconnecting) {
        return;
    }
    if (!isConnected()) {
        HandleDisconnect();
        ShowNetworkError();
    } else if (!Service<ServerLink>().pendingRequests.Check()) {
        Log::Error("The game server isn't responding");
        Disconnect(false);
    }
}

void NetworkHelper::HandleDisconnect() {
    StopMonitoring();
    HUDController::DismissLoadingHUD();
    Service<ServerLink>().pendingRequests.FailAll();
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketDisconnected, false);
}

void NetworkHelper::ShowNetworkError() {
    if (errorHud) return;
    HUD* const hud = HUDController::createHUD(
        LanguageMgr::getText("common/networkError/title"),
        disconnectBySelf ? "" : LanguageMgr::getText("common/networkError/disc"),
        HUD::HUDType::kConfirm);
    if (!hud) return;
    errorHud = hud;
    errorClickSubscription = hud->OnAlertButtonDidClickEvent.Subscribe([](HUD&, int32_t button) {
        if (button != HUD::kBtnConfirm) return;
        NetworkHelper::Instance().AbortConnection();
        Service<ProfileManager>().clear();
        SceneManager::Instance().replaceScene("MainGameStart");
    });
    hud->push(true);
}

void NetworkHelper::ProbeServer() {
    // If the server accepts connections but no logins (`wasServerReached`), each reconnect would
    // close the popup before the player can press its button.
    if (!errorHud || wasServerReached || IsConnecting() || serverAddress.ip.empty()) return;
    // Ends the previous attempt. It must not succeed before `LoadingScene` has checked whether the
    // server's files have changed.
    CloseConnection();
    auto& network = Service<host::Network>();
    const auto probeSocket = std::make_shared<host::TcpSocket>(network);
    probeSocket->Connect(serverAddress, [](const std::string& error) {
        if (!error.empty()) return;
        ThreadHelper::RunInMainThread([] { UNetworkReachability::Instance().SetReachable(true); });
    });
    network.PostDelayed(std::chrono::seconds(3), [probeSocket] { probeSocket->Close(); });
}

void NetworkHelper::CloseConnection() {
    ++connectionAttemptId;
    if (curSocketConnection) std::exchange(curSocketConnection, nullptr)->Disconnect();
}

void NetworkHelper::AbortConnection() {
    CloseConnection();
    disconnectBySelf = true;
    HandleDisconnect();
}

void NetworkHelper::DidSocketConnected() {
    wasServerReached = true;
    if (const host::Ref<HUD> openHud = std::exchange(errorHud, nullptr)) openHud->Dismiss();
    // The monitoring may have ended before the attempt succeeded.
    if (startService < 0) StartMonitoring();
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *curSocketConnection);
}

void NetworkHelper::DidReceivedPacket(const MessageBody& body) {
    HUDController::DismissLoadingHUD();
    std::vector<PendingRequests::Request> completedRequests;
    try {
        completedRequests = Service<ServerLink>().pendingRequests.ExtractCompleted(body);
        netReceiver.ReceiveCommand(body);
    } catch (...) {
        Log::CurrentException("Can't process a message from the game server");
        // If the message isn't a response, no request is affected.
        if (completedRequests.empty()) return;
        if (completedRequests.back().onFailure) completedRequests.back().onFailure({});
        if (completedRequests.back().isPlayerWaiting) ShowNetworkError();
    }
}

void NetworkHelper::DidSocketDisconnected() {
    Log::Info("Disconnected from the game server");
    const bool wasPlayerWaiting = Service<ServerLink>().pendingRequests.IsPlayerWaiting();
    curSocketConnection.reset();
    HandleDisconnect();
    // If the player is signed in, `LoadingScene` reconnects instead.
    if (wasPlayerWaiting && !disconnectBySelf && !Service<ProfileManager>().IsSignedIn()) {
        ShowNetworkError();
    }
}

void NetworkHelper::send(const Json& document) {
    if (isConnected()) {
        curSocketConnection->Send({PacketType::kStreamPacket, Json::to_bson(document)});
    }
}

void NetworkHelper::SendMessageBody(InnerGamePacketType type, MessageBody body) const {
    if (!isConnected()) return;
    Log::Info("Request: " + std::string(FindCatalogueEntry(type)->name));
    Service<MessageDump>().LogMessage("Request ", type, body);
    curSocketConnection->Send({PacketType::kStreamPacket, std::move(body)});
}

}  // namespace ruvo
