#pragma once

#include <algorithm>
#include <any>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <type_traits>
#include <vector>

namespace ruvo {

/// An interface for returning records in sorted order. Each implementation defines its own sort
/// keys.
template <class T>
class ISortingManagerDelegate {
public:
    virtual ~ISortingManagerDelegate() = default;
    virtual std::vector<std::shared_ptr<T>> sort(int32_t sortkey, bool isDescending,
                                                 const std::any& optionalData = {}) = 0;
};

/// Persists the sort order of a list. The delegate does the sorting.
template <class T>
class SortingManager {
public:
    virtual ~SortingManager() = default;

    /// The delegate must outlive the manager, unless it is replaced.
    void setSortInterface(ISortingManagerDelegate<T>* delegateInterface) {
        delegates = delegateInterface;
    }
    virtual void save() = 0;
    virtual void load() = 0;

protected:
    ISortingManagerDelegate<T>* delegates = nullptr;
};

/// A sort criterion for a list. Sorting is stable in both directions.
template <class T>
class SortingRule {
public:
    using Values = std::vector<std::shared_ptr<T>>;

    virtual ~SortingRule() = default;
    virtual Values Execute(const Values& values, bool isDescending,
                           const std::any& optionalData = {}) const = 0;

protected:
    /// Returns the values sorted by `key`, a projection such as a member pointer.
    template <class Key>
    static Values Sorted(Values values, bool isDescending, Key key) {
        const auto keyOf = [&](const std::shared_ptr<T>& value) -> decltype(auto) {
            return std::invoke(key, *value);
        };
        if (isDescending) {
            std::ranges::stable_sort(values, std::ranges::greater{}, keyOf);
        } else {
            std::ranges::stable_sort(values, std::ranges::less{}, keyOf);
        }
        return values;
    }
};

/// A rule that sorts by a fixed key.
template <class T, auto Key>
class KeySortingRule : public SortingRule<T> {
public:
    using typename SortingRule<T>::Values;

    Values Execute(const Values& values, bool isDescending, const std::any&) const override {
        return this->Sorted(values, isDescending, Key);
    }
};
template <class T, auto Key>
inline const KeySortingRule<T, Key> sortedBy{};

/// Returns the values sorted by `rules[option]`, or unchanged if there is no such rule.
template <class T>
std::vector<std::shared_ptr<T>> SortByOption(
    std::vector<std::shared_ptr<T>> values,
    std::span<const SortingRule<std::type_identity_t<T>>* const> rules, int32_t option,
    bool isDescending) {
    if (option < 0 || option >= std::ssize(rules)) return values;
    return rules[static_cast<std::size_t>(option)]->Execute(values, isDescending);
}

}  // namespace ruvo
