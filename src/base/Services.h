#pragma once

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
    ~Services();
    Services(const Services&) = delete;
    Services& operator=(const Services&) = delete;

    /// The running program's services, or none.
    static Services* Current();

    /// The program's one T, made at the first call, on whichever thread that is.
    template <class T>
    T& Get() {
        std::lock_guard guard(lock);
        if (void* found = Find(&key<T>)) return *static_cast<T*>(found);
        auto made = std::make_shared<T>();
        T& service = *made;
        Add(&key<T>, std::move(made));
        return service;
    }

private:
    template <class T>
    static constexpr char key = 0;

    void* Find(const void* key) const;
    void Add(const void* key, std::shared_ptr<void> service);

    mutable std::recursive_mutex lock;
    std::vector<std::pair<const void*, std::shared_ptr<void>>> made;
};

/// The running program's one T. Fails when no program runs.
template <class T>
T& Service();

namespace detail {
Services& RunningServices();
}

template <class T>
T& Service() {
    return detail::RunningServices().Get<T>();
}

}  // namespace ruvo
