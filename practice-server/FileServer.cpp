#include "practice-server/FileServer.h"

#include <charconv>

#include "base/LowerCase.h"
#include "base/Text.h"

namespace ruvo::practice {

namespace {

/// Decodes percent-encoded characters, such as "%20" for a space.
std::string DecodePercent(std::string_view path) {
    std::string decoded;
    while (!path.empty()) {
        uint8_t byte = 0;
        const char* const code = path.data() + 1;
        const bool isEncoded = path.front() == '%' && path.size() > 2 &&
                               std::from_chars(code, code + 2, byte, 16).ptr == code + 2;
        decoded += isEncoded ? static_cast<char>(byte) : path.front();
        path.remove_prefix(isEncoded ? 3 : 1);
    }
    return decoded;
}

/// Returns the value of the request's Host header, or an empty string. Clients can send any value,
/// so use it only in the response to the same client.
std::string_view GetHostHeader(std::string_view request) {
    constexpr std::string_view headerPrefix = "\r\nhost:";
    const std::size_t found = ToAsciiLowerCase(request).find(headerPrefix);
    if (found == request.npos) return {};
    request.remove_prefix(found + headerPrefix.size());
    return Trim(request.substr(0, request.find('\r')));
}

}  // namespace

struct FileServer::Connection {
    std::shared_ptr<host::TcpSocket> socket;
    std::string request;
    std::array<uint8_t, 2048> buffer{};
};

FileServer::FileServer(uint16_t port, const std::string& ip, std::chrono::milliseconds timeout)
    : ip(ip),
      listener(network, {ip, port}, [this, timeout](std::shared_ptr<host::TcpSocket> socket) {
          auto connection = std::make_shared<Connection>();
          connection->socket = std::move(socket);
          ReadRequest(connection);
          // Disconnects slow clients. Once a request has been answered, its `Connection` no longer
          // exists.
          network.PostDelayed(timeout, [waiting = std::weak_ptr(connection)] {
              if (const auto openConnection = waiting.lock()) openConnection->socket->Close();
          });
      }) {}

std::string FileServer::GetBaseUrl() const {
    return "http://" + ip + ":" + std::to_string(listener.Port()) + "/";
}

void FileServer::SetFiles(WebFiles newFiles) {
    network.Post([this, offered = std::make_shared<const WebFiles>(std::move(newFiles))]() mutable {
        files = std::move(offered);
    });
}

void FileServer::ReadRequest(const std::shared_ptr<Connection>& connection) {
    connection->socket->Read(connection->buffer, [this, connection](std::size_t count) {
        constexpr std::size_t maxLength = 16 << 10;
        std::string& request = connection->request;
        if (count == 0 || request.size() > maxLength) return connection->socket->Close();
        request.append(connection->buffer.begin(), connection->buffer.begin() + count);
        if (!request.ends_with("\r\n\r\n")) return ReadRequest(connection);
        SendResponse(*connection->socket, request);
        // Closing the connection earlier would truncate the response on slow connections.
        connection->socket->NotifyWhenSent([answered = std::weak_ptr(connection->socket)] {
            if (const auto socket = answered.lock()) socket->Close();
        });
    });
}

void FileServer::SendResponse(host::TcpSocket& socket, std::string_view request) {
    const auto respond = [&](std::string_view status, std::string_view body,
                             std::shared_ptr<const void> owner = {}) {
        const std::string header = "HTTP/1.1 " + std::string(status) +
                                   "\r\nContent-Length: " + std::to_string(body.size()) +
                                   "\r\nConnection: close\r\n\r\n";
        socket.Send({header.begin(), header.end()});
        socket.Send(std::as_bytes(std::span(body)), std::move(owner));
    };
    constexpr std::string_view method = "GET /";
    if (!request.starts_with(method)) return respond("405 Method Not Allowed", "");
    request.remove_prefix(method.size());
    const auto file = files->find(DecodePercent(request.substr(0, request.find_first_of(" ?"))));
    if (file == files->end()) return respond("404 Not Found", "");
    ++sentFileCount;
    const std::string_view hostName = GetHostHeader(request);
    if (file->first != versionFilePath || hostName.empty())
        return respond("200 OK", file->second, files);
    // The version file contains the URLs of the other files. They need the host name that this
    // client uses to reach the server.
    const auto text = std::make_shared<const std::string>(
        ReplaceAll(file->second, GetBaseUrl(), "http://" + std::string(hostName) + "/"));
    return respond("200 OK", *text, text);
}

}  // namespace ruvo::practice
