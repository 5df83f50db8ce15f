#pragma once

// The implementation of base/Json.h. Include that header instead.

namespace ruvo {

namespace detail {

template <class T>
concept HasJsonSerializer = requires(const Json& json, T& value, const JsonPath& jsonPath) {
    JsonSerializer<T>::Read(json, value, jsonPath);
};

template <class T>
concept ListLike = isSpecializationOf<T, std::vector>;

template <class T>
concept TextMap = (isSpecializationOf<T, OrderedMap> || isSpecializationOf<T, std::map>) &&
                  std::is_same_v<typename T::key_type, std::string>;

template <class T>
inline constexpr bool isArray = false;
template <class T, std::size_t N>
inline constexpr bool isArray<std::array<T, N>> = true;

int64_t ReadInteger(const Json& json, int64_t min, int64_t max, const JsonPath& jsonPath);
double ReadDouble(const Json& json, const JsonPath& jsonPath);
/// Returns the index of a JSON string in `names`. Throws `MalformedDataError` if `names` doesn't
/// contain it.
std::size_t ReadEnumIndex(const Json& json, std::span<const char* const> names,
                          const JsonPath& jsonPath);

template <class T>
void RejectUnknownMembers(const Json& json, const JsonPath& jsonPath) {
    for (const auto& [name, member] : json.items()) {
        bool isKnown = false;
        std::string knownNames;
        ForEachField<T>([&](const auto& field) {
            isKnown = isKnown || field.name == name;
            knownNames += (knownNames.empty() ? "" : ", ") + std::string(field.name);
        });
        if (!isKnown)
            JsonPath(jsonPath, name).ThrowError("unknown member; expected one of " + knownNames);
    }
}

template <class T>
void ReadMembersInOrder(const Json& json, T& value, const JsonPath& jsonPath) {
    if (!json.is_array()) jsonPath.ThrowMismatch("an array", json);
    std::size_t i = 0;
    ForEachField<T>([&](const auto& field) {
        if (i < json.size()) ReadJson(json[i], value.*field.member, JsonPath(jsonPath, i));
        ++i;
    });
}

template <class... Cases>
void ReadVariant(const Json& json, std::variant<Cases...>& value, const JsonPath& jsonPath) {
    if (!json.is_array() || json.size() != 2)
        jsonPath.ThrowMismatch("an array [index, value]", json);
    const int64_t caseIndex = ReadInteger(json[0], 0, sizeof...(Cases) - 1, JsonPath(jsonPath, 0));
    const auto readCase = [&]<std::size_t... I>(std::index_sequence<I...>) {
        (void)((static_cast<int64_t>(I) == caseIndex &&
                (ReadJson(json[1], value.template emplace<I>(), JsonPath(jsonPath, 1)), true)) ||
               ...);
    };
    readCase(std::index_sequence_for<Cases...>());
}

}  // namespace detail

template <class T>
void ReadJson(const Json& json, T& value, const JsonPath& jsonPath) {
    if constexpr (detail::HasJsonSerializer<T>) {
        JsonSerializer<T>::Read(json, value, jsonPath);
    } else if constexpr (HasFields<T> && isPositional<T>) {
        detail::ReadMembersInOrder(json, value, jsonPath);
    } else if constexpr (HasFields<T>) {
        if (jsonPath.IsHandWritten()) {
            if (json.is_array()) return detail::ReadMembersInOrder(json, value, jsonPath);
            if (json.is_object()) detail::RejectUnknownMembers<T>(json, jsonPath);
        }
        if (!json.is_object()) jsonPath.ThrowMismatch("an object", json);
        ForEachField<T>([&](const auto& field) {
            const auto member = json.find(field.name);
            if (member != json.end()) {
                ReadJson(*member, value.*field.member, JsonPath(jsonPath, field.name));
            }
        });
    } else if constexpr (std::is_same_v<T, bool>) {
        if (!json.is_boolean()) jsonPath.ThrowMismatch("true or false", json);
        value = json.get<bool>();
    } else if constexpr (std::is_enum_v<T> && !enumNames<T>.empty()) {
        value = static_cast<T>(detail::ReadEnumIndex(json, enumNames<T>, jsonPath));
    } else if constexpr (std::is_enum_v<T>) {
        std::underlying_type_t<T> number{};
        ReadJson(json, number, jsonPath);
        value = static_cast<T>(number);
    } else if constexpr (std::is_integral_v<T>) {
        constexpr auto maxValue =
            std::min<uint64_t>(std::numeric_limits<T>::max(), std::numeric_limits<int64_t>::max());
        value = static_cast<T>(detail::ReadInteger(json, std::numeric_limits<T>::min(),
                                                   static_cast<int64_t>(maxValue), jsonPath));
    } else if constexpr (std::is_floating_point_v<T>) {
        value = static_cast<T>(detail::ReadDouble(json, jsonPath));
    } else if constexpr (std::is_same_v<T, std::string>) {
        if (!json.is_string()) jsonPath.ThrowMismatch("a string", json);
        value = json.get_ref<const std::string&>();
    } else if constexpr (detail::isSpecializationOf<T, std::optional>) {
        if (json.is_null()) {
            value.reset();
        } else {
            ReadJson(json, value.emplace(), jsonPath);
        }
    } else if constexpr (detail::isSpecializationOf<T, std::shared_ptr> ||
                         detail::isSpecializationOf<T, std::unique_ptr>) {
        if (json.is_null()) {
            value.reset();
        } else {
            value = T(new typename T::element_type());
            ReadJson(json, *value, jsonPath);
        }
    } else if constexpr (detail::ListLike<T>) {
        if (!json.is_array()) jsonPath.ThrowMismatch("an array", json);
        value.clear();
        value.reserve(json.size());
        for (std::size_t i = 0; i < json.size(); ++i) {
            typename T::value_type element{};
            ReadJson(json[i], element, JsonPath(jsonPath, i));
            value.push_back(std::move(element));
        }
    } else if constexpr (detail::isArray<T>) {
        if (!json.is_array() || json.size() > value.size()) {
            jsonPath.ThrowMismatch("an array of at most " + std::to_string(value.size()), json);
        }
        for (std::size_t i = 0; i < json.size(); ++i) {
            ReadJson(json[i], value[i], JsonPath(jsonPath, i));
        }
    } else if constexpr (detail::TextMap<T>) {
        if (!json.is_object()) jsonPath.ThrowMismatch("an object", json);
        value = T();
        for (const auto& [key, element] : json.items()) {
            ReadJson(element, value[key], JsonPath(jsonPath, key));
        }
    } else {
        static_assert(detail::isSpecializationOf<T, std::variant>, "this type has no JSON form");
        detail::ReadVariant(json, value, jsonPath);
    }
}

template <class T>
Json WriteJson(const T& value, bool includeSecrets) {
    if constexpr (detail::HasJsonSerializer<T>) {
        return JsonSerializer<T>::Write(value);
    } else if constexpr (HasFields<T>) {
        Json json = isPositional<T> ? Json::array() : Json::object();
        ForEachField<T>([&](const auto& field) {
            if (field.isSecret && !includeSecrets) return;
            Json member = WriteJson(value.*field.member, includeSecrets);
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
    } else if constexpr (detail::isSpecializationOf<T, std::optional> ||
                         detail::isSpecializationOf<T, std::shared_ptr> ||
                         detail::isSpecializationOf<T, std::unique_ptr>) {
        return value ? WriteJson(*value, includeSecrets) : Json();
    } else if constexpr (detail::ListLike<T> || detail::isArray<T>) {
        Json json = Json::array();
        for (const auto& element : value) json.push_back(WriteJson(element, includeSecrets));
        return json;
    } else if constexpr (detail::TextMap<T>) {
        Json json = Json::object();
        for (const auto& [key, element] : value) json[key] = WriteJson(element, includeSecrets);
        return json;
    } else {
        static_assert(detail::isSpecializationOf<T, std::variant>, "this type has no JSON form");
        Json alternative =
            std::visit([&](const auto& one) { return WriteJson(one, includeSecrets); }, value);
        return Json::array({value.index(), std::move(alternative)});
    }
}

}  // namespace ruvo
