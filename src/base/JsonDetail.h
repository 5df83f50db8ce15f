#pragma once

// The bodies of base/Json.h, which is the header to include.

namespace ruvo {

namespace detail {

template <class T>
concept HasJsonForm = requires(const Json& json, T& value, const JsonPlace& place) {
    JsonForm<T>::Read(json, value, place);
};

template <class T>
concept ListLike = isA<T, std::vector>;

template <class T>
concept TextMap =
    (isA<T, OrderedMap> || isA<T, std::map>) && std::is_same_v<typename T::key_type, std::string>;

template <class T>
inline constexpr bool isArray = false;
template <class T, std::size_t N>
inline constexpr bool isArray<std::array<T, N>> = true;

int64_t ReadWhole(const Json& json, int64_t least, int64_t most, const JsonPlace& place);
double ReadReal(const Json& json, const JsonPlace& place);
/// The place of a name in a list of them.
std::size_t ReadName(const Json& json, std::span<const char* const> names, const JsonPlace& place);

template <class T>
void RefuseUnknownMembers(const Json& json, const JsonPlace& place) {
    for (const auto& [name, member] : json.items()) {
        bool isKnown = false;
        std::string known;
        ForEachField<T>([&](const auto& field) {
            isKnown = isKnown || field.name == name;
            known += (known.empty() ? "" : ", ") + std::string(field.name);
        });
        if (!isKnown) JsonPlace(place, name).Fail("unknown; there are " + known);
    }
}

template <class T>
void ReadMembersInOrder(const Json& json, T& value, const JsonPlace& place) {
    if (!json.is_array()) place.Expected("a list", json);
    std::size_t i = 0;
    ForEachField<T>([&](const auto& field) {
        if (i < json.size()) ReadJson(json[i], value.*field.member, JsonPlace(place, i));
        ++i;
    });
}

template <class... Cases>
void ReadVariant(const Json& json, std::variant<Cases...>& value, const JsonPlace& place) {
    if (!json.is_array() || json.size() != 2) place.Expected("a pair [case, value]", json);
    const int64_t wanted = ReadWhole(json[0], 0, sizeof...(Cases) - 1, JsonPlace(place, 0));
    const auto readCase = [&]<std::size_t... I>(std::index_sequence<I...>) {
        (void)((static_cast<int64_t>(I) == wanted &&
                (ReadJson(json[1], value.template emplace<I>(), JsonPlace(place, 1)), true)) ||
               ...);
    };
    readCase(std::index_sequence_for<Cases...>());
}

}  // namespace detail

template <class T>
void ReadJson(const Json& json, T& value, const JsonPlace& place) {
    if constexpr (detail::HasJsonForm<T>) {
        JsonForm<T>::Read(json, value, place);
    } else if constexpr (HasFields<T> && isPositional<T>) {
        detail::ReadMembersInOrder(json, value, place);
    } else if constexpr (HasFields<T>) {
        if (place.IsHandWritten()) {
            if (json.is_array()) return detail::ReadMembersInOrder(json, value, place);
            if (json.is_object()) detail::RefuseUnknownMembers<T>(json, place);
        }
        if (!json.is_object()) place.Expected("an object", json);
        ForEachField<T>([&](const auto& field) {
            const auto member = json.find(field.name);
            if (member != json.end()) {
                ReadJson(*member, value.*field.member, JsonPlace(place, field.name));
            }
        });
    } else if constexpr (std::is_same_v<T, bool>) {
        if (!json.is_boolean()) place.Expected("true or false", json);
        value = json.get<bool>();
    } else if constexpr (std::is_enum_v<T> && !enumNames<T>.empty()) {
        value = static_cast<T>(detail::ReadName(json, enumNames<T>, place));
    } else if constexpr (std::is_enum_v<T>) {
        std::underlying_type_t<T> number{};
        ReadJson(json, number, place);
        value = static_cast<T>(number);
    } else if constexpr (std::is_integral_v<T>) {
        constexpr auto most =
            std::min<uint64_t>(std::numeric_limits<T>::max(), std::numeric_limits<int64_t>::max());
        value = static_cast<T>(detail::ReadWhole(json, std::numeric_limits<T>::min(),
                                                 static_cast<int64_t>(most), place));
    } else if constexpr (std::is_floating_point_v<T>) {
        value = static_cast<T>(detail::ReadReal(json, place));
    } else if constexpr (std::is_same_v<T, std::string>) {
        if (!json.is_string()) place.Expected("a text", json);
        value = json.get_ref<const std::string&>();
    } else if constexpr (detail::isA<T, std::optional>) {
        if (json.is_null()) {
            value.reset();
        } else {
            ReadJson(json, value.emplace(), place);
        }
    } else if constexpr (detail::isA<T, std::shared_ptr> || detail::isA<T, std::unique_ptr>) {
        if (json.is_null()) {
            value.reset();
        } else {
            value = T(new typename T::element_type());
            ReadJson(json, *value, place);
        }
    } else if constexpr (detail::ListLike<T>) {
        if (!json.is_array()) place.Expected("a list", json);
        value.clear();
        value.reserve(json.size());
        for (std::size_t i = 0; i < json.size(); ++i) {
            typename T::value_type element{};
            ReadJson(json[i], element, JsonPlace(place, i));
            value.push_back(std::move(element));
        }
    } else if constexpr (detail::isArray<T>) {
        if (!json.is_array() || json.size() > value.size()) {
            place.Expected("a list of at most " + std::to_string(value.size()), json);
        }
        for (std::size_t i = 0; i < json.size(); ++i) {
            ReadJson(json[i], value[i], JsonPlace(place, i));
        }
    } else if constexpr (detail::TextMap<T>) {
        if (!json.is_object()) place.Expected("an object", json);
        value = T();
        for (const auto& [key, element] : json.items()) {
            ReadJson(element, value[key], JsonPlace(place, key));
        }
    } else {
        static_assert(detail::isA<T, std::variant>, "this type has no JSON form");
        detail::ReadVariant(json, value, place);
    }
}

template <class T>
Json WriteJson(const T& value, bool withSecrets) {
    if constexpr (detail::HasJsonForm<T>) {
        return JsonForm<T>::Write(value);
    } else if constexpr (HasFields<T>) {
        Json json = isPositional<T> ? Json::array() : Json::object();
        ForEachField<T>([&](const auto& field) {
            if (field.secret && !withSecrets) return;
            Json member = WriteJson(value.*field.member, withSecrets);
            if constexpr (isPositional<T>) {
                json.push_back(std::move(member));
            } else {
                json[std::string(field.name)] = std::move(member);
            }
        });
        return json;
    } else if constexpr (std::is_enum_v<T>) {
        return static_cast<std::underlying_type_t<T>>(value);
    } else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
        return value;
    } else if constexpr (detail::isA<T, std::optional> || detail::isA<T, std::shared_ptr> ||
                         detail::isA<T, std::unique_ptr>) {
        return value ? WriteJson(*value, withSecrets) : Json();
    } else if constexpr (detail::ListLike<T> || detail::isArray<T>) {
        Json json = Json::array();
        for (const auto& element : value) json.push_back(WriteJson(element, withSecrets));
        return json;
    } else if constexpr (detail::TextMap<T>) {
        Json json = Json::object();
        for (const auto& [key, element] : value) json[key] = WriteJson(element, withSecrets);
        return json;
    } else {
        static_assert(detail::isA<T, std::variant>, "this type has no JSON form");
        Json chosen =
            std::visit([&](const auto& one) { return WriteJson(one, withSecrets); }, value);
        return Json::array({value.index(), std::move(chosen)});
    }
}

}  // namespace ruvo
