#pragma once

#include <string_view>
#include <tuple>
#include <utility>

namespace ruvo {

/// One member of a type together with its outside name.
template <class Owner, class Member>
struct Field {
    using MemberType = Member;

    constexpr Field(std::string_view name, Member Owner::*member) : name(name), member(member) {}

    /// The same field, left out of every dump.
    constexpr Field Secret() const {
        Field marked = *this;
        marked.secret = true;
        return marked;
    }

    std::string_view name;
    Member Owner::*member;
    bool secret = false;
};

template <bool Positional, class... Entries>
struct FieldTable;

namespace detail {

template <class Owner, class Member, class Visitor>
constexpr void VisitEntry(const Field<Owner, Member>& field, Visitor& visit) {
    visit(field);
}
template <bool Positional, class... Entries, class Visitor>
constexpr void VisitEntry(const FieldTable<Positional, Entries...>& table, Visitor& visit) {
    table.entries.ForEach(visit);
}

template <std::size_t Index, class Entry>
struct Leaf {
    Entry entry;
};
template <class Indices, class... Entries>
struct Leaves;
/// A std::tuple does the same, but takes the compiler ten times as long.
template <std::size_t... Index, class... Entries>
struct Leaves<std::index_sequence<Index...>, Entries...> : Leaf<Index, Entries>... {
    template <class Visitor>
    constexpr void ForEach(Visitor& visit) const {
        (VisitEntry(static_cast<const Leaf<Index, Entries>&>(*this).entry, visit), ...);
    }
};

}  // namespace detail

/// The members of one type in the order in which they travel. The last entry may be a base's table.
template <bool Positional, class... Entries>
struct FieldTable {
    static constexpr bool positional = Positional;
    detail::Leaves<std::index_sequence_for<Entries...>, Entries...> entries;
};

/// A table of named members; the type travels as a map.
template <class... Entries>
constexpr auto Fields(Entries... entries) {
    return FieldTable<false, Entries...>{{{entries}...}};
}

/// A table of members by position; the type travels as an array.
template <class... Entries>
constexpr auto Slots(Entries... entries) {
    return FieldTable<true, Entries...>{{{entries}...}};
}

/// The field table of T. Specialise it for types that cannot have a `fields` member of their own.
template <class T>
struct FieldsOf;

template <class T>
requires requires {
    T::fields;
}
struct FieldsOf<T> {
    static constexpr auto& table = T::fields;
};

template <class T>
concept HasFields = requires {
    FieldsOf<T>::table;
};

namespace detail {

/// Whether T is made from the template; codecs choose a member's form by it.
template <class T, template <class...> class Template>
inline constexpr bool isA = false;
template <template <class...> class Template, class... Args>
inline constexpr bool isA<Template<Args...>, Template> = true;

template <class Owner, class Member>
constexpr auto Flatten(const Field<Owner, Member>& field) {
    return std::tuple(field);
}

template <bool Positional, class... Entries>
constexpr auto Flatten(const FieldTable<Positional, Entries...>& table);
template <std::size_t... Index, class... Entries>
constexpr auto Flatten(const Leaves<std::index_sequence<Index...>, Entries...>& leaves) {
    return std::tuple_cat(Flatten(static_cast<const Leaf<Index, Entries>&>(leaves).entry)...);
}
template <bool Positional, class... Entries>
constexpr auto Flatten(const FieldTable<Positional, Entries...>& table) {
    return Flatten(table.entries);
}

}  // namespace detail

/// All fields of T as one tuple, those of its bases included.
template <HasFields T>
inline constexpr auto allFields = detail::Flatten(FieldsOf<T>::table);

template <HasFields T>
inline constexpr std::size_t fieldCount = std::tuple_size_v<decltype(allFields<T>)>;

/// Whether T travels as an array.
template <class T>
inline constexpr bool isPositional = false;
template <HasFields T>
inline constexpr bool isPositional<T> =
    std::remove_cvref_t<decltype(FieldsOf<T>::table)>::positional;

/// Calls `visit(field)` for every field of T, in order.
template <HasFields T, class Visitor>
constexpr void ForEachField(Visitor&& visit) {
    FieldsOf<T>::table.entries.ForEach(visit);
}

}  // namespace ruvo
