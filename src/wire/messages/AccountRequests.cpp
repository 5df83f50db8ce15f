#include "wire/messages/AccountRequests.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(AccountRequests, FormatterTable&);

}  // namespace ruvo
