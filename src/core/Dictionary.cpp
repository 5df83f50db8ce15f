#include "core/Dictionary.h"

#include "base/Log.h"
#include "host/objects/ComponentType.h"

namespace ruvo {

void Dictionary::LogTypeMismatch(std::string_view key, const std::type_info& wanted,
                                 const std::type_info& held) {
    using host::detail::ShortTypeName;
    Log::Error("\"" + std::string(key) + "\" was requested as " + ShortTypeName(wanted) +
               ", but its type is " + ShortTypeName(held));
}

}  // namespace ruvo
