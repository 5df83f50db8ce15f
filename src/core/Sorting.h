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

/// Owns records and gives them in the order of a sort option, whose numbers are its own.
template <class T>
class ISortingManagerDelegate {
public:
    virtual ~ISortingManagerDelegate() = default;
    virtual std::vector<std::shared_ptr<T>> sort(int32_t sortkey, bool isDescending,
                                                 const std::any& optionalData = {}) = 0;
};

/// The saved sort state of a list. The sorting is left to the owner of the records.
template <class T>
class SortingManager {
public:
    virtual ~SortingManager() = default;

    /// The delegate must outlive the manager or be replaced before it goes.
    void setSortInterface(ISortingManagerDelegate<T>* delegateInterface) {
        delegates = delegateInterface;
    }
    virtual void save() = 0;
    virtual void load() = 0;

protected:
    ISortingManagerDelegate<T>* delegates = nullptr;
};

/// One way to order a list. Records with equal keys keep their order, in both directions.
template <class T>
class SortingRule {
public:
    using Values = std::vector<std::shared_ptr<T>>;

    virtual ~SortingRule() = default;
    virtual Values Execute(const Values& values, bool isDescending,
                           const std::any& optionalData = {}) const = 0;

protected:
    /// The values ordered by `key`: a member, or a function of a record.
    template <class Key>
    static Values Ordered(Values values, bool isDescending, Key key) {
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

/// The rule that orders by one key of the records.
template <class T, auto Key>
class KeySortingRule : public SortingRule<T> {
public:
    using typename SortingRule<T>::Values;

    Values Execute(const Values& values, bool isDescending, const std::any&) const override {
        return this->Ordered(values, isDescending, Key);
    }
};
template <class T, auto Key>
inline const KeySortingRule<T, Key> sortedBy{};

/// The values ordered by the rule that stands at the option's place. Without one they stay as they
/// are.
template <class T>
std::vector<std::shared_ptr<T>> SortByOption(
    std::vector<std::shared_ptr<T>> values,
    std::span<const SortingRule<std::type_identity_t<T>>* const> rules, int32_t option,
    bool isDescending) {
    if (option < 0 || option >= std::ssize(rules)) return values;
    return rules[static_cast<std::size_t>(option)]->Execute(values, isDescending);
}

}  // namespace ruvo
