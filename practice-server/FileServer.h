#pragma once

#include <atomic>
#include <filesystem>
#include <map>
#include <string>

#include "base/Json.h"
#include "host/device/Network.h"

namespace ruvo::practice {

/// Files by their path in an address, such as "lists/art.json".
using WebFiles = std::map<std::string, std::string, std::less<>>;

/// What programs read first.
inline constexpr const char* versionFile = "quellar/v2.0/Android/version.json";

/// Everything that programs download: the version file, the two asset lists, and a bundle for each
/// folder below `bundles`. `address` is where they will be offered, with a slash at its end.
/// `version` is what the version file says besides.
WebFiles PackAssets(const std::filesystem::path& bundles, const std::string& address,
                    Json version = Json::object());

/// Offers files over HTTP.
class FileServer {
public:
    /// Only programs on this computer can reach it, unless told otherwise. Port 0 takes a free one.
    /// Who hasn't asked for a file after a while is sent away.
    explicit FileServer(uint16_t port = 0, const std::string& ip = "127.0.0.1",
                        std::chrono::milliseconds patience = std::chrono::seconds(10));

    /// Such as "http://127.0.0.1:8080/".
    std::string Address() const;
    /// Replaces all files.
    void Offer(WebFiles files);
    /// How many files have been sent.
    int SentCount() const { return sent; }

private:
    struct Visitor;
    void Read(const std::shared_ptr<Visitor>& visitor);
    void Answer(host::TcpSocket& visitor, std::string_view request);

    const std::string ip;
    /// Shared with the downloads that are under way.
    std::shared_ptr<const WebFiles> files = std::make_shared<WebFiles>();
    std::atomic<int> sent = 0;
    // These end first, so that nothing is answered any more while the rest goes.
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo::practice
