#include <cstdlib>
#include <map>

#include "base/Errors.h"
#include "wire/BodyText.h"
#include "wire/Message.h"
#include "wire/messages/AllRequests.h"
#include "wire/messages/Catalogue.h"
#include "wire/records/AllRecords.h"

/// A fuzz target that reads an untrusted message like the two ends of a connection: first its type,
/// then the records that the catalogue specifies for it. Encoding and decoding the result again
/// must not change it.
namespace ruvo {
namespace {

constexpr std::size_t maxReencodedSize = 1 << 16;

template <class Record>
void Read(std::span<const uint8_t> body) {
    const auto record = Decode<Record>(body);
    if (Decompress(body).size() > maxReencodedSize) return;
    const MessageBody encoded = Encode(record);
    if (Encode(Decode<Record>(encoded)) != encoded) std::abort();
}

using Readers = std::map<std::string_view, void (*)(std::span<const uint8_t>)>;

template <class... Types>
void AddReaders(WireTypes<Types...>, Readers& readers) {
    (readers.emplace(wireName<Types>, Read<Types>), ...);
}

const Readers& AllReaders() {
    static const Readers readers = [] {
        Readers newReaders;
        const auto add = [&](auto... typeLists) { (AddReaders(typeLists, newReaders), ...); };
        std::apply(add, AllRecords());
        std::apply(add, AllRequests());
        return newReaders;
    }();
    return readers;
}

}  // namespace
}  // namespace ruvo

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, std::size_t size) {
    using namespace ruvo;
    const std::span body(data, size);
    FormatBodyText(body);
    try {
        const auto* message = FindCatalogueEntry(Decode<MPSimpleIncomePacket>(body).type);
        if (!message) return 0;
        for (const std::string_view name : {message->record, message->request}) {
            const auto reader = AllReaders().find(name);
            if (reader != AllReaders().end()) reader->second(body);
        }
    } catch (const MalformedDataError&) {
    }
    return 0;
}
