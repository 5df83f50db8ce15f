#pragma once

#include <functional>

#include "base/Log.h"
#include "wire/Message.h"

namespace ruvo {

/// How the models speak to the server. The connection takes its place behind it at the start of the
/// program. Exists once.
class ServerLink {
public:
    /// False when it was left out, because the player has just paid for the same and waits for it.
    template <std::derived_from<OutComeRequest> Request>
    bool send(const Request& request) const {
        if (isPending(request.type)) return false;
        MessageBody body = EncodeRequest(request);
        if (!body.empty()) deliver(request.type, std::move(body));
        return true;
    }

    std::function<bool()> isConnected = [] { return false; };
    std::function<bool(InnerGamePacketType)> isPending = [](InnerGamePacketType) { return false; };
    std::function<void(InnerGamePacketType, MessageBody)> deliver = [](InnerGamePacketType,
                                                                       const MessageBody&) {
        Log::Error("A request is lost, since the program has no connection.");
    };
};

}  // namespace ruvo
