#include "host/objects/Object.h"

#include <stdexcept>

namespace ruvo::host {

Object::Object() : life(new Life) {}

Object::~Object() {
    EndLife();
    Release(life);
}

void ThrowGone() {
    throw std::logic_error("An object is used that is gone, or that was never found.");
}

}  // namespace ruvo::host
