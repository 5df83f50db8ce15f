#include "wire/records/ItemRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(ItemRecords, FormatterTable&);

}  // namespace ruvo
