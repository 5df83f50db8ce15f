#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace ruvo {

/// The server configuration: the contents of the version file and the game server's address.
class AppConfig {
public:
    /// Parses the version file. Throws if it isn't a JSON object.
    explicit AppConfig(std::string_view versionFile);
    bool operator==(const AppConfig&) const = default;

    /// Returns the oldest game version that the server accepts.
    const std::string& AppVersion() const { return appVersion; }
    /// `DataVersion` and `AssetsVersion` return the URLs of the asset lists. `DataUrl` and
    /// `AssetsURL` return the base URLs of the bundles in these lists.
    const std::string& DataVersion() const { return dataVersion; }
    const std::string& DataUrl() const { return dataUrl; }
    const std::string& AssetsVersion() const { return assetsVersion; }
    const std::string& AssetsURL() const { return assetsURL; }
    const std::string& AppstorePath() const { return appstorepath; }
    const std::string& WebUrl() const { return webUrl; }
    /// Returns the ID of the server's account database, which stays the same when the server's
    /// address changes. Empty for older servers, which may provide a `ServerId` instead.
    const std::string& AccountDatabaseId() const { return accountDatabaseId; }
    const std::string& ServerId() const { return serverId; }
    /// Returns the server's status. Players can only sign in if it is "alive".
    const std::string& ServerStatus() const { return serverStatus; }
    /// Returns the localisation key of the message shown when the server is unavailable.
    const std::string& ServerStatausLog() const { return serverStatausLog; }
    const std::string& ShareUrl() const { return shareUrl; }
    bool SkipTutorial() const { return skipTutorial; }

    const std::string& ServerDomain() const { return serverDomain; }
    int32_t ServerPort() const { return serverPort; }
    /// Sets the game server's host name and port. Does nothing if `domain` is empty.
    void SetServerDomain(std::string_view domain, int32_t port);

private:
    std::string appVersion, dataVersion, dataUrl, assetsVersion, assetsURL, appstorepath, webUrl;
    std::string accountDatabaseId, serverId, serverStatus, serverStatausLog, shareUrl, serverDomain;
    int32_t serverPort = 0;
    bool skipTutorial = false;
};

/// The game's app ID and ad unit IDs for the ad network.
struct AdMobData {
    std::string AppID, InterstitialID, RewardedID;

    static constexpr auto fields = Fields(Field("AppID", &AdMobData::AppID),
                                          Field("InterstitialID", &AdMobData::InterstitialID),
                                          Field("RewardedID", &AdMobData::RewardedID));
};

/// A singleton that provides the server address and the ad IDs from the downloaded game data.
class CommonAppConfigData {
public:
    /// Loads the contents of "AppConfigData.json~". `source` names the data in error messages.
    void Load(const Json& json, std::string_view source = "AppConfigData.json~");

    /// Returns the game server's host name. Empty if the default server should be used.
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

/// Returns true if the game's version is `version` or later. Compares only the components that both
/// versions have. Throws `MalformedDataError` if a compared component isn't a number.
bool CheckApplicationIsLatest(std::string_view version);

}  // namespace AppTools

}  // namespace ruvo
