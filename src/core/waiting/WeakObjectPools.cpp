#include "core/waiting/WeakObjectPools.h"

namespace ruvo {

void RecentlyReturned::Keep(std::shared_ptr<void> object) {
    // What is pushed out goes with `object`, when the lock is free again.
    std::lock_guard guard(lock);
    std::swap(objects[next], object);
    next = (next + 1) % objects.size();
}

void RecentlyReturned::Clear() {
    decltype(objects) dropped;
    std::lock_guard guard(lock);
    std::swap(objects, dropped);
}

}  // namespace ruvo
