#pragma once

#include <functional>

#include "base/Log.h"
#include "wire/Message.h"

namespace ruvo {

/// How the models speak to the server. The connection takes its place behind it at the start of the
/// program. Exists once.
class ServerLink {
public:
    template <std::derived_from<OutComeRequest> Request>
    void send(const Request& request) const {
        MessageBody body = EncodeRequest(request);
        if (!body.empty()) deliver(request.type, std::move(body));
    }

    std::function<bool()> isConnected = [] { return false; };
    std::function<void(InnerGamePacketType, MessageBody)> deliver = [](InnerGamePacketType,
                                                                       const MessageBody&) {
        Log::Error("A request is lost, since the program has no connection.");
    };
};

}  // namespace ruvo
