#include "core/Dictionary.h"

#include "base/Log.h"
#include "host/objects/ComponentType.h"

namespace ruvo {

void Dictionary::LogTypeMismatch(std::string_view key, const std::type_info& expected,
                                 const std::type_info& actual) {
    using host::detail::ShortTypeName;
    Log::Error("\"" + std::string(key) + "\" was requested as " + ShortTypeName(expected) +
               ", but its type is " + ShortTypeName(actual));
}

}  // namespace ruvo
