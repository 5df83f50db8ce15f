#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <functional>
#include <utility>

namespace ruvo::host {

/// What the host owns and may destroy at any time: others keep a `Ref` to it.
class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

protected:
    Object();

    /// From now on every reference to the object reads as none.
    void EndLife() { life->exists = false; }

private:
    template <class T>
    friend class Ref;

    /// Outlives the object for as long as references to it are kept.
    struct Life {
        std::atomic<bool> exists = true;
        std::atomic<uint32_t> holders = 1;
    };
    static void Hold(Life* life) { life->holders.fetch_add(1, std::memory_order_relaxed); }
    static void Release(Life* life) {
        if (life->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete life;
    }

    Life* life;
};

/// Somebody uses what a reference no longer holds, or never held.
[[noreturn]] void ThrowGone();

/// A checked reference to an object, or to an interface of one. It reads as none once the object is
/// gone, may be copied and tested on any thread, and is used on the main thread.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target(target) {
        if (!target) return;
        if constexpr (std::derived_from<T, Object>) {
            life = target->life;
        } else {
            life = dynamic_cast<Object&>(*target).life;
        }
        Object::Hold(life);
    }
    Ref(const Ref& other) : target(other.target), life(other.life) {
        if (life) Object::Hold(life);
    }
    Ref(Ref&& other) noexcept
        : target(std::exchange(other.target, nullptr)), life(std::exchange(other.life, nullptr)) {}
    template <class Derived>
        requires std::convertible_to<Derived*, T*>
    Ref(const Ref<Derived>& other) : Ref(static_cast<T*>(other.Get())) {}
    ~Ref() {
        if (life) Object::Release(life);
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(target, other.target);
        std::swap(life, other.life);
        return *this;
    }

    T* Get() const { return life && life->exists ? target : nullptr; }
    /// Fails when it reads as none, as after a slip in a template.
    T& operator*() const {
        if (T* const found = Get()) return *found;
        ThrowGone();
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return Get() != nullptr; }

    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    T* target = nullptr;
    Object::Life* life = nullptr;
};

}  // namespace ruvo::host
