#pragma once

#include "wire/Message.h"

namespace ruvo {

/// Dispatches server messages to their handlers.
class NetworkBaseReceiver {
public:
    /// Decodes a message and invokes its handler. Must be called on the main thread, in the order
    /// in which the messages arrive. Throws without changing any state if the message is malformed.
    void ReceiveCommand(const MessageBody& data) const;
};

}  // namespace ruvo
