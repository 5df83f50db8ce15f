#include "wire/messages/LobbyRequests.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(LobbyRequests, FormatterTable&);

}  // namespace ruvo
