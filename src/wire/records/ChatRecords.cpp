#include "wire/records/ChatRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(ChatRecords, FormatterTable&);

}  // namespace ruvo
