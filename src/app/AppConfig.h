#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace ruvo {

/// The contents of the version file, and the address of the game server.
class AppConfig {
public:
    /// Throws if the file isn't a JSON object.
    explicit AppConfig(std::string_view versionFile);
    bool operator==(const AppConfig&) const = default;

    /// The minimum version of the game that is allowed to connect.
    const std::string& AppVersion() const { return appVersion; }
    /// `DataVersion` and `AssetsVersion` are the URLs of the asset lists. `DataUrl` and `AssetsURL`
    /// are the base URLs of the bundles in these lists.
    const std::string& DataVersion() const { return dataVersion; }
    const std::string& DataUrl() const { return dataUrl; }
    const std::string& AssetsVersion() const { return assetsVersion; }
    const std::string& AssetsURL() const { return assetsURL; }
    const std::string& AppstorePath() const { return appstorepath; }
    const std::string& WebUrl() const { return webUrl; }
    /// Identifies the server's accounts, regardless of its address. Older servers only provide a
    /// `ServerId`, which may change, or neither.
    const std::string& AccountsId() const { return accountsId; }
    const std::string& ServerId() const { return serverId; }
    /// Players can only sign in if this is "alive".
    const std::string& ServerStatus() const { return serverStatus; }
    /// The localisation key of the message that explains why the server isn't "alive".
    const std::string& ServerStatausLog() const { return serverStatausLog; }
    const std::string& ShareUrl() const { return shareUrl; }
    bool SkipTutorial() const { return skipTutorial; }

    const std::string& ServerDomain() const { return serverDomain; }
    int32_t ServerPort() const { return serverPort; }
    /// Does nothing if `domain` is empty.
    void SetServerDomain(std::string_view domain, int32_t port);

private:
    std::string appVersion, dataVersion, dataUrl, assetsVersion, assetsURL, appstorepath, webUrl;
    std::string accountsId, serverId, serverStatus, serverStatausLog, shareUrl, serverDomain;
    int32_t serverPort = 0;
    bool skipTutorial = false;
};

/// The ad network's IDs for the game.
struct AdMobData {
    std::string AppID, InterstitialID, RewardedID;

    static constexpr auto fields = Fields(Field("AppID", &AdMobData::AppID),
                                          Field("InterstitialID", &AdMobData::InterstitialID),
                                          Field("RewardedID", &AdMobData::RewardedID));
};

/// A singleton that provides the server address and the ad IDs from the downloaded data.
class CommonAppConfigData {
public:
    /// Loads the contents of "AppConfigData.json~". `source` is used in error messages.
    void Load(const Json& json, std::string_view source = "AppConfigData.json~");

    /// Returns an empty string if the default server should be used.
    const std::string& ServerDomain() const { return contents.serverDomain; }
    int32_t ServerPort() const { return contents.serverPort; }
    const AdMobData& AdMob() const { return contents.adMob_Android; }

private:
    struct FileContents {
        std::string serverDomain;
        int32_t serverPort = 3340;
        AdMobData adMob_Android, adMob_IOS;

        static constexpr auto fields = Fields(Field("serverDomain", &FileContents::serverDomain),
                                              Field("serverPort", &FileContents::serverPort),
                                              Field("adMob_Android", &FileContents::adMob_Android),
                                              Field("adMob_IOS", &FileContents::adMob_IOS));
    };

    FileContents contents;
};

namespace AppTools {

/// Returns whether the game's version is at least `version`. If one version has more parts than the
/// other, ignores the extra parts. Throws `MalformedDataError` for an invalid version.
bool CheckApplicationIsLatest(std::string_view version);

}  // namespace AppTools

}  // namespace ruvo
