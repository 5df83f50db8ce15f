#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ruvo::host {

/// Small secrets by key, such as a stored login, in a file that only its owner can read.
///
/// Every change is saved at once; one that cannot be saved is an error. A damaged file is kept
/// beside the new one. While the file can't be read at all, nothing is known, and nothing replaces
/// it.
class SecretStore {
public:
    using Secrets = std::map<std::string, std::string, std::less<>>;

    SecretStore();

    /// Whether this device has ever lost what it kept.
    static bool WereDamaged();

    std::optional<std::string> Get(std::string_view key) const;
    void Set(std::string_view key, std::string_view secret);
    void Remove(std::string_view key);
    /// All that is kept, and then what versions before left in copies beside the file, the newest
    /// first.
    std::vector<Secrets> WithFormer() const;

private:
    void Save(Secrets changed);

    Secrets secrets;
    bool isReadable = true;
};

inline constexpr std::string_view deviceKey = "device-id";
/// Tells this device from all others. It is made at the first call, and kept as a secret. With
/// another key it is another one.
std::string DeviceId(std::string_view key = deviceKey);

}  // namespace ruvo::host
