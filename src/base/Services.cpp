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
    // While a service goes, those made before it still answer.
    while (!made.empty()) {
        auto [place, service] = std::move(made.back());
        made.pop_back();
        ready[place] = nullptr;
    }
    Services* self = this;
    current.compare_exchange_strong(self, nullptr);
}

Services* Services::Current() {
    return current;
}

std::size_t Services::NextPlace() {
    static std::atomic<std::size_t> places = 0;
    const std::size_t place = places++;
    if (place >= most) throw std::logic_error("Too many kinds of services.");
    return place;
}

void Services::Add(std::size_t place, std::shared_ptr<void> service) {
    ready[place].store(service.get(), std::memory_order_release);
    made.emplace_back(place, std::move(service));
}

Services& detail::RunningServices() {
    Services* services = Services::Current();
    if (!services) throw std::logic_error("No application is running.");
    return *services;
}

}  // namespace ruvo
