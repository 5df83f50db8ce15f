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

/// Returns an empty path if there is no data folder. The settings are then never saved.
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
        BackUpDamagedFile(file);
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

void Preferences::SwitchAccount(std::span<const std::string_view> prefixes,
                                const std::string& owner, const std::string& next) {
    const std::string theirs = next + "/";
    for (const auto& [key, value] : std::exchange(values, {})) {
        const bool isOwned = std::ranges::any_of(
            prefixes, [&](std::string_view beginning) { return key.starts_with(beginning); });
        const bool isTheirs = key.starts_with(theirs);
        values[isOwned ? owner + "/" + key : isTheirs ? key.substr(theirs.size()) : key] = value;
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
