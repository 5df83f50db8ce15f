#pragma once

// Template definitions for host/objects/ComponentType.h. Include that header instead.

#include "host/objects/Component.h"

namespace ruvo::host {

namespace detail {

/// Returns the unqualified class name.
std::string ShortTypeName(const std::type_info& type);

// Forward-declared because the overloads for vectors and for types with fields are mutually
// recursive.
template <HasFields T>
void CopyMember(const T& from, T& to, const CopyMap& copies);

template <class T>
void CopyMember(const T& from, T& to, const CopyMap&) {
    if constexpr (std::is_copy_assignable_v<T>) to = from;
}

template <class T>
void CopyMember(const Ref<T>& from, Ref<T>& to, const CopyMap& copies) {
    to = from;
    if (!from) return;
    const auto copy = copies.find(dynamic_cast<const Object*>(from.Get()));
    if (copy != copies.end()) to = Ref<T>(dynamic_cast<T*>(copy->second));
}

template <class T>
void CopyMember(const std::vector<T>& from, std::vector<T>& to, const CopyMap& copies) {
    to = from;
    for (std::size_t i = 0; i < from.size(); ++i) {
        if constexpr (!std::is_same_v<T, bool>) CopyMember(from[i], to[i], copies);
    }
}

template <HasFields T>
void CopyMember(const T& from, T& to, const CopyMap& copies) {
    ForEachField<T>(
        [&](const auto& field) { CopyMember(from.*field.member, to.*field.member, copies); });
}

template <class T>
void CopyFields(const Component& from, Component& to, const CopyMap& copies) {
    if constexpr (HasFields<T>) {
        CopyMember(static_cast<const T&>(from), static_cast<T&>(to), copies);
    }
}

template <class... Types>
std::vector<const ComponentType*> TypesOf(std::tuple<Types...>*) {
    return {&TypeOf<Types>()...};
}

template <class T>
std::vector<const ComponentType*> RequiredTypes() {
    if constexpr (requires { typename T::Requires; }) {
        return TypesOf(static_cast<typename T::Requires*>(nullptr));
    } else {
        return {};
    }
}

}  // namespace detail

template <std::derived_from<Component> T>
const ComponentType& TypeOf() {
    // Overridden hooks are detected by type: `&T::OnFrame` is a pointer to a member of `Component`
    // unless T or one of its base classes overrides `OnFrame`.
    static const ComponentType type{
        detail::ShortTypeName(typeid(T)),
        []() -> std::unique_ptr<Component> {
            if constexpr (std::is_abstract_v<T>) {
                return nullptr;
            } else {
                return std::make_unique<T>();
            }
        },
        [](const Component& component) { return dynamic_cast<const T*>(&component) != nullptr; },
        &detail::CopyFields<T>,
        detail::RequiredTypes<T>(),
        !std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>,
        !std::is_same_v<decltype(&T::OnFixedFrame), void (Component::*)()>,
    };
    return type;
}

}  // namespace ruvo::host
