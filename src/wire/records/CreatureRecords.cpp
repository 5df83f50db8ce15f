#include "wire/records/CreatureRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(CreatureRecords, FormatterTable&);

}  // namespace ruvo
