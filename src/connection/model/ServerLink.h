#pragma once

#include "base/Log.h"
#include "host/objects/Object.h"
#include "wire/Message.h"
#include "wire/messages/PendingRequests.h"

namespace ruvo {

/// Sends requests to the server, using callbacks that `NetworkHelper` sets at startup. A singleton.
///
///     link.send(C2SRuvoLevelUp::Build(cost, uid), *this, [this] { RefreshView(); });
class ServerLink {
public:
    /// Sends a request, and calls `onFailure` if it fails. Returns false if the request can't be
    /// sent, because there is no connection or because a paid request of the same type is still
    /// pending. In that case `onFailure` is never called.
    template <std::derived_from<OutComeRequest> Request>
    bool send(const Request& request,
              std::function<void(const RequestFailure&)> onFailure = nullptr) {
        return SendEncoded({request.type, GetSubject(request), std::move(onFailure)},
                           EncodeRequest(request));
    }
    /// Same, but calls `onFailure` only while `sender` exists. `onFailure` takes a `RequestFailure`
    /// or no argument.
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
    /// Sends a request that the player didn't initiate. Shows no loading indicator.
    template <std::derived_from<OutComeRequest> Request>
    bool SendInBackground(const Request& request) {
        return SendEncoded({.type = request.type, .isPlayerWaiting = false},
                           EncodeRequest(request));
    }
    bool SendEncoded(PendingRequests::Request request, MessageBody body);

    PendingRequests pendingRequests;

    std::function<bool()> isConnected = [] { return false; };
    /// Shows the loading indicator, or an error if there is no connection.
    std::function<void()> showWaiting = [] {};
    std::function<void(InnerGamePacketType, MessageBody)> deliver = [](InnerGamePacketType,
                                                                       const MessageBody&) {
        Log::Error("Dropped a request, because this program has no connection to a server");
    };

private:
    template <class Request>
    static std::string GetSubject(const Request& request) {
        if constexpr (requires { request.Subject(); }) {
            return request.Subject().value_or("");
        } else {
            return "";
        }
    }
};

}  // namespace ruvo
