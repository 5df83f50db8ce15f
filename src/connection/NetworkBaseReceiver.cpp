#include "connection/NetworkBaseReceiver.h"

#include "base/Log.h"
#include "base/Services.h"
#include "connection/MessageDump.h"
#include "connection/answers/MessageHandlers.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

void NetworkBaseReceiver::ReceiveCommand(const MessageBody& data) const {
    auto plain = Decompress(data);
    const InnerGamePacketType type = DecodeUncompressed<MPSimpleIncomePacket>(plain).type;
    const CatalogueEntry* const entry = FindMessage(type);
    Log::Info("ReceiveCommand header: " +
              (entry ? std::string(entry->name) : std::to_string(static_cast<int32_t>(type))));
    if (const auto& dump = Service<MessageDump>(); dump.isOn) {
        dump.Write("MSPSerializer ", type, data);
        // `Write` decodes the body again, which invalidates `plain`.
        plain = Decompress(data);
    }
    if (const MessageHandler* const row = FindMessageHandler(type)) row->convert(plain)();
}

}  // namespace ruvo
