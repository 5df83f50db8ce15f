#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace ruvo {

namespace detail {

struct EventEntry {
    virtual ~EventEntry() = default;
    bool ownerGone = false;
};

struct EventList {
    virtual ~EventList() = default;
    virtual void Remove(const EventEntry* entry) = 0;
};

}  // namespace detail

/// A listener's place in an event. The listener leaves with it.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    Subscription(std::shared_ptr<detail::EventEntry> entry, std::weak_ptr<detail::EventList> list)
        : entry(std::move(entry)), list(std::move(list)) {}
    Subscription(Subscription&& other) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept {
        if (this != &other) {
            Leave();
            entry = std::move(other.entry);
            list = std::move(other.list);
        }
        return *this;
    }
    ~Subscription() { Leave(); }

    explicit operator bool() const { return entry != nullptr; }

private:
    template <class... Args>
    friend class Event;

    void Leave() {
        if (!entry) return;
        entry->ownerGone = true;
        if (auto owner = list.lock()) owner->Remove(entry.get());
        entry.reset();
    }

    std::shared_ptr<detail::EventEntry> entry;
    std::weak_ptr<detail::EventList> list;
};

/// Calls its listeners in the order in which they subscribed. It is for one thread only.
///
/// A call reaches the listeners present when it began, even one that `Unsubscribe` removes
/// meanwhile, but never one whose subscription was destroyed. An exception stops the call and
/// reaches the caller. Calling allocates nothing.
template <class... Args>
class Event {
public:
    using Listener = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    Subscription Subscribe(Listener listener) {
        auto entry = std::make_shared<Entry>();
        entry->listener = std::move(listener);
        list->Writable().push_back(entry);
        return Subscription(entry, list);
    }

    /// From the next call on the listener is left out. Its subscription stays, empty of effect.
    void Unsubscribe(const Subscription& subscription) { list->Remove(subscription.entry.get()); }

    /// Whether the next call reaches the subscription's listener.
    bool Contains(const Subscription& subscription) const {
        return std::ranges::any_of(*list->entries, [&](const auto& entry) {
            return entry.get() == subscription.entry.get();
        });
    }

    void operator()(Args... args) const {
        if (!HasListeners()) return;
        const auto present = list->entries;
        for (const auto& entry : *present) {
            if (!entry->ownerGone && entry->listener) entry->listener(args...);
        }
    }

    bool HasListeners() const { return !list->entries->empty(); }

private:
    struct Entry : detail::EventEntry {
        Listener listener;
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;

    struct List : detail::EventList {
        /// The entries, copied first when a call is walking them.
        Entries& Writable() {
            if (entries.use_count() > 1) entries = std::make_shared<Entries>(*entries);
            return *entries;
        }
        void Remove(const detail::EventEntry* entry) override {
            std::erase_if(Writable(), [&](const auto& other) { return other.get() == entry; });
        }
        std::shared_ptr<Entries> entries = std::make_shared<Entries>();
    };

    std::shared_ptr<List> list = std::make_shared<List>();
};

}  // namespace ruvo
