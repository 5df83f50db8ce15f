#include "app/AppConfig.h"

#include <charconv>

#include "app/model/Settings.h"
#include "base/Log.h"
#include "base/LowerCase.h"
#include "base/Services.h"
#include "base/Text.h"

namespace ruvo {

namespace {

/// Returns the value as text, even if it is a number or a Boolean.
std::string GetAsString(const Json& json, std::string_view key,
                        std::string_view defaultValue = "") {
    const auto found = json.find(key);
    if (found == json.end() || found->is_null()) return std::string(defaultValue);
    return found->is_string() ? found->get<std::string>() : found->dump();
}

/// Removes the first number from a version string and returns it.
int32_t ConsumeVersionPart(std::string_view& version) {
    const std::string_view part = version.substr(0, version.find('.'));
    int32_t number = 0;
    const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), number);
    if (error != std::errc() || end != part.data() + part.size()) {
        throw MalformedDataError("Invalid part of a version number: \"" + std::string(part) + "\"");
    }
    version.remove_prefix(std::min(part.size() + 1, version.size()));
    return number;
}

}  // namespace

AppConfig::AppConfig(std::string_view versionFile) {
    const Json json = ParseJson(RepairUtf8(versionFile), "version file");
    if (!json.is_object()) JsonPath("version file").ThrowMismatch("an object", json);
    const auto& settings = Service<Settings>();
    const auto getPlatformString = [&](std::string key) {
        return GetAsString(json, key + "android");
    };
    appVersion = getPlatformString("appversion_");
    dataVersion = getPlatformString("dataVersion_");
    dataUrl = getPlatformString("dataUrl_");
    assetsVersion = getPlatformString("assetsVersion_");
    assetsURL = getPlatformString("assetsUrl_");
    appstorepath = getPlatformString("appstore_");
    webUrl = GetAsString(json, "webUrl");
    accountDatabaseId = GetAsString(json, "accountsId");
    serverId = GetAsString(json, "serverId");
    serverStatus = GetAsString(json, "serverStatus");
    serverStatausLog = GetAsString(json, "serverStatusLog");
    shareUrl = GetAsString(json, "shareUrl", settings.shareUrl);
    skipTutorial = ToAsciiLowerCase(GetAsString(json, "skipTutorial")) == "true";
    serverDomain = settings.serverDomain;
    serverPort = settings.serverPort;
}

void AppConfig::SetServerDomain(std::string_view domain, int32_t port) {
    if (domain.empty()) return;
    serverDomain = domain;
    serverPort = port;
}

void CommonAppConfigData::Load(const Json& json, std::string_view source) {
    FileContents loaded;
    ReadJson(json, loaded, JsonPath(source));
    contents = std::move(loaded);
}

bool AppTools::CheckApplicationIsLatest(std::string_view version) {
    const std::string& gameVersion = Service<Settings>().appVersion;
    Log::Info("Application.version: " + gameVersion + " version:" + std::string(version));
    std::string_view remainingParts = gameVersion, requiredParts = version;
    // Always compares the first parts, so that an empty version throws.
    do {
        const int32_t gamePart = ConsumeVersionPart(remainingParts),
                      requiredPart = ConsumeVersionPart(requiredParts);
        if (gamePart != requiredPart) return gamePart > requiredPart;
    } while (!remainingParts.empty() && !requiredParts.empty());
    return true;
}

}  // namespace ruvo
