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

/// Object pools that hold weak references, so pooled objects may be destroyed at any time.
namespace ruvo {

/// A ring buffer of strong references that keeps recently returned objects alive. Shared by all
/// weak pools.
class KeepAliveBuffer {
public:
    void Add(std::shared_ptr<void> object);
    void Clear();

private:
    std::mutex mutex;
    std::array<std::shared_ptr<void>, 16> objects;
    std::size_t next = 0;
};

/// A LIFO pool that holds weak references to its objects. Skips expired references.
template <class T>
class WeakObjectPool : public IObjectPool<std::shared_ptr<T>> {
public:
    using Object = std::shared_ptr<T>;

    /// Returns the number of pooled objects that are still alive.
    int Count() const override;
    /// Returns the number of pooled references, including expired ones.
    int StackCount() const;
    std::optional<Object> TryRent() override;
    /// Returns an object to the pool. The result is false if `object` is null.
    bool Return(Object object) override;
    void Clear() override;
    /// Removes expired references and reverses the order of the remaining ones.
    void Cleanup();

private:
    std::vector<std::weak_ptr<T>> poolStack;
    mutable std::mutex mutex;
};

/// A weak pool that creates new objects when empty.
template <class T>
class AutoConstructableWeakPool : public WeakObjectPool<T> {
public:
    std::optional<std::shared_ptr<T>> TryRent() override {
        auto object = WeakObjectPool<T>::TryRent();
        return object ? std::move(object) : std::make_shared<T>();
    }
};

/// A weak pool of collections, which are cleared when returned to the pool.
template <class TCollection>
class GenericCollectionWeakPool : public AutoConstructableWeakPool<TCollection> {
public:
    /// Returns the shared pool for this collection type.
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
    std::lock_guard guard(mutex);
    return static_cast<int>(std::ranges::count_if(
        poolStack, [](const std::weak_ptr<T>& entry) { return !entry.expired(); }));
}

template <class T>
int WeakObjectPool<T>::StackCount() const {
    std::lock_guard guard(mutex);
    return static_cast<int>(poolStack.size());
}

template <class T>
std::optional<std::shared_ptr<T>> WeakObjectPool<T>::TryRent() {
    std::lock_guard guard(mutex);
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
        std::lock_guard guard(mutex);
        poolStack.push_back(object);
    }
    Service<KeepAliveBuffer>().Add(std::move(object));
    return true;
}

template <class T>
void WeakObjectPool<T>::Clear() {
    std::lock_guard guard(mutex);
    poolStack.clear();
}

template <class T>
void WeakObjectPool<T>::Cleanup() {
    std::lock_guard guard(mutex);
    std::erase_if(poolStack, [](const std::weak_ptr<T>& entry) { return entry.expired(); });
    std::ranges::reverse(poolStack);
}

}  // namespace ruvo
