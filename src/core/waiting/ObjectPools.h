#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "core/waiting/MoreShortCuts.h"

/// Thread-safe object pools.
namespace ruvo {

/// Returns whether `object` is null. Always false for non-nullable types.
template <class T>
bool IsNull(const T& object) {
    if constexpr (requires { object == nullptr; }) {
        return object == nullptr;
    } else {
        return false;
    }
}

template <class T>
class IObjectPool {
public:
    static constexpr const char* RentFailMessage =
        "There is no pooled object available for renting.";

    virtual ~IObjectPool() = default;

    /// Returns the number of available objects.
    virtual int Count() const = 0;
    /// Rents an object. Throws std::logic_error if none is available.
    T Rent() {
        if (std::optional<T> object = TryRent()) return std::move(*object);
        throw std::logic_error(RentFailMessage);
    }
    virtual std::optional<T> TryRent() = 0;
    /// Returns an object to the pool. The result is false if the pool rejects it.
    virtual bool Return(T object) = 0;
    virtual void Clear() = 0;
};

/// A pool that owns its objects. `Store` determines the order in which they are rented.
template <class T, class Store>
class OwningObjectPool : public IObjectPool<T> {
public:
    using Object = T;

    int Count() const override {
        std::lock_guard guard(mutex);
        return store.Count();
    }
    std::optional<T> TryRent() override {
        std::lock_guard guard(mutex);
        return store.Count() > 0 ? std::optional<T>(store.Pop()) : std::nullopt;
    }
    bool Return(T object) override {
        std::lock_guard guard(mutex);
        store.Push(std::move(object));
        return true;
    }
    void Clear() override {
        Store removedObjects;
        std::lock_guard guard(mutex);
        std::swap(store, removedObjects);
    }
    /// Pre-populates the pool by calling `initializer` `count` times. Skips null objects.
    virtual void PreInitialize(int count, const std::function<T()>& initializer);

protected:
    Store store;
    /// Recursive, because initialisers and destructors may use the pool while it is locked.
    mutable std::recursive_mutex mutex;
};

/// A LIFO store for `OwningObjectPool`.
template <class T>
struct LifoStack {
    std::vector<T> entries;

    int Count() const { return static_cast<int>(entries.size()); }
    void Push(T object) { entries.push_back(std::move(object)); }
    T Pop() {
        T object = std::move(entries.back());
        entries.pop_back();
        return object;
    }
};

/// A FIFO store for `OwningObjectPool`.
template <class T>
class FifoQueue {
public:
    int Count() const { return pushStack.Count() + popStack.Count(); }
    void Push(T object) { pushStack.Push(std::move(object)); }
    T Pop() {
        if (popStack.Count() == 0) {
            std::swap(pushStack, popStack);
            std::ranges::reverse(popStack.entries);
        }
        return popStack.Pop();
    }

private:
    LifoStack<T> pushStack, popStack;
};

template <class T>
using LIFOObjectPool = OwningObjectPool<T, LifoStack<T>>;
template <class T>
using FIFOObjectPool = OwningObjectPool<T, FifoQueue<T>>;

/// Returns a copy of `object`. For a `std::shared_ptr`, copies the pointee.
template <class T>
T CopyOf(const T& object) {
    return object;
}
template <class T>
std::shared_ptr<T> CopyOf(const std::shared_ptr<T>& object) {
    return std::make_shared<T>(*object);
}

/// A pool that clones a template object when empty.
template <class Pool>
class CloneableTemplatePool : public Pool {
public:
    using T = typename Pool::Object;

    explicit CloneableTemplatePool(T template_) : template_(std::move(template_)) {
        if (IsNull(this->template_)) throw std::invalid_argument("template");
    }

    const T& Template() const { return template_; }
    std::optional<T> TryRent() override {
        std::optional<T> object = Pool::TryRent();
        return object ? std::move(object) : CopyOf(template_);
    }
    using Pool::PreInitialize;
    void PreInitialize(int count) {
        Pool::PreInitialize(count, [this] { return Clone(); });
    }

protected:
    /// Clones the template for `PreInitialize`.
    virtual T Clone() { return CopyOf(template_); }

private:
    T template_;
};

template <class T>
using CloneableTemplateLIFOObjectPool = CloneableTemplatePool<LIFOObjectPool<T>>;
template <class T>
using CloneableTemplateFIFOObjectPool = CloneableTemplatePool<FIFOObjectPool<T>>;

/// A pool that constructs a new object when empty.
template <class Pool>
class AutoConstructablePool : public Pool {
public:
    using T = typename Pool::Object;

    std::optional<T> TryRent() override {
        std::optional<T> object = Pool::TryRent();
        return object ? std::move(object) : ShortCut::GenericConstruct<T>();
    }
    using Pool::PreInitialize;
    void PreInitialize(int count) {
        Pool::PreInitialize(count, [this] { return Construct(); });
    }

protected:
    /// Constructs an object for `PreInitialize`.
    virtual T Construct() { return ShortCut::GenericConstruct<T>(); }
};

template <class T>
using AutoConstructableLIFOPool = AutoConstructablePool<LIFOObjectPool<T>>;
template <class T>
using AutoConstructableFIFOPool = AutoConstructablePool<FIFOObjectPool<T>>;

template <class T, class Store>
void OwningObjectPool<T, Store>::PreInitialize(int count, const std::function<T()>& initializer) {
    if (count < 1) return;
    if (!initializer) throw std::invalid_argument("initializer");
    std::lock_guard guard(mutex);
    for (int i = 0; i < count; ++i) {
        T object = initializer();
        if (!IsNull(object)) store.Push(std::move(object));
    }
}

}  // namespace ruvo
