#include "base/Services.h"

#include <atomic>
#include <stdexcept>

namespace ruvo {

namespace {
std::atomic<Services*> current = nullptr;
}

Services::Services() {
    Services* none = nullptr;
    if (!current.compare_exchange_strong(none, this)) {
        throw std::logic_error("Only one application can run at a time.");
    }
}

Services::~Services() {
    // While a service goes, those made before it still answer.
    while (!made.empty()) {
        auto last = made.back();
        made.pop_back();
        last.second.reset();
    }
    current = nullptr;
}

Services* Services::Current() {
    return current;
}

void* Services::Find(const void* key) const {
    for (const auto& [other, service] : made) {
        if (other == key) return service.get();
    }
    return nullptr;
}

void Services::Add(const void* key, std::shared_ptr<void> service) {
    made.emplace_back(key, std::move(service));
}

Services& detail::RunningServices() {
    Services* services = Services::Current();
    if (!services) throw std::logic_error("No application is running.");
    return *services;
}

}  // namespace ruvo
