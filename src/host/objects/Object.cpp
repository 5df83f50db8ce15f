#include "host/objects/Object.h"

namespace ruvo::host {

Object::Object() : life(new Life) {}

Object::~Object() {
    EndLife();
    Release(life);
}

}  // namespace ruvo::host
