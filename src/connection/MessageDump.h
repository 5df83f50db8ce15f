#pragma once

#include "wire/Message.h"

namespace ruvo {

/// Writes what client and server say to each other into the log, for developers. Exists once.
class MessageDump {
public:
    /// Off unless "Settings.json~" says otherwise.
    bool isOn = false;

    /// Messages about accounts and logins are never written.
    void Write(std::string_view words, InnerGamePacketType type, const MessageBody& body) const;
};

}  // namespace ruvo
