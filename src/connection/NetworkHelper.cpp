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
    // The network's thread ends before the queue into which it hands its work.
    ThreadHelper::InitThreadHandler();
    Service<host::Network>();

    auto& link = Service<ServerLink>();
    link.isConnected = [this] { return isConnected(); };
    link.showWaiting = [this] {
        isConnected() ? void(HUDController::createLoadingHUD()) : ShowNetworkError();
    };
    link.deliver = [this](InnerGamePacketType type, MessageBody body) {
        Write(type, std::move(body));
    };
    reachability = UNetworkReachability::Instance().OnNetworkStatuseChanged.Subscribe(
        [this](bool isReachable) {
            if (!isReachable) Disconnect(false);
        });
}

NetworkHelper::~NetworkHelper() {
    if (curSocketConnection) curSocketConnection->Disconnect();
}

void NetworkHelper::ConnectSocket(const std::string& ip, int32_t port) {
    // An attempt that has been given up must not stand in the way of the next one.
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
    } catch (const std::exception& problem) {
        Log::Exception("The game server cannot be reached", problem);
        CheckNetworkConnectivity();
    }
}

void NetworkHelper::Open(const std::string& ip, int32_t port) {
    EndAttempt();
    const int32_t current = attempt;
    wasReached = false;
    const auto onMainThread = [this, current](auto step) {
        return [this, current, step](auto... data) {
            ThreadHelper::RunInMainThread(
                [this, current, step](const auto&... handed) {
                    if (current == attempt) step(handed...);
                },
                std::move(data)...);
        };
    };
    server = host::ResolveHost(ip, static_cast<uint16_t>(port)).at(0);
    curSocketConnection = SimpleSocket::Create(
        server, {onMainThread([this] { DidSocketConnected(); }),
                 onMainThread([this](const MessageBody& body) { DidReceivedPacket(body); }),
                 onMainThread([this] { DidSocketDisconnected(); })});
    Watch();
}

void NetworkHelper::Reconnect() {
    if (!lastConnectedIp.empty() && lastConnectedPort > 0) {
        // The call replaces what it is given.
        ConnectSocket(std::string(lastConnectedIp), lastConnectedPort);
    }
}

void NetworkHelper::Disconnect(bool isuser) {
    // The other side may just have ended it, which the main thread has still to hear.
    if (isuser && curSocketConnection) disconnectBySelf = true;
    if (!isConnected()) return;
    disconnectBySelf = isuser;
    curSocketConnection->Disconnect();
}

void NetworkHelper::Watch() {
    constexpr int64_t secondsBetweenChecks = 3;
    StopWatching();
    startService = QmScheduler::Instance().SetInterval(
        TimeSpan{secondsBetweenChecks * TimeSpan::ticksPerSecond},
        // After the device has slept, the server gets its time to answer as always.
        [this] { CheckNetworkConnectivity(); }, QmScheduler::ScheduleFlags::DoNotQueue);
}

void NetworkHelper::StopWatching() {
    if (startService >= 0) QmScheduler::Instance().RemoveHandler(std::exchange(startService, -1));
}

void NetworkHelper::CheckNetworkConnectivity() {
    // Its end is about to be told.
    if (curSocketConnection &&
        curSocketConnection->State() == SimpleSocket::SocketConnectingState::disconnecting) {
        return;
    }
    if (!isConnected()) {
        TellDisconnected();
        ShowNetworkError();
    } else if (!Service<ServerLink>().underWay.Check()) {
        Log::Error("The game server does not answer");
        Disconnect(false);
    }
}

void NetworkHelper::TellDisconnected() {
    StopWatching();
    HUDController::DismissLoadingHUD();
    Service<ServerLink>().underWay.LoseAll();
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
    errorClick = hud->OnAlertButtonDidClickEvent.Subscribe([](HUD&, int32_t button) {
        if (button != HUD::kBtnConfirm) return;
        NetworkHelper::Instance().GiveUp();
        Service<ProfileManager>().clear();
        SceneManager::Instance().replaceScene("MainGameStart");
    });
    hud->push(true);
}

void NetworkHelper::LookForServer() {
    // Behind a server that lets nobody in, the player must have time to give up.
    if (!errorHud || wasReached || IsConnecting() || server.ip.empty()) return;
    // An attempt that was given up could still lead in, before anybody has looked whether the
    // server has changed.
    EndAttempt();
    auto& network = Service<host::Network>();
    const auto visitor = std::make_shared<host::TcpSocket>(network);
    visitor->Connect(server, [](const std::string& problem) {
        if (!problem.empty()) return;
        ThreadHelper::RunInMainThread(
            [] { UNetworkReachability::Instance().SetIsConnectable(true); });
    });
    network.After(std::chrono::seconds(3), [visitor] { visitor->Close(); });
}

void NetworkHelper::EndAttempt() {
    ++attempt;
    if (curSocketConnection) std::exchange(curSocketConnection, nullptr)->Disconnect();
}

void NetworkHelper::GiveUp() {
    EndAttempt();
    disconnectBySelf = true;
    TellDisconnected();
}

void NetworkHelper::DidSocketConnected() {
    wasReached = true;
    if (const host::Ref<HUD> shown = std::exchange(errorHud, nullptr)) shown->Dismiss();
    // The watch may have given this one up.
    if (startService < 0) Watch();
    NotificationHelper::Instance().notice(NotificationDef::kEventSocketConnected,
                                          *curSocketConnection);
}

void NetworkHelper::DidReceivedPacket(const MessageBody& body) {
    HUDController::DismissLoadingHUD();
    std::vector<RequestsUnderWay::Request> over;
    try {
        over = Service<ServerLink>().underWay.Hear(body);
        netReceiver.ReceiveCommand(body);
    } catch (...) {
        Log::CurrentException("A message of the game server has failed");
        // What answers nothing costs only itself.
        if (over.empty()) return;
        if (over.back().whenRefused) over.back().whenRefused({});
        if (over.back().isSeen) ShowNetworkError();
    }
}

void NetworkHelper::DidSocketDisconnected() {
    Log::Info("The connection with the game server has ended");
    const bool wasAwaited = Service<ServerLink>().underWay.IsAwaited();
    curSocketConnection.reset();
    TellDisconnected();
    // Who has signed in is brought back by the scenes.
    if (wasAwaited && !disconnectBySelf && !Service<ProfileManager>().IsSignedIn()) {
        ShowNetworkError();
    }
}

void NetworkHelper::send(const Json& document) {
    if (isConnected()) {
        curSocketConnection->Send({PacketType::kStreamPacket, Json::to_bson(document)});
    }
}

void NetworkHelper::Write(InnerGamePacketType type, MessageBody body) const {
    if (!isConnected()) return;
    Log::Info("Request: " + std::string(FindMessage(type)->name));
    Service<MessageDump>().Write("Request ", type, body);
    curSocketConnection->Send({PacketType::kStreamPacket, std::move(body)});
}

}  // namespace ruvo
