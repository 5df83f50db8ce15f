#pragma once

#include <cstdint>
#include <string>

#include "base/Fields.h"

namespace ruvo {

/// What is decided when the program is put together, from "Settings.json~". Exists once.
struct Settings {
    Settings();

    /// Numbers with points between them, such as "1.10.2".
    std::string appVersion;
    /// Where the version file is.
    std::string versionPath;
    /// The game server, unless the downloaded data names another one.
    std::string serverDomain;
    int32_t serverPort = 0;
    std::string shareUrl;
    std::string supportMail;
    /// 8 bytes in hexadecimal digits, for files that only this device can read.
    std::string fileStoreSalt;

    static constexpr auto fields = Fields(
        Field("appVersion", &Settings::appVersion), Field("versionPath", &Settings::versionPath),
        Field("serverDomain", &Settings::serverDomain), Field("serverPort", &Settings::serverPort),
        Field("shareUrl", &Settings::shareUrl), Field("supportMail", &Settings::supportMail),
        Field("fileStoreSalt", &Settings::fileStoreSalt).Secret());
};

}  // namespace ruvo
