#include "wire/records/AllianceRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(AllianceRecords, FormatterTable&);

}  // namespace ruvo
