#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ruvo::host {

/// A persistent key-value store for small secrets, e.g. login credentials. Other users of the
/// system can't read its file.
///
/// `Set` and `Remove` save immediately, and throw if that fails. A damaged file is renamed, and the
/// store starts empty. If the file can't be read at all, the store is empty and read-only.
class SecretStore {
public:
    using Secrets = std::map<std::string, std::string, std::less<>>;

    SecretStore();

    /// True if a damaged file has ever been found on this device.
    static bool WasDamaged();

    std::optional<std::string> Get(std::string_view key) const;
    void Set(std::string_view key, std::string_view secret);
    void Remove(std::string_view key);
    /// Returns the current secrets and all old copies, newest first. Earlier versions of the
    /// program created these copies.
    std::vector<Secrets> AllCopies() const;

private:
    void Save(Secrets changed);

    Secrets secrets;
    bool isReadable = true;
};

inline constexpr std::string_view deviceKey = "device-id";
/// Returns this device's random ID for `key`, creating and storing it on first use.
std::string DeviceId(std::string_view key = deviceKey);

}  // namespace ruvo::host
