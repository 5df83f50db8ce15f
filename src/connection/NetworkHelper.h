#pragma once

#include "base/JsonForm.h"
#include "base/Services.h"
#include "connection/NetworkBaseReceiver.h"
#include "connection/SimpleSocket.h"
#include "connection/model/ServerLink.h"
#include "host/objects/Object.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// The connection to the game server. It watches over the connection, and every request leaves
/// through it. Exists once.
class NetworkHelper {
public:
    static NetworkHelper& Instance() { return Service<NetworkHelper>(); }
    NetworkHelper();
    ~NetworkHelper();

    /// Does nothing while a connection stands or is being made.
    void ConnectSocket(const std::string& ip, int32_t port);
    /// To where it was connected last.
    void Reconnect();
    /// `isuser` tells whether the player has asked for it.
    void Disconnect(bool isuser);

    bool isConnected() const { return curSocketConnection && curSocketConnection->isConnected(); }
    /// An attempt is being made and watched.
    bool IsConnecting() const { return startService >= 0 && !isConnected(); }
    const std::shared_ptr<SimpleSocket>& currentConnection() const { return curSocketConnection; }
    /// Whether the player asked for the last disconnect.
    bool IsDisconnectBySelf() const { return disconnectBySelf; }

    /// The same as `ServerLink::send`.
    template <std::derived_from<OutComeRequest> Request>
    bool send(const Request& request) {
        return Service<ServerLink>().send(request);
    }
    /// Sends a document as BSON, which only the demonstration match speaks. Nobody waits for it.
    void send(const Json& document);

    /// Tells the player, once, that there is no connection. From there the way leads to the title.
    void ShowNetworkError();
    /// While the player reads that, finds out whether the server can be reached again, and tells it
    /// as the device's network (`UNetworkReachability`).
    void LookForServer();

private:
    void Write(InnerGamePacketType type, MessageBody body) const;
    /// Begins an attempt, and ends the one before.
    void Open(const std::string& ip, int32_t port);
    /// Whatever is still to come from it is ignored.
    void EndAttempt();
    /// Looks every few seconds whether there is a connection, and whether the server answers.
    void Watch();
    void StopWatching();
    void CheckNetworkConnectivity();
    /// What was under way has come to nothing.
    void TellDisconnected();
    /// Ends a connection for the player, even one that is still being made. Nothing is heard of it
    /// any more, and the title begins with a new one.
    void GiveUp();

    void DidSocketConnected();
    void DidReceivedPacket(const MessageBody& body);
    void DidSocketDisconnected();

    NetworkBaseReceiver netReceiver;
    std::shared_ptr<SimpleSocket> curSocketConnection;
    int32_t attempt = 0;
    std::string lastConnectedIp;
    int32_t lastConnectedPort = 0;
    /// Where that was, and whether the last attempt found somebody there.
    host::NetworkAddress server;
    bool wasReached = false;
    /// The timer that watches over the connection, or -1.
    int32_t startService = -1;
    bool disconnectBySelf = false;
    host::Ref<HUD> errorHud;
    Subscription errorClick;
    Subscription reachability;
};

}  // namespace ruvo
