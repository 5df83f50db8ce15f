#pragma once

#include "wire/Message.h"

namespace ruvo {

/// Dispatches server messages to their handlers.
class NetworkBaseReceiver {
public:
    /// Decodes a message and invokes its handler. Throws if the message is malformed. Must be
    /// called on the main thread.
    void ReceiveCommand(const MessageBody& data) const;
};

}  // namespace ruvo
