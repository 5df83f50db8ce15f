#pragma once

#include "wire/Message.h"

namespace ruvo {

/// A singleton that logs the messages exchanged with the server, for debugging.
class MessageDump {
public:
    /// Whether logging is enabled. Set by "logMessages" in "Settings.json~".
    bool isOn = false;

    /// Logs a message, preceded by `prefix`. Skips account and login messages, because they may
    /// contain credentials.
    void LogMessage(std::string_view prefix, InnerGamePacketType type,
                    const MessageBody& body) const;
};

}  // namespace ruvo
