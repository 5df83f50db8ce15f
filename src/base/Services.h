#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

namespace ruvo {

/// Everything that exists once in a running program. What was made last goes first.
class Services {
public:
    /// Makes these services the running program's; there can be only one at a time.
    Services();
    ~Services() { Close(); }
    Services(const Services&) = delete;
    Services& operator=(const Services&) = delete;

    /// Ends all services. Whoever asks meanwhile for one that is gone gets a new one.
    void Close();

    /// The running program's services, or none.
    static Services* Current();

    /// The program's one T, made at the first call, on whichever thread that is.
    template <class T>
    T& Get() {
        const std::size_t place = Place<T>();
        if (void* service = ready[place].load(std::memory_order_acquire)) {
            return *static_cast<T*>(service);
        }
        std::lock_guard guard(lock);
        if (void* service = ready[place].load()) return *static_cast<T*>(service);
        auto service = std::make_shared<T>();
        Add(place, service);
        return *service;
    }

private:
    static constexpr std::size_t most = 512;

    template <class T>
    static std::size_t Place() {
        static const std::size_t place = NextPlace();
        return place;
    }
    static std::size_t NextPlace();
    void Add(std::size_t place, std::shared_ptr<void> service);

    std::recursive_mutex lock;
    std::array<std::atomic<void*>, most> ready{};
    std::vector<std::pair<std::size_t, std::shared_ptr<void>>> made;
};

namespace detail {
Services& RunningServices();
}

/// The running program's one T. Fails when no program runs.
template <class T>
T& Service() {
    return detail::RunningServices().Get<T>();
}

}  // namespace ruvo
