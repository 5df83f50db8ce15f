#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace ruvo {

namespace detail {

struct ListenerEntry {
    virtual ~ListenerEntry() = default;
    bool isUnsubscribed = false;
};

struct ListenerList {
    virtual ~ListenerList() = default;
    virtual void Remove(const ListenerEntry* entry) = 0;
};

}  // namespace detail

/// A listener's subscription to an event. Destroying it unsubscribes the listener.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    Subscription(std::shared_ptr<detail::ListenerEntry> entry,
                 std::weak_ptr<detail::ListenerList> list)
        : entry(std::move(entry)), list(std::move(list)) {}
    Subscription(Subscription&& other) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept {
        if (this != &other) {
            Unsubscribe();
            entry = std::move(other.entry);
            list = std::move(other.list);
        }
        return *this;
    }
    ~Subscription() { Unsubscribe(); }

    explicit operator bool() const { return entry != nullptr; }

private:
    template <class... Args>
    friend class Event;

    void Unsubscribe() {
        if (!entry) return;
        entry->isUnsubscribed = true;
        if (auto owner = list.lock()) owner->Remove(entry.get());
        entry.reset();
    }

    std::shared_ptr<detail::ListenerEntry> entry;
    std::weak_ptr<detail::ListenerList> list;
};

/// An event that notifies its listeners in subscription order. Not thread-safe.
///
/// If `Subscribe` or `Unsubscribe` is called while the event is being raised, the change takes
/// effect the next time. Destroying a subscription takes effect immediately. If a listener throws,
/// the exception propagates and the remaining listeners aren't called. Raising an event doesn't
/// allocate memory.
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
        list->MutableEntries().push_back(entry);
        return Subscription(entry, list);
    }

    /// Removes a listener without destroying its subscription. If the event is being raised, the
    /// listener may still be called.
    void Unsubscribe(const Subscription& subscription) { list->Remove(subscription.entry.get()); }

    bool Contains(const Subscription& subscription) const {
        return std::ranges::any_of(*list->entries, [&](const auto& entry) {
            return entry.get() == subscription.entry.get();
        });
    }

    void operator()(Args... args) const {
        if (!HasListeners()) return;
        const auto snapshot = list->entries;
        for (const auto& entry : *snapshot) {
            if (!entry->isUnsubscribed && entry->listener) entry->listener(args...);
        }
    }

    bool HasListeners() const { return !list->entries->empty(); }

private:
    struct Entry : detail::ListenerEntry {
        Listener listener;
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;

    struct List : detail::ListenerList {
        /// Returns the entries for modification, copying them first if the event is being raised
        /// (copy-on-write).
        Entries& MutableEntries() {
            if (entries.use_count() > 1) entries = std::make_shared<Entries>(*entries);
            return *entries;
        }
        void Remove(const detail::ListenerEntry* entry) override {
            std::erase_if(MutableEntries(),
                          [&](const auto& other) { return other.get() == entry; });
        }
        std::shared_ptr<Entries> entries = std::make_shared<Entries>();
    };

    std::shared_ptr<List> list = std::make_shared<List>();
};

}  // namespace ruvo
