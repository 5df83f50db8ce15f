#pragma once

#include <cmath>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace ruvo::host {

/// Local settings by key. Changes reach the disk with `Save`.
///
/// Reading a key that holds another type gives the default.
class Preferences {
public:
    Preferences();

    int32_t GetInt(std::string_view key, int32_t missing = 0) const;
    float GetFloat(std::string_view key, float missing = 0) const;
    std::string GetString(std::string_view key, std::string_view missing = "") const;
    void SetInt(std::string_view key, int32_t value) { Set(key, value); }
    /// What is no finite number becomes 0.
    void SetFloat(std::string_view key, float value) { Set(key, std::isfinite(value) ? value : 0); }
    void SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

    bool Has(std::string_view key) const { return values.find(key) != values.end(); }
    void Remove(std::string_view key);
    void Clear() { values.clear(); }
    /// Puts away for `owner` what is kept under keys with these beginnings, and takes out again
    /// what was put away for the next one.
    void ChangeOwner(std::span<const std::string_view> beginnings, const std::string& owner,
                     const std::string& next);
    /// A failure is logged and reported; the values stay in memory.
    bool Save() const;

private:
    using Value = std::variant<int32_t, float, std::string>;

    void Set(std::string_view key, Value value);

    std::map<std::string, Value, std::less<>> values;
};

}  // namespace ruvo::host
