#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace ruvo::host {

/// Small secrets by key, such as a stored login, in a file that only its owner can read.
///
/// Every change is saved at once; one that cannot be saved is an error. A damaged file is kept beside
/// the new one.
class SecretStore {
public:
    SecretStore();

    /// Whether this device has ever lost what it kept.
    static bool WereDamaged();

    std::optional<std::string> Get(std::string_view key) const;
    void Set(std::string_view key, std::string_view secret);
    void Remove(std::string_view key);

private:
    void Save(std::map<std::string, std::string, std::less<>> changed);

    std::map<std::string, std::string, std::less<>> secrets;
};

/// Tells this device from all others. It is made at the first call, and kept as a secret.
std::string DeviceId();

}  // namespace ruvo::host
