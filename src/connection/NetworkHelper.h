#pragma once

#include "base/JsonSerializer.h"
#include "base/Services.h"
#include "connection/NetworkBaseReceiver.h"
#include "connection/SimpleSocket.h"
#include "connection/model/ServerLink.h"
#include "host/objects/Object.h"
#include "ui/popups/HUD.h"

namespace ruvo {

/// A singleton that manages and monitors the connection to the game server.
class NetworkHelper {
public:
    static NetworkHelper& Instance() { return Service<NetworkHelper>(); }
    NetworkHelper();
    ~NetworkHelper();

    /// Connects to the game server. Does nothing if already connected or connecting.
    void ConnectSocket(const std::string& ip, int32_t port);
    /// Reconnects to the most recently used server.
    void Reconnect();
    /// Closes the connection, if open. `isuser` is true if the player initiated the disconnect.
    void Disconnect(bool isuser);

    bool isConnected() const { return curSocketConnection && curSocketConnection->isConnected(); }
    /// Returns true while a connection attempt is in progress.
    bool IsConnecting() const { return startService >= 0 && !isConnected(); }
    const std::shared_ptr<SimpleSocket>& currentConnection() const { return curSocketConnection; }
    /// Returns true if the player has disconnected since the last connection attempt began.
    bool WasDisconnectedByPlayer() const { return disconnectBySelf; }

    /// Sends a request through `ServerLink`. Returns false if the request can't be sent.
    template <std::derived_from<OutComeRequest> Request>
    bool send(const Request& request) {
        return Service<ServerLink>().send(request);
    }
    /// Sends a BSON document without expecting a response. Only used by the demo match.
    void send(const Json& document);

    /// Opens a connection error popup unless one is already open. Its button returns to the title
    /// screen.
    void ShowNetworkError();
    /// If the connection error popup is open, checks whether the server is reachable again. Reports
    /// success through `UNetworkReachability`.
    void ProbeServer();

private:
    void SendMessageBody(InnerGamePacketType type, MessageBody body) const;
    /// Closes the current connection, if any, and starts a new connection attempt.
    void Open(const std::string& ip, int32_t port);
    /// Closes the current connection, if any, and ignores any further events from it.
    void CloseConnection();
    /// Starts a timer that periodically checks whether the connection is open and the server is
    /// responding.
    void StartMonitoring();
    void StopMonitoring();
    void CheckNetworkConnectivity();
    /// Fails all pending requests and notifies listeners of the disconnect.
    void HandleDisconnect();
    /// Closes the connection or cancels the current connection attempt.
    void AbortConnection();

    void DidSocketConnected();
    void DidReceivedPacket(const MessageBody& body);
    void DidSocketDisconnected();

    NetworkBaseReceiver netReceiver;
    std::shared_ptr<SimpleSocket> curSocketConnection;
    int32_t connectionAttemptId = 0;
    std::string lastConnectedIp;
    int32_t lastConnectedPort = 0;
    /// The resolved address of the most recently used server.
    host::NetworkAddress serverAddress;
    /// Whether the last connection attempt reached the server.
    bool wasServerReached = false;
    /// The ID of the connection monitoring timer, or -1 if monitoring is stopped.
    int32_t startService = -1;
    bool disconnectBySelf = false;
    host::Ref<HUD> errorHud;
    Subscription errorClickSubscription;
    Subscription reachabilitySubscription;
};

}  // namespace ruvo
