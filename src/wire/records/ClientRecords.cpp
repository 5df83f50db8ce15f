#include "wire/records/ClientRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(ClientRecords, FormatterTable&);

}  // namespace ruvo
