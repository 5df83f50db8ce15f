#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace ruvo::host {

/// Small secrets by key, such as a stored login, in a file that only its owner can read.
///
/// Every change is saved at once; one that cannot be saved is an error. A damaged file is kept
/// beside the new one. While the file can't be read at all, nothing is known, and nothing replaces
/// it.
class SecretStore {
public:
    SecretStore();

    /// Whether this device has ever lost what it kept.
    static bool WereDamaged();

    std::optional<std::string> Get(std::string_view key) const;
    void Set(std::string_view key, std::string_view secret);
    void Remove(std::string_view key);
    /// Leaves a copy beside the file, with ".former" after its name, before something in it is
    /// replaced that somebody may want back.
    void KeepCopy() const;

private:
    void Save(std::map<std::string, std::string, std::less<>> changed);

    std::map<std::string, std::string, std::less<>> secrets;
    bool isReadable = true;
};

inline constexpr std::string_view deviceKey = "device-id";
/// Tells this device from all others. It is made at the first call, and kept as a secret. With
/// another key it is another one.
std::string DeviceId(std::string_view key = deviceKey);

}  // namespace ruvo::host
