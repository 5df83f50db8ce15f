#include "wire/messages/BattleRequests.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(BattleRequests, FormatterTable&);

}  // namespace ruvo
