#pragma once

#include "wire/Message.h"

namespace ruvo {

/// Dispatches server messages to their handlers.
class NetworkBaseReceiver {
public:
    /// Must be called on the main thread, in order of arrival. If the message is malformed, throws
    /// without changing any state.
    void ReceiveCommand(const MessageBody& data) const;
};

}  // namespace ruvo
