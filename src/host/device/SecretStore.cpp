#include "host/device/SecretStore.h"

#include <algorithm>
#include <filesystem>
#include <random>

#include "base/Json.h"
#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Files.h"

namespace ruvo::host {

namespace {

std::filesystem::path SecretsFile() {
    const auto& folder = Application::Current().GetOptions().dataFolder;
    return folder.empty() ? folder : folder / "secrets.json";
}

/// Parses the secrets file. Returns `std::nullopt` if it is corrupt. Doesn't report details, since
/// an error message could contain a secret.
std::optional<SecretStore::Secrets> Parse(const std::string& text) {
    const Json stored = Json::parse(text, nullptr, false);
    if (!stored.is_object()) return std::nullopt;
    SecretStore::Secrets secrets;
    for (const auto& [key, secret] : stored.items()) {
        if (secret.is_string()) secrets.emplace(key, secret.get<std::string>());
    }
    return secrets;
}

}  // namespace

SecretStore::SecretStore() {
    const std::filesystem::path file = SecretsFile();
    if (file.empty()) return;
    std::optional<std::string> text;
    try {
        text = ReadFile(file);
    } catch (const std::exception& error) {
        Log::Exception("Can't read the stored secrets", error);
        isReadable = false;
    }
    if (!text) return;
    if (auto stored = Parse(*text)) {
        secrets = std::move(*stored);
    } else {
        Log::Error("Resetting the damaged secrets, and keeping a backup");
        BackUpCorruptFile(file);
    }
}

bool SecretStore::WasCorrupted() {
    const std::filesystem::path file = SecretsFile();
    return !file.empty() && std::filesystem::exists(file.string() + ".damaged");
}

std::optional<std::string> SecretStore::Get(std::string_view key) const {
    const auto found = secrets.find(key);
    if (found == secrets.end()) return std::nullopt;
    return found->second;
}

void SecretStore::Set(std::string_view key, std::string_view secret) {
    auto changed = secrets;
    changed.insert_or_assign(std::string(key), std::string(secret));
    Save(std::move(changed));
}

void SecretStore::Remove(std::string_view key) {
    auto changed = secrets;
    changed.erase(std::string(key));
    Save(std::move(changed));
}

std::vector<SecretStore::Secrets> SecretStore::GetAllVersions() const {
    std::vector<Secrets> all;
    const std::filesystem::path file = SecretsFile();
    for (int count = 1; !file.empty(); ++count) {
        const auto text =
            ReadFile(file.string() + ".former" + (count > 1 ? std::to_string(count) : ""));
        if (!text) break;
        if (auto backup = Parse(*text)) all.push_back(std::move(*backup));
    }
    all.push_back(secrets);
    std::ranges::reverse(all);
    return all;
}

void SecretStore::Save(Secrets changed) {
    if (changed == secrets) return;
    if (!isReadable)
        throw std::runtime_error("Can't replace the stored secrets, because they couldn't be read");
    const std::filesystem::path file = SecretsFile();
    if (!file.empty()) {
        const std::map<std::string, std::string> stored(changed.begin(), changed.end());
        WriteFile(file, WriteJson(stored).dump(-1, ' ', false, Json::error_handler_t::replace),
                  FilePermissions::OwnerOnly);
    }
    secrets = std::move(changed);
}

std::string DeviceId(std::string_view key) {
    auto& secrets = Service<SecretStore>();
    if (const auto stored = secrets.Get(key)) return *stored;
    constexpr int length = 32;
    std::random_device random;
    std::string id;
    while (id.size() < length) id += "0123456789abcdef"[random() % 16];
    secrets.Set(key, id);
    return id;
}

}  // namespace ruvo::host
