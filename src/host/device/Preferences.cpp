#include "host/device/Preferences.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "base/Json.h"
#include "base/Log.h"
#include "host/Application.h"
#include "host/device/Files.h"

namespace ruvo::host {

namespace {

/// Returns the path of the preferences file. Empty if there is no data folder, in which case the
/// preferences aren't persisted.
std::filesystem::path PreferencesFile() {
    const auto& folder = Application::Current().GetOptions().dataFolder;
    return folder.empty() ? folder : folder / "preferences.json";
}

}  // namespace

Preferences::Preferences() {
    const std::filesystem::path file = PreferencesFile();
    if (file.empty()) return;
    try {
        if (const auto text = ReadFile(file)) {
            std::map<std::string, Value> stored;
            ReadJson(ParseJson(*text, file.string()), stored, JsonPath(file.string()));
            values.insert(stored.begin(), stored.end());
        }
    } catch (const std::exception& error) {
        Log::Exception("Resetting the invalid preferences, and keeping a backup", error);
        BackUpCorruptFile(file);
    }
}

int32_t Preferences::GetInt(std::string_view key, int32_t defaultValue) const {
    const auto found = values.find(key);
    const auto* value = found == values.end() ? nullptr : std::get_if<int32_t>(&found->second);
    return value ? *value : defaultValue;
}

float Preferences::GetFloat(std::string_view key, float defaultValue) const {
    const auto found = values.find(key);
    const auto* value = found == values.end() ? nullptr : std::get_if<float>(&found->second);
    return value ? *value : defaultValue;
}

std::string Preferences::GetString(std::string_view key, std::string_view defaultValue) const {
    const auto found = values.find(key);
    const auto* value = found == values.end() ? nullptr : std::get_if<std::string>(&found->second);
    return value ? *value : std::string(defaultValue);
}

void Preferences::Set(std::string_view key, Value value) {
    values.insert_or_assign(std::string(key), std::move(value));
}

void Preferences::Remove(std::string_view key) {
    const auto found = values.find(key);
    if (found != values.end()) values.erase(found);
}

void Preferences::SwitchAccount(std::span<const std::string_view> keyPrefixes,
                                const std::string& owner, const std::string& next) {
    const std::string nextPrefix = next + "/";
    for (const auto& [key, value] : std::exchange(values, {})) {
        const bool isAccountKey = std::ranges::any_of(
            keyPrefixes, [&](std::string_view prefix) { return key.starts_with(prefix); });
        const bool isArchived = key.starts_with(nextPrefix);
        values[isAccountKey ? owner + "/" + key
               : isArchived ? key.substr(nextPrefix.size())
                            : key] = value;
    }
}

bool Preferences::Save() const {
    const std::filesystem::path file = PreferencesFile();
    if (file.empty()) return true;
    try {
        const std::map<std::string, Value> stored(values.begin(), values.end());
        WriteFile(file, WriteJson(stored).dump(1, ' ', false, Json::error_handler_t::replace));
        return true;
    } catch (const std::exception& error) {
        Log::Exception("Can't save the preferences", error);
        return false;
    }
}

}  // namespace ruvo::host
