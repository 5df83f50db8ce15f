#pragma once

#include <cstdint>
#include <string>

#include "base/JsonSerializer.h"

namespace ruvo {

/// Specifies how the game shows adverts. `panel` opens the advert panel. For testing, `watched` and
/// `skipped` return that result immediately, and `none` makes adverts unavailable.
enum class AdvertSetting : int32_t { panel = 0, watched = 1, skipped = 2, none = 3 };
template <>
inline constexpr std::array enumNames<AdvertSetting> = {"panel", "watched", "skipped", "none"};

/// The configuration of this build, read from "Settings.json~". A singleton.
struct Settings {
    Settings();

    /// Switches to another game server, such as "192.168.1.20" or "192.168.1.20:3341". If the
    /// game's files come from the same host as the default server, they are then downloaded from
    /// the new host. Throws `std::invalid_argument` if `name` isn't a valid address.
    void ChooseServer(const std::string& name);

    /// The game's version: numbers separated by dots, such as "1.10.2".
    std::string appVersion;
    /// The URL of the version file.
    std::string versionPath;
    /// The default game server. The downloaded data may specify another one.
    std::string serverDomain;
    int32_t serverPort = 0;
    /// The name passed to `ChooseServer`, or empty for the default server.
    std::string chosenServer;
    std::string shareUrl;
    std::string supportMail;
    /// The salt for file encryption: 8 bytes in hexadecimal.
    std::string fileStoreSalt;
    AdvertSetting adverts{};
    /// The name of the analytics file in the data folder. Empty to disable analytics.
    std::string analyticsFile;

    /// The package name of the previous game, from which creatures can be transferred.
    std::string gameOne;

    // For developers
    /// Clears the download cache or the stored preferences at startup.
    bool cleanCahe = false, cleanPlayerData = false;
    /// Shows an overlay with the addresses of the game's files and server, or with the frame rate.
    bool displayBuildVersion = false, isFPSOn = false;
    /// Restarts the tutorial at each login, ignoring the progress stored on the server.
    bool isTestTutorial = false;
    /// Uses only the files shipped with the game and downloads nothing.
    bool useLocalData = false;
    /// Logs the messages between client and server.
    bool logMessages = false;

    static constexpr auto fields = Fields(
        Field("appVersion", &Settings::appVersion), Field("versionPath", &Settings::versionPath),
        Field("serverDomain", &Settings::serverDomain), Field("serverPort", &Settings::serverPort),
        Field("shareUrl", &Settings::shareUrl), Field("supportMail", &Settings::supportMail),
        Field("fileStoreSalt", &Settings::fileStoreSalt).Secret(),
        Field("adverts", &Settings::adverts), Field("analyticsFile", &Settings::analyticsFile),
        Field("gameOne", &Settings::gameOne), Field("cleanCahe", &Settings::cleanCahe),
        Field("cleanPlayerData", &Settings::cleanPlayerData),
        Field("displayBuildVersion", &Settings::displayBuildVersion),
        Field("isFPSOn", &Settings::isFPSOn), Field("isTestTutorial", &Settings::isTestTutorial),
        Field("useLocalData", &Settings::useLocalData),
        Field("logMessages", &Settings::logMessages));
};

}  // namespace ruvo
