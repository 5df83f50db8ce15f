#include "wire/records/SocialRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(SocialRecords, FormatterTable&);

}  // namespace ruvo
