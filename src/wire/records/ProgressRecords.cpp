#include "wire/records/ProgressRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(ProgressRecords, FormatterTable&);

}  // namespace ruvo
