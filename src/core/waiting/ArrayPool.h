#pragma once

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <ranges>
#include <utility>

#include "core/waiting/WeakObjectPools.h"

namespace ruvo {

/// A fixed-length array that can be rented from a pool.
template <class T>
class PooledArray {
public:
    using value_type = T;
    using const_iterator = const T*;

    explicit PooledArray(int length)
        : elements(std::make_unique<T[]>(static_cast<std::size_t>(length))), length(length) {}

    std::size_t size() const { return static_cast<std::size_t>(length); }
    T* data() const { return elements.get(); }
    T& operator[](int index) const { return elements[static_cast<std::size_t>(index)]; }
    T* begin() const { return data(); }
    T* end() const { return data() + length; }

private:
    template <class>
    friend class ArrayPool;

    std::unique_ptr<T[]> elements;
    int length;
    /// Whether the array is currently rented from a pool.
    std::atomic<bool> isManaged = false;
};

/// A LIFO pool of arrays of the same length.
///
/// The static functions use a shared pool for each length. Each rented array must be returned
/// exactly once. Reused arrays keep their old elements unless `cleanup` is true.
template <class T>
class ArrayPool : public WeakObjectPool<PooledArray<T>> {
    using Base = WeakObjectPool<PooledArray<T>>;

public:
    using Array = std::shared_ptr<PooledArray<T>>;

    /// Rents an array of the given length. If `cleanup` is true, resets its elements to `T()`.
    static Array Rent(int length, bool cleanup);
    /// Puts an array back into the shared pool for its length. Returns false if the pool rejects
    /// it. If `managedOnly` is true, only arrays that are currently rented are accepted.
    static bool Return(Array array, bool cleanup, bool managedOnly);

    /// Rents an array and fills it with the arguments.
    template <class... Arguments>
    static Array CreateParams(Arguments&&... params);
    /// Rents an array and fills it with the elements of `sequence`.
    template <std::ranges::input_range Sequence>
    static Array RentHolder(Sequence&& sequence, bool clearWhileCreating = false);
    /// Replaces `array`, which may be null, with a rented array of the new length, copying as many
    /// elements as fit. Returns the old array to its pool.
    static void TradeResize(Array& array, int newLength, bool clearOriginal);

    /// Returns the shared pool for arrays of the given length.
    static ArrayPool& Get(int length);
    static bool IsManaged(const Array& array) { return array && array->isManaged; }

    /// Creates a pool that is separate from the shared pools. If `length` is -1, the pool accepts
    /// arrays of any length but doesn't create new ones.
    explicit ArrayPool(int length = -1) : length(length) {}

    using Base::Rent;
    std::optional<Array> TryRent() override;
    bool Return(Array array) override;

private:
    struct Registry {
        std::mutex mutex;
        std::map<int, ArrayPool> pools;
        /// The shared empty array, which is never pooled.
        const Array emptyArray = std::make_shared<PooledArray<T>>(0);
    };

    static void Reset(const Array& array) {
        for (T& element : *array) element = T();
    }

    const int length;
};

template <class T>
typename ArrayPool<T>::Array ArrayPool<T>::Rent(int length, bool cleanup) {
    if (length < 0) throw OutOfRange("length", length, "Length must not be negative");
    Array array = Get(length).Rent();
    if (cleanup) Reset(array);
    return array;
}

template <class T>
bool ArrayPool<T>::Return(Array array, bool cleanup, bool managedOnly) {
    if (!array || array->length < 1 || (managedOnly && !IsManaged(array))) return false;
    if (cleanup) Reset(array);
    return Get(array->length).Return(std::move(array));
}

template <class T>
template <class... Arguments>
typename ArrayPool<T>::Array ArrayPool<T>::CreateParams(Arguments&&... params) {
    Array array = Rent(sizeof...(params), false);
    T* next = array->data();
    ((*next++ = std::forward<Arguments>(params)), ...);
    return array;
}

template <class T>
template <std::ranges::input_range Sequence>
typename ArrayPool<T>::Array ArrayPool<T>::RentHolder(Sequence&& sequence,
                                                      bool clearWhileCreating) {
    if constexpr (std::ranges::sized_range<Sequence>) {
        Array array = Rent(static_cast<int>(std::ranges::size(sequence)), false);
        std::ranges::copy(sequence, array->data());
        return array;
    } else {
        Array array = Rent(2, false);
        int count = 0;
        for (auto&& element : sequence) {
            if (count == array->length) TradeResize(array, 2 * count, clearWhileCreating);
            (*array)[count++] = std::forward<decltype(element)>(element);
        }
        TradeResize(array, count, clearWhileCreating);
        return array;
    }
}

template <class T>
void ArrayPool<T>::TradeResize(Array& array, int newLength, bool clearOriginal) {
    if (newLength < 0) throw OutOfRange("newLength", newLength, "Length must not be negative");
    if (array && array->length == newLength) return;
    Array resized = Rent(newLength, false);
    if (array) std::copy_n(array->data(), std::min(newLength, array->length), resized->data());
    Return(std::exchange(array, std::move(resized)), clearOriginal, false);
}

template <class T>
ArrayPool<T>& ArrayPool<T>::Get(int length) {
    auto& registry = Service<Registry>();
    std::lock_guard guard(registry.mutex);
    return registry.pools.try_emplace(length, length).first->second;
}

template <class T>
std::optional<typename ArrayPool<T>::Array> ArrayPool<T>::TryRent() {
    if (length == 0) return Service<Registry>().emptyArray;
    std::optional<Array> array = Base::TryRent();
    if (!array && length > 0) array = std::make_shared<PooledArray<T>>(length);
    if (array) (*array)->isManaged = true;
    return array;
}

template <class T>
bool ArrayPool<T>::Return(Array array) {
    if (!array || length == 0 || (length > 0 && array->length != length)) return false;
    // Reset before pooling, because another thread may rent the array immediately.
    array->isManaged = false;
    return Base::Return(std::move(array));
}

}  // namespace ruvo
