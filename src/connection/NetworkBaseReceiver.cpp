#include "connection/NetworkBaseReceiver.h"

#include "base/Log.h"
#include "base/Services.h"
#include "connection/MessageDump.h"
#include "connection/answers/Answers.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AccountRecords.h"

namespace ruvo {

void NetworkBaseReceiver::ReceiveCommand(const MessageBody& data) const {
    auto plain = PlainBody(data);
    const InnerGamePacketType type = DecodePlain<MPSimpleIncomePacket>(plain).type;
    const CatalogueEntry* const entry = FindMessage(type);
    Log::Info("ReceiveCommand header: " +
              (entry ? std::string(entry->name) : std::to_string(static_cast<int32_t>(type))));
    if (const auto& dump = Service<MessageDump>(); dump.isOn) {
        dump.Write("MSPSerializer ", type, data);
        // The dump has read the body, too.
        plain = PlainBody(data);
    }
    if (const AnswerRow* const row = FindAnswer(type)) row->convert(plain)();
}

}  // namespace ruvo
