#include "host/objects/ComponentRegistry.h"

#include <stdexcept>

namespace ruvo::host {

void ComponentRegistry::Add(Entry entry) {
    const auto [place, isNew] = entries.emplace(entry.type->name, entry);
    if (!isNew && place->second.type != entry.type) {
        throw std::invalid_argument("Two component types are named " + entry.type->name);
    }
}

const ComponentRegistry::Entry* ComponentRegistry::Find(std::string_view name) const {
    const auto found = entries.find(name);
    return found == entries.end() ? nullptr : &found->second;
}

}  // namespace ruvo::host
