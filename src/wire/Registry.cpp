#include "wire/Registry.h"

#include <string>

#include "base/Errors.h"
#include "wire/messages/AllRequests.h"
#include "wire/records/AllRecords.h"

namespace ruvo {

/// Each list instantiates this template in its own source file, so that no single file has to
/// compile all formatters.
template <class... Types>
void RegisterFormatters(WireTypes<Types...>, FormatterTable& table);

namespace GeneratedResolver {

const void* Find(std::type_index type) {
    static const FormatterTable table = [] {
        FormatterTable newTable;
        const auto add = [&](auto... typeLists) { (RegisterFormatters(typeLists, newTable), ...); };
        std::apply(add, AllRecords());
        std::apply(add, AllRequests());
        return newTable;
    }();
    const auto found = table.find(type);
    return found == table.end() ? nullptr : found->second;
}

void ThrowNotRegistered(std::string_view name) {
    throw MalformedDataError(std::string(name) +
                             " is not registered in this resolver. resolver:GeneratedResolver");
}

}  // namespace GeneratedResolver

}  // namespace ruvo
