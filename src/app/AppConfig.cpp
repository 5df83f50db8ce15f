#include "app/AppConfig.h"

#include <charconv>

#include "app/model/Settings.h"
#include "base/Log.h"
#include "base/LowerCase.h"
#include "base/Services.h"
#include "base/Text.h"

namespace ruvo {

namespace {

/// Every value counts as text, numbers and truth values too.
std::string TextOf(const Json& json, std::string_view key, std::string_view missing = "") {
    const auto found = json.find(key);
    if (found == json.end() || found->is_null()) return std::string(missing);
    return found->is_string() ? found->get<std::string>() : found->dump();
}

/// Takes the first number from a version.
int32_t TakePart(std::string_view& version) {
    const std::string_view part = version.substr(0, version.find('.'));
    int32_t number = 0;
    const auto [end, error] = std::from_chars(part.data(), part.data() + part.size(), number);
    if (error != std::errc() || end != part.data() + part.size()) {
        throw MalformedData("\"" + std::string(part) + "\" is no part of a version");
    }
    version.remove_prefix(std::min(part.size() + 1, version.size()));
    return number;
}

}  // namespace

AppConfig::AppConfig(std::string_view versionFile) {
    const Json json = ParseJson(RepairUtf8(versionFile), "version file");
    if (!json.is_object()) JsonPlace("version file").Expected("an object", json);
    const auto& settings = Service<Settings>();
    const auto ofPlatform = [&](std::string key) { return TextOf(json, key + "android"); };
    appVersion = ofPlatform("appversion_");
    dataVersion = ofPlatform("dataVersion_");
    dataUrl = ofPlatform("dataUrl_");
    assetsVersion = ofPlatform("assetsVersion_");
    assetsURL = ofPlatform("assetsUrl_");
    appstorepath = ofPlatform("appstore_");
    webUrl = TextOf(json, "webUrl");
    accountsId = TextOf(json, "accountsId");
    serverId = TextOf(json, "serverId");
    serverStatus = TextOf(json, "serverStatus");
    serverStatausLog = TextOf(json, "serverStatusLog");
    shareUrl = TextOf(json, "shareUrl", settings.shareUrl);
    skipTutorial = LowerCase(TextOf(json, "skipTutorial")) == "true";
    serverDomain = settings.serverDomain;
    serverPort = settings.serverPort;
}

void AppConfig::SetServerDomain(std::string_view domain, int32_t port) {
    if (domain.empty()) return;
    serverDomain = domain;
    serverPort = port;
}

void CommonAppConfigData::Load(const Json& json, std::string_view source) {
    Stored loaded;
    ReadJson(json, loaded, JsonPlace(source));
    stored = std::move(loaded);
}

bool AppTools::CheckApplicationIsLatest(std::string_view version) {
    const std::string& own = Service<Settings>().appVersion;
    Log::Info("Application.version: " + own + " version:" + std::string(version));
    std::string_view mine = own, needed = version;
    // The first parts are compared even when one is empty: that is no version.
    do {
        const int32_t myPart = TakePart(mine), neededPart = TakePart(needed);
        if (myPart != neededPart) return myPart > neededPart;
    } while (!mine.empty() && !needed.empty());
    return true;
}

}  // namespace ruvo
