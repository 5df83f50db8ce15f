#pragma once

#include "wire/Message.h"

namespace ruvo {

/// Logs the messages between client and server for debugging. A singleton.
class MessageDump {
public:
    /// Enabled by "logMessages" in "Settings.json~".
    bool isOn = false;

    /// Logs a message, prefixed with `prefix`. Skips account and login messages.
    void Write(std::string_view prefix, InnerGamePacketType type, const MessageBody& body) const;
};

}  // namespace ruvo
