#include "wire/messages/MarketRequests.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(MarketRequests, FormatterTable&);

}  // namespace ruvo
