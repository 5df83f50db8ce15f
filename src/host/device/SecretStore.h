#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ruvo::host {

/// A persistent key-value store for small secrets, e.g. login credentials. Its file isn't readable
/// by other users of the system.
///
/// `Set` and `Remove` save immediately and throw on failure.
///
/// If the file is corrupt, it is renamed and the store starts empty. If the file can't be read at
/// all, the store is empty and read-only.
class SecretStore {
public:
    using Secrets = std::map<std::string, std::string, std::less<>>;

    SecretStore();

    /// Returns true if the data folder contains the backup of a corrupt secrets file.
    static bool WasCorrupted();

    std::optional<std::string> Get(std::string_view key) const;
    void Set(std::string_view key, std::string_view secret);
    void Remove(std::string_view key);
    /// Returns the current secrets and all backups made by earlier versions of the program, newest
    /// first.
    std::vector<Secrets> GetAllVersions() const;

private:
    void Save(Secrets changed);

    Secrets secrets;
    bool isReadable = true;
};

inline constexpr std::string_view deviceIdKey = "device-id";
/// Returns this device's random ID for `key`. Creates it on first use. Throws if it can't be saved.
std::string DeviceId(std::string_view key = deviceIdKey);

}  // namespace ruvo::host
