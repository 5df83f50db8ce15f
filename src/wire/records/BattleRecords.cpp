#include "wire/records/BattleRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(BattleRecords, FormatterTable&);

}  // namespace ruvo
