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

void Services::Close() {
    // Destroys the newest service first, because its destructor may use older ones.
    while (!servicesInCreationOrder.empty()) {
        auto [index, service] = std::move(servicesInCreationOrder.back());
        servicesInCreationOrder.pop_back();
        instances[index] = nullptr;
    }
    Services* self = this;
    current.compare_exchange_strong(self, nullptr);
}

Services* Services::Current() {
    return current;
}

std::size_t Services::AllocateIndex() {
    static std::atomic<std::size_t> nextIndex = 0;
    const std::size_t index = nextIndex++;
    if (index >= maxServices)
        throw std::logic_error("Too many service types; increase maxServices");
    return index;
}

void Services::Add(std::size_t index, std::shared_ptr<void> service) {
    instances[index].store(service.get(), std::memory_order_release);
    servicesInCreationOrder.emplace_back(index, std::move(service));
}

Services& detail::RunningServices() {
    Services* services = Services::Current();
    if (!services) throw std::logic_error("No application is running.");
    return *services;
}

}  // namespace ruvo
