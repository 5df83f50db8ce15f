#include "connection/MessageDump.h"

#include "base/Log.h"
#include "wire/BodyText.h"
#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {

void MessageDump::LogMessage(std::string_view prefix, InnerGamePacketType type,
                             const MessageBody& body) const {
    const bool isSecret = type >= InnerGamePacketType::kAccountCreate &&
                          type <= InnerGamePacketType::kAccountGenerateOTPReceived;
    if (isOn && !isSecret) Log::Info(std::string(prefix) + FormatBodyText(body));
}

}  // namespace ruvo
