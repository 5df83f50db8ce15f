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

/// Pools keep objects for reuse. All of them may be called from any thread.
namespace ruvo {

/// Whether the object is a null pointer; a value never is.
template <class T>
bool IsNone(const T& object) {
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

    /// How many objects can be rented now.
    virtual int Count() const = 0;
    /// Fails when there is none.
    T Rent() {
        if (std::optional<T> object = TryRent()) return std::move(*object);
        throw std::logic_error(RentFailMessage);
    }
    virtual std::optional<T> TryRent() = 0;
    /// Tells whether the pool took the object.
    virtual bool Return(T object) = 0;
    virtual void Clear() = 0;
};

/// A pool that owns what it holds. `Store` decides which object comes out first.
template <class T, class Store>
class OwningObjectPool : public IObjectPool<T> {
public:
    using Object = T;

    int Count() const override {
        std::lock_guard guard(lock);
        return store.Count();
    }
    std::optional<T> TryRent() override {
        std::lock_guard guard(lock);
        return store.Count() > 0 ? std::optional<T>(store.Take()) : std::nullopt;
    }
    bool Return(T object) override {
        std::lock_guard guard(lock);
        store.Put(std::move(object));
        return true;
    }
    void Clear() override {
        Store dropped;
        std::lock_guard guard(lock);
        std::swap(store, dropped);
    }
    /// Fills the pool with what `initializer` makes; it may make fewer by giving null.
    virtual void PreInitialize(int count, const std::function<T()>& initializer);

protected:
    Store store;
    /// Re-entrant: initialisers and destructors that run under it may use the pool.
    mutable std::recursive_mutex lock;
};

/// The newest object comes out first.
template <class T>
struct NewestFirst {
    std::vector<T> entries;

    int Count() const { return static_cast<int>(entries.size()); }
    void Put(T object) { entries.push_back(std::move(object)); }
    T Take() {
        T object = std::move(entries.back());
        entries.pop_back();
        return object;
    }
};

/// The oldest object comes out first.
template <class T>
class OldestFirst {
public:
    int Count() const { return newer.Count() + older.Count(); }
    void Put(T object) { newer.Put(std::move(object)); }
    T Take() {
        if (older.Count() == 0) {
            std::swap(newer, older);
            std::ranges::reverse(older.entries);
        }
        return older.Take();
    }

private:
    NewestFirst<T> newer, older;
};

template <class T>
using LIFOObjectPool = OwningObjectPool<T, NewestFirst<T>>;
template <class T>
using FIFOObjectPool = OwningObjectPool<T, OldestFirst<T>>;

/// A new, independent object; behind a shared pointer too.
template <class T>
T CopyOf(const T& object) {
    return object;
}
template <class T>
std::shared_ptr<T> CopyOf(const std::shared_ptr<T>& object) {
    return std::make_shared<T>(*object);
}

/// Copies a template when it is empty.
template <class Pool>
class CloneableTemplatePool : public Pool {
public:
    using T = typename Pool::Object;

    explicit CloneableTemplatePool(T template_) : template_(std::move(template_)) {
        if (IsNone(this->template_)) throw std::invalid_argument("template");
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
    /// What the pool is filled with ahead of use.
    virtual T Clone() { return CopyOf(template_); }

private:
    T template_;
};

template <class T>
using CloneableTemplateLIFOObjectPool = CloneableTemplatePool<LIFOObjectPool<T>>;
template <class T>
using CloneableTemplateFIFOObjectPool = CloneableTemplatePool<FIFOObjectPool<T>>;

/// Makes a new object when it is empty.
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
    /// What the pool is filled with ahead of use.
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
    std::lock_guard guard(lock);
    for (int i = 0; i < count; ++i) {
        T object = initializer();
        if (!IsNone(object)) store.Put(std::move(object));
    }
}

}  // namespace ruvo
