#pragma once

#include <atomic>
#include <filesystem>
#include <map>
#include <string>

#include "base/Json.h"
#include "host/device/Network.h"

namespace ruvo::practice {

/// File contents, keyed by their path in the URL, such as "lists/art.json".
using WebFiles = std::map<std::string, std::string, std::less<>>;

/// The path of the first file that clients download.
inline constexpr const char* versionFile = "quellar/v2.0/Android/version.json";

/// Packs everything that clients download: the version file, the two asset lists, and a bundle for
/// each subfolder of `bundles`. `address` is the server's URL and must end with a slash. `version`
/// contains additional members for the version file.
WebFiles PackAssets(const std::filesystem::path& bundles, const std::string& address,
                    Json version = Json::object());

/// An HTTP server that serves files from memory.
class FileServer {
public:
    /// Starts the server. By default, only programs on this computer can connect. Port 0 selects a
    /// free port. Clients that don't send a complete request within `timeout` are disconnected.
    explicit FileServer(uint16_t port = 0, const std::string& ip = "127.0.0.1",
                        std::chrono::milliseconds timeout = std::chrono::seconds(10));

    /// Returns the URL, such as "http://127.0.0.1:8080/".
    std::string Address() const;
    /// Replaces all files.
    void SetFiles(WebFiles files);
    /// Returns the number of files that have been sent.
    int SentCount() const { return sentCount; }

private:
    struct Connection;
    void ReadRequest(const std::shared_ptr<Connection>& connection);
    void Respond(host::TcpSocket& socket, std::string_view request);

    const std::string ip;
    /// Shared with downloads in progress.
    std::shared_ptr<const WebFiles> files = std::make_shared<WebFiles>();
    std::atomic<int> sentCount = 0;
    // Declared last, so that no requests are handled while the other members are destroyed.
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo::practice
