#include "host/objects/Object.h"

#include <stdexcept>

namespace ruvo::host {

Object::Object() : controlBlock(new ControlBlock) {}

Object::~Object() {
    InvalidateReferences();
    Release(controlBlock);
}

void ThrowNullReference() {
    throw std::logic_error("Null reference: the object has been destroyed or was never found");
}

}  // namespace ruvo::host
