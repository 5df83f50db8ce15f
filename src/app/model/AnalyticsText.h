#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Fields.h"

/// Functions that serialise analytics records as compact JSON. Members are written in field table
/// order. The output is pure ASCII, so it can be split at any position.
namespace ruvo::AnalyticsText {

void Append(std::string& text, const std::string& value);
void Append(std::string& text, float value);
inline void Append(std::string& text, bool value) {
    text += value ? "true" : "false";
}
template <std::integral T>
void Append(std::string& text, T value) {
    text += std::to_string(value);
}
template <HasFields T>
void Append(std::string& text, const T& value);
template <class T>
void Append(std::string& text, const std::optional<T>& value);

template <class T>
void Append(std::string& text, const std::vector<T>& values) {
    text += '[';
    for (const T& value : values) {
        if (&value != &values.front()) text += ',';
        Append(text, value);
    }
    text += ']';
}

template <class T>
void Append(std::string& text, const std::optional<T>& value) {
    value ? Append(text, *value) : void(text += "null");
}

template <HasFields T>
void Append(std::string& text, const T& value) {
    char separator = '{';
    ForEachField<T>([&](const auto& field) {
        text += std::exchange(separator, ',');
        Append(text, std::string(field.name));
        text += ':';
        Append(text, value.*field.member);
    });
    text += separator == '{' ? "{}" : "}";
}

}  // namespace ruvo::AnalyticsText
