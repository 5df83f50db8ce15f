#pragma once

#include <atomic>
#include <filesystem>
#include <map>
#include <string>

#include "base/Json.h"
#include "host/device/Network.h"

namespace ruvo::practice {

/// File contents, keyed by URL path, such as "lists/art.json".
using WebFiles = std::map<std::string, std::string, std::less<>>;

/// The URL path of the version file, which clients download first.
inline constexpr const char* versionFilePath = "quellar/v2.0/Android/version.json";

/// Creates all files that clients download: the version file, the two asset lists, and a bundle for
/// each subfolder of `bundles`. `baseUrl` must end with a slash. `version` contains additional
/// fields for the version file.
WebFiles PackAssets(const std::filesystem::path& bundles, const std::string& baseUrl,
                    Json version = Json::object());

/// An HTTP server that serves files from memory.
class FileServer {
public:
    /// Starts the server. Port 0 selects a free port. Clients that don't send a complete request
    /// within `timeout` are disconnected.
    explicit FileServer(uint16_t port = 0, const std::string& ip = "127.0.0.1",
                        std::chrono::milliseconds timeout = std::chrono::seconds(10));

    /// Returns the server's base URL, such as "http://127.0.0.1:8080/".
    std::string GetBaseUrl() const;
    /// Replaces all served files.
    void SetFiles(WebFiles files);
    /// Returns the number of files sent so far.
    int GetSentFileCount() const { return sentFileCount; }

private:
    struct Connection;
    void ReadRequest(const std::shared_ptr<Connection>& connection);
    void SendResponse(host::TcpSocket& socket, std::string_view request);

    const std::string ip;
    /// The served files. Downloads in progress share ownership, so replacing the files doesn't
    /// interrupt them.
    std::shared_ptr<const WebFiles> files = std::make_shared<WebFiles>();
    std::atomic<int> sentFileCount = 0;
    // Declared last so that no requests are handled while the other members are being destroyed.
    host::Network network;
    host::TcpListener listener;
};

}  // namespace ruvo::practice
