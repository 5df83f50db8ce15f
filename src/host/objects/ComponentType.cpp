#include "host/objects/ComponentType.h"

#include <cxxabi.h>

#include <cstdlib>
#include <stdexcept>

namespace ruvo::host {

std::string detail::ShortTypeName(const std::type_info& type) {
    int status = 0;
    char* const readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = status == 0 ? readable : type.name();
    std::free(readable);
    const std::size_t scope = name.substr(0, name.find('<')).rfind("::");
    return scope == std::string::npos ? name : name.substr(scope + 2);
}

void ComponentTypes::Add(const ComponentType& type) {
    const auto [place, isNew] = types.emplace(type.name, &type);
    if (!isNew && place->second != &type) {
        throw std::invalid_argument("There are two components named " + type.name + ".");
    }
}

const ComponentType* ComponentTypes::Find(std::string_view name) const {
    const auto found = types.find(name);
    return found == types.end() ? nullptr : found->second;
}

}  // namespace ruvo::host
