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

/// An interface for sorting records. Each implementation defines its own sort keys.
template <class T>
class ISortingManagerDelegate {
public:
    virtual ~ISortingManagerDelegate() = default;
    virtual std::vector<std::shared_ptr<T>> sort(int32_t sortkey, bool isDescending,
                                                 const std::any& optionalData = {}) = 0;
};

/// Base class for sorting a list through a delegate and persisting the sort order.
template <class T>
class SortingManager {
public:
    virtual ~SortingManager() = default;

    /// Sets the delegate that sorts the records. The delegate must remain valid until it is
    /// replaced or the manager is destroyed.
    void setSortInterface(ISortingManagerDelegate<T>* delegateInterface) {
        delegates = delegateInterface;
    }
    virtual void save() = 0;
    virtual void load() = 0;

protected:
    ISortingManagerDelegate<T>* delegates = nullptr;
};

/// A sort criterion for a list. Sorting is stable in both ascending and descending order.
template <class T>
class SortingRule {
public:
    using Values = std::vector<std::shared_ptr<T>>;

    virtual ~SortingRule() = default;
    virtual Values Execute(const Values& values, bool isDescending,
                           const std::any& optionalData = {}) const = 0;

protected:
    /// Returns the values sorted by `key`, a projection such as a pointer to member.
    template <class Key>
    static Values SortByKey(Values values, bool isDescending, Key key) {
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

/// A sorting rule that uses `Key`, such as a pointer to member, as the sort key.
template <class T, auto Key>
class KeySortingRule : public SortingRule<T> {
public:
    using typename SortingRule<T>::Values;

    Values Execute(const Values& values, bool isDescending, const std::any&) const override {
        return this->SortByKey(values, isDescending, Key);
    }
};
template <class T, auto Key>
inline const KeySortingRule<T, Key> keySortingRule{};

/// Returns the values sorted by `rules[ruleIndex]`, or unchanged if `ruleIndex` is out of range.
template <class T>
std::vector<std::shared_ptr<T>> SortByOption(
    std::vector<std::shared_ptr<T>> values,
    std::span<const SortingRule<std::type_identity_t<T>>* const> rules, int32_t ruleIndex,
    bool isDescending) {
    if (ruleIndex < 0 || ruleIndex >= std::ssize(rules)) return values;
    return rules[static_cast<std::size_t>(ruleIndex)]->Execute(values, isDescending);
}

}  // namespace ruvo
