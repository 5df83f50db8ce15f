#include "wire/Registry.h"

#include <string>

#include "base/Errors.h"
#include "wire/messages/AllRequests.h"
#include "wire/records/AllRecords.h"

namespace ruvo {

/// Instantiated by each theme's own source file, so that no file compiles all formatters.
template <class... Types>
void RegisterFormatters(WireTypes<Types...>, FormatterTable& table);

namespace GeneratedResolver {

const void* Find(std::type_index type) {
    static const FormatterTable table = [] {
        FormatterTable filled;
        const auto add = [&](auto... themes) { (RegisterFormatters(themes, filled), ...); };
        std::apply(add, AllRecords());
        std::apply(add, AllRequests());
        return filled;
    }();
    const auto found = table.find(type);
    return found == table.end() ? nullptr : found->second;
}

void FailNotRegistered(std::string_view name) {
    throw MalformedData(std::string(name) +
                        " is not registered in this resolver. resolver:GeneratedResolver");
}

}  // namespace GeneratedResolver

}  // namespace ruvo
