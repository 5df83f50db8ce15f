#include "host/objects/ComponentType.h"

#include <cxxabi.h>

#include <cstdlib>

namespace ruvo::host {

std::string detail::ShortTypeName(const std::type_info& type) {
    int status = 0;
    char* const readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string name = status == 0 ? readable : type.name();
    std::free(readable);
    const std::size_t scope = name.substr(0, name.find('<')).rfind("::");
    return scope == std::string::npos ? name : name.substr(scope + 2);
}

}  // namespace ruvo::host
