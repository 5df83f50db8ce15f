#include "wire/messages/CreatureRequests.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(CreatureRequests, FormatterTable&);

}  // namespace ruvo
