#pragma once

#include <cstdint>
#include <string>

#include "base/JsonSerializer.h"

namespace ruvo {

/// How the game shows ads. `panel` opens the ad panel. The other values are for testing and
/// simulate an ad that is watched, skipped or unavailable.
enum class AdvertSetting : int32_t { panel = 0, watched = 1, skipped = 2, none = 3 };
template <>
inline constexpr std::array enumNames<AdvertSetting> = {"panel", "watched", "skipped", "none"};

/// A singleton that contains the build configuration, read from "Settings.json~".
struct Settings {
    Settings();

    /// Switches to another game server, such as "192.168.1.20" or "192.168.1.20:3341". Also updates
    /// `versionUrl` if it points to the current server. Throws `std::invalid_argument` if `name`
    /// isn't a valid address.
    void SelectServer(const std::string& name);

    /// The dot-separated game version, such as "1.10.2".
    std::string appVersion;
    /// The URL of the version file.
    std::string versionUrl;
    /// The host name of the game server. Downloaded data may override it.
    std::string serverDomain;
    int32_t serverPort = 0;
    /// The name passed to `SelectServer`. Empty for the default server.
    std::string selectedServer;
    std::string shareUrl;
    std::string supportEmail;
    /// The 8-byte salt for file encryption, hex-encoded.
    std::string fileStoreSalt;
    AdvertSetting advertSetting{};
    /// The name of the analytics file in the data folder. If empty, analytics are disabled.
    std::string analyticsFile;

    /// The package name of the previous game, from which creatures can be transferred.
    std::string previousGamePackage;

    // Developer options
    /// `cleanCahe` clears the download cache at startup, and `cleanPlayerData` clears the stored
    /// preferences.
    bool cleanCahe = false, cleanPlayerData = false;
    /// `displayBuildVersion` shows an overlay with the asset URL and the server address, and
    /// `isFPSOn` shows the frame rate.
    bool displayBuildVersion = false, isFPSOn = false;
    /// Whether to restart the tutorial at each login, ignoring the progress stored on the server.
    bool shouldRestartTutorial = false;
    /// Whether to skip downloads and use only the files bundled with the game.
    bool useLocalData = false;
    /// Whether to log the messages between client and server.
    bool shouldLogMessages = false;

    static constexpr auto fields = Fields(
        Field("appVersion", &Settings::appVersion), Field("versionPath", &Settings::versionUrl),
        Field("serverDomain", &Settings::serverDomain), Field("serverPort", &Settings::serverPort),
        Field("shareUrl", &Settings::shareUrl), Field("supportMail", &Settings::supportEmail),
        Field("fileStoreSalt", &Settings::fileStoreSalt).AsSecret(),
        Field("adverts", &Settings::advertSetting),
        Field("analyticsFile", &Settings::analyticsFile),
        Field("gameOne", &Settings::previousGamePackage), Field("cleanCahe", &Settings::cleanCahe),
        Field("cleanPlayerData", &Settings::cleanPlayerData),
        Field("displayBuildVersion", &Settings::displayBuildVersion),
        Field("isFPSOn", &Settings::isFPSOn),
        Field("isTestTutorial", &Settings::shouldRestartTutorial),
        Field("useLocalData", &Settings::useLocalData),
        Field("logMessages", &Settings::shouldLogMessages));
};

}  // namespace ruvo
