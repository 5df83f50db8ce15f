#pragma once

#include "base/Log.h"
#include "host/objects/Object.h"
#include "wire/Message.h"
#include "wire/messages/PendingRequests.h"

namespace ruvo {

/// A singleton that sends requests to the server through callbacks set by `NetworkHelper`.
///
///     link.send(C2SRuvoLevelUp::Build(cost, uid), *this, [this] { RefreshView(); });
class ServerLink {
public:
    /// Sends a request. Returns false if there is no connection or if a paid request of the same
    /// type is still pending. Calls `onFailure` if the request is sent but fails.
    template <std::derived_from<OutComeRequest> Request>
    bool send(const Request& request,
              std::function<void(const RequestFailure&)> onFailure = nullptr) {
        return SendEncoded({request.type, GetTargetId(request), std::move(onFailure)},
                           EncodeRequest(request));
    }
    /// Sends a request. Calls `onFailure` if the request fails, unless `sender` has been destroyed
    /// by then. `onFailure` takes a `RequestFailure` or no argument.
    template <std::derived_from<OutComeRequest> Request, class Action>
    bool send(const Request& request, const host::Object& sender, Action onFailure) {
        return send(request, [self = host::Ref(&sender),
                              act = std::move(onFailure)](const RequestFailure& failure) mutable {
            if (!self) return;
            if constexpr (std::invocable<Action&>) {
                act();
            } else {
                act(failure);
            }
        });
    }
    /// Sends a request without showing the loading indicator.
    template <std::derived_from<OutComeRequest> Request>
    bool SendInBackground(const Request& request) {
        return SendEncoded({.type = request.type, .isPlayerWaiting = false},
                           EncodeRequest(request));
    }
    bool SendEncoded(PendingRequests::Request request, MessageBody body);

    PendingRequests pendingRequests;

    std::function<bool()> isConnected = [] { return false; };
    /// Shows the loading indicator, or an error if there is no connection.
    std::function<void()> showLoadingIndicator = [] {};
    std::function<void(InnerGamePacketType, MessageBody)> sendMessage = [](InnerGamePacketType,
                                                                           const MessageBody&) {
        Log::Error("Dropped a request, because this program has no connection to a server");
    };

private:
    template <class Request>
    static std::string GetTargetId(const Request& request) {
        if constexpr (requires { request.TargetId(); }) {
            return request.TargetId().value_or("");
        } else {
            return "";
        }
    }
};

}  // namespace ruvo
