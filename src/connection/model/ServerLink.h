#pragma once

#include "base/Log.h"
#include "host/objects/Object.h"
#include "wire/Message.h"
#include "wire/messages/RequestsUnderWay.h"

namespace ruvo {

/// How the game speaks to the server. The connection takes its place behind it at the start of the
/// program. Exists once.
///
///     link.send(C2SRuvoLevelUp::Build(cost, uid), *this, [this] { RefreshView(); });
class ServerLink {
public:
    /// False when it was left out: without a connection, or because the player has just paid for
    /// the same and waits for it. Then `whenRefused` is never called.
    template <std::derived_from<OutComeRequest> Request>
    bool send(const Request& request, std::function<void(const Refusal&)> whenRefused = nullptr) {
        return SendEncoded({request.type, SubjectOf(request), std::move(whenRefused)},
                           EncodeRequest(request));
    }
    /// Calls `whenRefused`, which may take the refusal, when a request that was sent comes to
    /// nothing while `sender` still exists.
    template <std::derived_from<OutComeRequest> Request, class Action>
    bool send(const Request& request, const host::Object& sender, Action whenRefused) {
        return send(request, [self = host::Ref(&sender),
                              act = std::move(whenRefused)](const Refusal& refusal) mutable {
            if (!self) return;
            if constexpr (std::invocable<Action&>) {
                act();
            } else {
                act(refusal);
            }
        });
    }
    /// For what the player has not asked for: nobody waits for the answer.
    template <std::derived_from<OutComeRequest> Request>
    bool SendUnseen(const Request& request) {
        return SendEncoded({.type = request.type, .isSeen = false}, EncodeRequest(request));
    }
    bool SendEncoded(RequestsUnderWay::Request request, MessageBody body);

    RequestsUnderWay underWay;

    std::function<bool()> isConnected = [] { return false; };
    /// Shows the player that there is something to wait for.
    std::function<void()> showWaiting = [] {};
    std::function<void(InnerGamePacketType, MessageBody)> deliver = [](InnerGamePacketType,
                                                                       const MessageBody&) {
        Log::Error("A request is lost, since the program has no connection.");
    };

private:
    template <class Request>
    static std::string SubjectOf(const Request& request) {
        if constexpr (requires { request.Subject(); }) {
            return request.Subject().value_or("");
        } else {
            return "";
        }
    }
};

}  // namespace ruvo
