#pragma once

#include "wire/Message.h"

namespace ruvo {

/// The one way by which the server's messages reach the game.
class NetworkBaseReceiver {
public:
    /// On the main thread, in the order in which the messages came. Fails, before anything has
    /// changed, when a message can't be read.
    void ReceiveCommand(const MessageBody& data) const;
};

}  // namespace ruvo
