#pragma once

#include <array>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "base/Services.h"
#include "core/waiting/ObjectPools.h"

/// Pools that own nothing: a pooled object may vanish at any time before it is rented again.
namespace ruvo {

/// Keeps the objects that all weak pools took last alive, so that there is something to rent.
class RecentlyReturned {
public:
    void Keep(std::shared_ptr<void> object);
    void Clear();

private:
    std::mutex lock;
    std::array<std::shared_ptr<void>, 16> objects;
    std::size_t next = 0;
};

/// Gives the newest object that still lives.
template <class T>
class WeakObjectPool : public IObjectPool<std::shared_ptr<T>> {
public:
    using Object = std::shared_ptr<T>;

    /// Only living objects count.
    int Count() const override;
    /// The entries, those of vanished objects included.
    int StackCount() const;
    std::optional<Object> TryRent() override;
    /// Refuses null.
    bool Return(Object object) override;
    void Clear() override;
    /// Drops the entries of vanished objects. The others change to the reverse order.
    void Cleanup();

private:
    std::vector<std::weak_ptr<T>> poolStack;
    mutable std::mutex lock;
};

/// Makes a new object when none is left.
template <class T>
class AutoConstructableWeakPool : public WeakObjectPool<T> {
public:
    std::optional<std::shared_ptr<T>> TryRent() override {
        auto object = WeakObjectPool<T>::TryRent();
        return object ? std::move(object) : std::make_shared<T>();
    }
};

/// Lends empty collections; they are cleared when they come back.
template <class TCollection>
class GenericCollectionWeakPool : public AutoConstructableWeakPool<TCollection> {
public:
    /// The pool that all share.
    static GenericCollectionWeakPool& Default() { return Service<GenericCollectionWeakPool>(); }

    bool Return(std::shared_ptr<TCollection> collection) override {
        if (collection) collection->clear();
        return AutoConstructableWeakPool<TCollection>::Return(std::move(collection));
    }
};

template <class T>
using ListPool = GenericCollectionWeakPool<std::vector<T>>;
template <class T>
using StackPool = ListPool<T>;
template <class T>
using QueuePool = GenericCollectionWeakPool<std::deque<T>>;
template <class T>
using HashSetPool = GenericCollectionWeakPool<std::unordered_set<T>>;
template <class TKey, class TValue>
using DictionaryPool = GenericCollectionWeakPool<std::unordered_map<TKey, TValue>>;

template <class T>
int WeakObjectPool<T>::Count() const {
    std::lock_guard guard(lock);
    return static_cast<int>(std::ranges::count_if(
        poolStack, [](const std::weak_ptr<T>& entry) { return !entry.expired(); }));
}

template <class T>
int WeakObjectPool<T>::StackCount() const {
    std::lock_guard guard(lock);
    return static_cast<int>(poolStack.size());
}

template <class T>
std::optional<std::shared_ptr<T>> WeakObjectPool<T>::TryRent() {
    std::lock_guard guard(lock);
    while (!poolStack.empty()) {
        Object object = poolStack.back().lock();
        poolStack.pop_back();
        if (object) return object;
    }
    return std::nullopt;
}

template <class T>
bool WeakObjectPool<T>::Return(Object object) {
    if (!object) return false;
    {
        std::lock_guard guard(lock);
        poolStack.push_back(object);
    }
    Service<RecentlyReturned>().Keep(std::move(object));
    return true;
}

template <class T>
void WeakObjectPool<T>::Clear() {
    std::lock_guard guard(lock);
    poolStack.clear();
}

template <class T>
void WeakObjectPool<T>::Cleanup() {
    std::lock_guard guard(lock);
    std::erase_if(poolStack, [](const std::weak_ptr<T>& entry) { return entry.expired(); });
    std::ranges::reverse(poolStack);
}

}  // namespace ruvo
