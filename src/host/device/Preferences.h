#pragma once

#include <cmath>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace ruvo::host {

/// A key-value store for local settings. Call `Save` to write them to disk.
///
/// Getters return `defaultValue` if the key doesn't exist or its value has a different type.
class Preferences {
public:
    Preferences();

    int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const;
    float GetFloat(std::string_view key, float defaultValue = 0) const;
    std::string GetString(std::string_view key, std::string_view defaultValue = "") const;
    void SetInt(std::string_view key, int32_t value) { Set(key, value); }
    /// Sets a floating-point value. Infinity and NaN are stored as 0.
    void SetFloat(std::string_view key, float value) { Set(key, std::isfinite(value) ? value : 0); }
    void SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

    bool Contains(std::string_view key) const { return values.find(key) != values.end(); }
    void Remove(std::string_view key);
    void Clear() { values.clear(); }
    /// Archives the settings of the account `owner` and restores those of the account `next`.
    /// Affects only keys that start with one of `keyPrefixes`. The accounts must differ.
    void SwitchAccount(std::span<const std::string_view> keyPrefixes, const std::string& owner,
                       const std::string& next);
    /// Writes the settings to disk. On failure, logs an error and returns false.
    bool Save() const;

private:
    using Value = std::variant<int32_t, float, std::string>;

    void Set(std::string_view key, Value value);

    std::map<std::string, Value, std::less<>> values;
};

}  // namespace ruvo::host
