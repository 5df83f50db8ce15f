#include "core/waiting/WeakObjectPools.h"

namespace ruvo {

void KeepAliveBuffer::Add(std::shared_ptr<void> object) {
    // Swaps the replaced object into `object`, so that it is destroyed after the lock is released.
    std::lock_guard guard(mutex);
    std::swap(objects[next], object);
    next = (next + 1) % objects.size();
}

void KeepAliveBuffer::Clear() {
    decltype(objects) dropped;
    std::lock_guard guard(mutex);
    std::swap(objects, dropped);
}

}  // namespace ruvo
