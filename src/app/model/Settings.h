#pragma once

#include <cstdint>
#include <string>

#include "base/JsonForm.h"

namespace ruvo {

/// What players get who are asked to watch an advert: the panel or, for trying things out, at once
/// the result of one.
enum class AdvertSetting : int32_t { panel = 0, watched = 1, skipped = 2, none = 3 };
template <>
inline constexpr std::array enumNames<AdvertSetting> = {"panel", "watched", "skipped", "none"};

/// What is decided when the program is put together, from "Settings.json~". Exists once.
struct Settings {
    Settings();

    /// Plays on the server that the player names, such as "192.168.1.20" or "192.168.1.20:3341".
    /// The game's files are there, too, if they are beside the program's own server. Fails when
    /// that names no server.
    void ChooseServer(const std::string& name);

    /// Numbers with points between them, such as "1.10.2".
    std::string appVersion;
    /// Where the version file is.
    std::string versionPath;
    /// The game server, unless the downloaded data names another one.
    std::string serverDomain;
    int32_t serverPort = 0;
    /// As the player has named it; empty for the program's own.
    std::string chosenServer;
    std::string shareUrl;
    std::string supportMail;
    /// 8 bytes in hexadecimal digits, for files that only this device can read.
    std::string fileStoreSalt;
    AdvertSetting adverts{};
    /// The file in the data's folder that tells what players do; empty for none.
    std::string analyticsFile;

    /// The package of the maker's earlier game, from which creatures can come over.
    std::string gameOne;

    // For developers
    /// Begin without downloads, or without what players have set on the device.
    bool cleanCahe = false, cleanPlayerData = false;
    /// Show where the game's files and its server are, or how many pictures a second there are.
    bool displayBuildVersion = false, isFPSOn = false;
    /// Let the guide begin anew at each login, whatever the server remembers.
    bool isTestTutorial = false;
    /// Take everything from the program's own files, and download nothing.
    bool useLocalData = false;
    /// Write into the log what client and server say to each other.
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
