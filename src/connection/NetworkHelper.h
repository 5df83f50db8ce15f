#pragma once

#include "base/JsonSerializer.h"
#include "base/Services.h"
#include "connection/NetworkBaseReceiver.h"
#include "connection/SimpleSocket.h"
#include "connection/model/ServerLink.h"
#include "host/objects/Object.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// Manages the connection to the game server, and monitors whether the server responds. All
/// requests are sent through this class. A singleton.
class NetworkHelper {
public:
    static NetworkHelper& Instance() { return Service<NetworkHelper>(); }
    NetworkHelper();
    ~NetworkHelper();

    /// Does nothing if already connected or connecting.
    void ConnectSocket(const std::string& ip, int32_t port);
    /// Reconnects to the last server.
    void Reconnect();
    /// `isuser` is true if the player requested the disconnect.
    void Disconnect(bool isuser);

    bool isConnected() const { return curSocketConnection && curSocketConnection->isConnected(); }
    /// True while a connection attempt is pending.
    bool IsConnecting() const { return startService >= 0 && !isConnected(); }
    const std::shared_ptr<SimpleSocket>& currentConnection() const { return curSocketConnection; }
    /// Whether the player requested the last disconnect.
    bool WasDisconnectedByPlayer() const { return disconnectBySelf; }

    /// Same as `ServerLink::send`.
    template <std::derived_from<OutComeRequest> Request>
    bool send(const Request& request) {
        return Service<ServerLink>().send(request);
    }
    /// Sends a BSON document and expects no response. Only used by the demo match.
    void send(const Json& document);

    /// Opens a popup that reports the connection error, unless it is already open. Its button
    /// returns the player to the title screen.
    void ShowNetworkError();
    /// While the popup of `ShowNetworkError` is open, checks whether the server is reachable again.
    /// Reports success through `UNetworkReachability`.
    void ProbeServer();

private:
    void SendMessageBody(InnerGamePacketType type, MessageBody body) const;
    /// Cancels the previous attempt and starts a new one.
    void Open(const std::string& ip, int32_t port);
    /// Closes the current connection, if any, and ignores its remaining events.
    void CloseConnection();
    /// Starts checking every few seconds that the connection is up and the server responds.
    void StartMonitoring();
    void StopMonitoring();
    void CheckNetworkConnectivity();
    /// Fails all pending requests and notifies listeners of the disconnect.
    void HandleDisconnect();
    /// Closes the connection, or cancels the pending attempt, at the player's request. The title
    /// screen then reconnects.
    void AbortConnection();

    void DidSocketConnected();
    void DidReceivedPacket(const MessageBody& body);
    void DidSocketDisconnected();

    NetworkBaseReceiver netReceiver;
    std::shared_ptr<SimpleSocket> curSocketConnection;
    int32_t attemptId = 0;
    std::string lastConnectedIp;
    int32_t lastConnectedPort = 0;
    /// The resolved address of the last server, and whether the last attempt reached it.
    host::NetworkAddress serverAddress;
    bool wasServerReached = false;
    /// The timer that monitors the connection, or -1 if there is none.
    int32_t startService = -1;
    bool disconnectBySelf = false;
    host::Ref<HUD> errorHud;
    Subscription errorClickSubscription;
    Subscription reachabilitySubscription;
};

}  // namespace ruvo
