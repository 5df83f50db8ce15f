#include "connection/NetworkBaseReceiver.h"

#include "base/Log.h"
#include "base/Services.h"
#include "connection/MessageDump.h"
#include "connection/answers/MessageHandlers.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

void NetworkBaseReceiver::ReceiveCommand(const MessageBody& data) const {
    auto plainBody = Decompress(data);
    const InnerGamePacketType type = DecodeUncompressed<MPSimpleIncomePacket>(plainBody).type;
    const CatalogueEntry* const entry = FindCatalogueEntry(type);
    Log::Info("ReceiveCommand header: " +
              (entry ? std::string(entry->name) : std::to_string(static_cast<int32_t>(type))));
    if (const auto& dump = Service<MessageDump>(); dump.isOn) {
        dump.LogMessage("MSPSerializer ", type, data);
        // Logging decodes the body again, which invalidates `plainBody`.
        plainBody = Decompress(data);
    }
    if (const MessageHandler* const row = FindMessageHandler(type)) row->decode(plainBody)();
}

}  // namespace ruvo
