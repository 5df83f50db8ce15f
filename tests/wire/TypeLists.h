#pragma once

#include <tuple>
#include <type_traits>

#include "wire/WireTypes.h"

namespace ruvo {

/// Calls `visit` with the `std::type_identity` of each type in `AllRequests` or `AllRecords`.
template <class TypeLists>
void ForEachType(const auto& visit) {
    const auto visitList = [&]<class... Types>(WireTypes<Types...>) {
        (visit(std::type_identity<Types>()), ...);
    };
    std::apply([&](auto... lists) { (visitList(lists), ...); }, TypeLists());
}

}  // namespace ruvo
