#include "host/objects/ComponentTypes.h"

#include <stdexcept>

namespace ruvo::host {

void ComponentTypes::Add(Entry entry) {
    const auto [place, isNew] = types.emplace(entry.type->name, entry);
    if (!isNew && place->second.type != entry.type) {
        throw std::invalid_argument("Two component types are named " + entry.type->name);
    }
}

const ComponentTypes::Entry* ComponentTypes::Find(std::string_view name) const {
    const auto found = types.find(name);
    return found == types.end() ? nullptr : &found->second;
}

}  // namespace ruvo::host
