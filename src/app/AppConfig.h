#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Json.h"

namespace ruvo {

/// What the version file says, and where the game server is.
class AppConfig {
public:
    /// Fails when the file is no JSON object.
    explicit AppConfig(std::string_view versionFile);
    bool operator==(const AppConfig&) const = default;

    /// The lowest version of the program that may play.
    const std::string& AppVersion() const { return appVersion; }
    /// The addresses of the two asset lists, and the starts of their bundles' addresses.
    const std::string& DataVersion() const { return dataVersion; }
    const std::string& DataUrl() const { return dataUrl; }
    const std::string& AssetsVersion() const { return assetsVersion; }
    const std::string& AssetsURL() const { return assetsURL; }
    const std::string& AppstorePath() const { return appstorepath; }
    const std::string& WebUrl() const { return webUrl; }
    /// Tells the game server from others, wherever it is, by the accounts that it keeps. Older ones
    /// only have an id that another copy of the accounts lacks, or none.
    const std::string& AccountsId() const { return accountsId; }
    const std::string& ServerId() const { return serverId; }
    /// Players are let in while it is "alive".
    const std::string& ServerStatus() const { return serverStatus; }
    /// The key of the text that tells why they are not.
    const std::string& ServerStatausLog() const { return serverStatausLog; }
    const std::string& ShareUrl() const { return shareUrl; }
    bool SkipTutorial() const { return skipTutorial; }

    const std::string& ServerDomain() const { return serverDomain; }
    int32_t ServerPort() const { return serverPort; }
    /// An empty domain changes nothing.
    void SetServerDomain(std::string_view domain, int32_t port);

private:
    std::string appVersion, dataVersion, dataUrl, assetsVersion, assetsURL, appstorepath, webUrl;
    std::string accountsId, serverId, serverStatus, serverStatausLog, shareUrl, serverDomain;
    int32_t serverPort = 0;
    bool skipTutorial = false;
};

/// The keys of an advertising network.
struct AdMobData {
    std::string AppID, InterstitialID, RewardedID;

    static constexpr auto fields = Fields(Field("AppID", &AdMobData::AppID),
                                          Field("InterstitialID", &AdMobData::InterstitialID),
                                          Field("RewardedID", &AdMobData::RewardedID));
};

/// What the downloaded data says about the server and advertising. It exists once; what is loaded
/// last counts.
class CommonAppConfigData {
public:
    /// Takes over "AppConfigData.json~".
    void Load(const Json& json, std::string_view source = "AppConfigData.json~");

    /// Empty when the program's own server counts.
    const std::string& ServerDomain() const { return stored.serverDomain; }
    int32_t ServerPort() const { return stored.serverPort; }
    const AdMobData& AdMob() const { return stored.adMob_Android; }

private:
    struct Stored {
        std::string serverDomain;
        int32_t serverPort = 3340;
        AdMobData adMob_Android, adMob_IOS;

        static constexpr auto fields = Fields(
            Field("serverDomain", &Stored::serverDomain), Field("serverPort", &Stored::serverPort),
            Field("adMob_Android", &Stored::adMob_Android), Field("adMob_IOS", &Stored::adMob_IOS));
    };

    Stored stored;
};

namespace AppTools {

/// Whether this program is recent enough. Versions are compared as far as both go. Fails when one
/// of them is no version.
bool CheckApplicationIsLatest(std::string_view version);

}  // namespace AppTools

}  // namespace ruvo
