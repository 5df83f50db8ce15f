#include "wire/records/AccountRecords.h"

#include "wire/Codec.h"

namespace ruvo {

template void RegisterFormatters(AccountRecords, FormatterTable&);

}  // namespace ruvo
