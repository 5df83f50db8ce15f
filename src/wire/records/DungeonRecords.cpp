#include "wire/records/DungeonRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(DungeonRecords, FormatterTable&);

}  // namespace ruvo
