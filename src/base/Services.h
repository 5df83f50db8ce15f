#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace ruvo {

/// Owns the running application's singletons and destroys them in reverse order of creation.
class Services {
public:
    /// Registers this object as the current instance. Throws if there is already one.
    Services();
    ~Services() { Close(); }
    Services(const Services&) = delete;
    Services& operator=(const Services&) = delete;

    /// Destroys all services. If a destructor requests a service that has already been destroyed,
    /// the service is recreated.
    void Close();

    /// Returns the running application's services, or null if no application is running.
    static Services* Current();

    /// Returns the singleton of type T, creating it on first use. Thread-safe.
    template <class T>
    T& Get() {
        const std::size_t index = IndexOf<T>();
        if (void* service = instances[index].load(std::memory_order_acquire)) {
            return *static_cast<T*>(service);
        }
        std::lock_guard guard(mutex);
        if (void* service = instances[index].load()) return *static_cast<T*>(service);
        auto service = std::make_shared<T>();
        Add(index, service);
        return *service;
    }

private:
    static constexpr std::size_t maxServices = 512;

    template <class T>
    static std::size_t IndexOf() {
        static const std::size_t index = AllocateIndex();
        return index;
    }
    static std::size_t AllocateIndex();
    void Add(std::size_t index, std::shared_ptr<void> service);

    std::recursive_mutex mutex;
    std::array<std::atomic<void*>, maxServices> instances{};
    std::vector<std::pair<std::size_t, std::shared_ptr<void>>> servicesInCreationOrder;
};

namespace detail {
Services& RunningServices();
}

/// Returns the running application's singleton of type T. Throws if no application is running.
template <class T>
T& Service() {
    return detail::RunningServices().Get<T>();
}

}  // namespace ruvo
