#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <functional>
#include <utility>

namespace ruvo::host {

/// Base class for everything that a `Ref` can refer to, e.g. nodes and components. Objects may be
/// destroyed at any time, so store a `Ref` instead of a raw pointer.
class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

protected:
    Object();

    /// Invalidates all `Ref`s to the object, which makes them null.
    void InvalidateReferences() { controlBlock->isAlive = false; }

private:
    template <class T>
    friend class Ref;

    /// The reference-counted control block shared by the object and its `Ref`s.
    struct ControlBlock {
        std::atomic<bool> isAlive = true;
        std::atomic<uint32_t> holders = 1;
    };
    static void Hold(ControlBlock* block) {
        block->holders.fetch_add(1, std::memory_order_relaxed);
    }
    static void Release(ControlBlock* block) {
        if (block->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete block;
    }

    ControlBlock* controlBlock;
};

[[noreturn]] void ThrowNullReference();

/// A weak reference to an object. Becomes null when the object is destroyed. T may also be an
/// interface that the object implements.
///
/// References may be copied and null-checked on any thread, but must only be dereferenced on the
/// main thread.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : target(target) {
        if (!target) return;
        if constexpr (std::derived_from<T, Object>) {
            controlBlock = target->controlBlock;
        } else {
            controlBlock = dynamic_cast<Object&>(*target).controlBlock;
        }
        Object::Hold(controlBlock);
    }
    Ref(const Ref& other) : target(other.target), controlBlock(other.controlBlock) {
        if (controlBlock) Object::Hold(controlBlock);
    }
    Ref(Ref&& other) noexcept
        : target(std::exchange(other.target, nullptr)),
          controlBlock(std::exchange(other.controlBlock, nullptr)) {}
    template <class Derived>
        requires std::convertible_to<Derived*, T*>
    Ref(const Ref<Derived>& other) : Ref(static_cast<T*>(other.Get())) {}
    ~Ref() {
        if (controlBlock) Object::Release(controlBlock);
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(target, other.target);
        std::swap(controlBlock, other.controlBlock);
        return *this;
    }

    T* Get() const { return controlBlock && controlBlock->isAlive ? target : nullptr; }
    /// Returns the referenced object. Throws if the reference is null.
    T& operator*() const {
        if (T* const found = Get()) return *found;
        ThrowNullReference();
    }
    T* operator->() const { return &**this; }
    explicit operator bool() const { return Get() != nullptr; }

    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    T* target = nullptr;
    Object::ControlBlock* controlBlock = nullptr;
};

}  // namespace ruvo::host
