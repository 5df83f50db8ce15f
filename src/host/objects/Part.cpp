#include "host/objects/Part.h"

#include <stdexcept>

namespace ruvo::host {

PartBase::PartBase(Component* owner, std::string_view path, Presence presence)
    : owner(*owner),
      path(path),
      presence(presence),
      previousPart(std::exchange(owner->lastPart, this)) {}

Node* PartBase::FindNode() const {
    Node& node = owner.GetNode();
    return path.empty() ? &node : node.Find(path);
}

std::string PartBase::ValidationError() const {
    if (presence == Presence::Optional || Exists()) return "";
    return "\"" + owner.GetNode().Name() + "\" has no " + TypeName() + " at \"" +
           std::string(path) + "\", which its " + owner.Type().name + " needs.";
}

void PartBase::ThrowMissing() const {
    throw std::logic_error("\"" + owner.GetNode().Name() + "\" has no " + TypeName() + " at \"" +
                           std::string(path) + "\".");
}

}  // namespace ruvo::host
