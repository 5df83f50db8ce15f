#include "practice-server/FileServer.h"

#include <charconv>

#include "base/LowerCase.h"
#include "base/Text.h"

namespace ruvo::practice {

namespace {

/// Addresses have "%20" for a blank, and two or three such codes for a letter like "ế".
std::string WithoutCodes(std::string_view path) {
    std::string plain;
    while (!path.empty()) {
        uint8_t byte = 0;
        const char* const code = path.data() + 1;
        const bool isCode = path.front() == '%' && path.size() > 2 &&
                            std::from_chars(code, code + 2, byte, 16).ptr == code + 2;
        plain += isCode ? static_cast<char>(byte) : path.front();
        path.remove_prefix(isCode ? 3 : 1);
    }
    return plain;
}

/// By which name and port the visitor knows this computer; empty when they don't say. Only they get
/// what is made of it.
std::string_view HostOf(std::string_view request) {
    constexpr std::string_view field = "\r\nhost:";
    const std::size_t found = LowerCase(request).find(field);
    if (found == request.npos) return {};
    request.remove_prefix(found + field.size());
    return Trim(request.substr(0, request.find('\r')));
}

}  // namespace

struct FileServer::Visitor {
    std::shared_ptr<host::TcpSocket> socket;
    std::string request;
    std::array<uint8_t, 2048> room{};
};

FileServer::FileServer(uint16_t port, const std::string& ip, std::chrono::milliseconds patience)
    : ip(ip),
      listener(network, {ip, port}, [this, patience](std::shared_ptr<host::TcpSocket> socket) {
          auto visitor = std::make_shared<Visitor>();
          visitor->socket = std::move(socket);
          Read(visitor);
          // Nobody waits for a visitor any more who has been answered.
          network.After(patience, [waiting = std::weak_ptr(visitor)] {
              if (const auto late = waiting.lock()) late->socket->Close();
          });
      }) {}

std::string FileServer::Address() const {
    return "http://" + ip + ":" + std::to_string(listener.Port()) + "/";
}

void FileServer::Offer(WebFiles offered) {
    network.Run([this, offered = std::make_shared<const WebFiles>(std::move(offered))]() mutable {
        files = std::move(offered);
    });
}

void FileServer::Read(const std::shared_ptr<Visitor>& visitor) {
    visitor->socket->Read(visitor->room, [this, visitor](std::size_t count) {
        constexpr std::size_t longest = 16 << 10;
        std::string& request = visitor->request;
        if (count == 0 || request.size() > longest) return visitor->socket->Close();
        request.append(visitor->room.begin(), visitor->room.begin() + count);
        if (!request.ends_with("\r\n\r\n")) return Read(visitor);
        Answer(*visitor->socket, request);
        // Closed before, the connection would soon cut off whoever has a slow line.
        visitor->socket->WhenTaken([answered = std::weak_ptr(visitor->socket)] {
            if (const auto socket = answered.lock()) socket->Close();
        });
    });
}

void FileServer::Answer(host::TcpSocket& visitor, std::string_view request) {
    const auto answer = [&](std::string_view status, std::string_view body,
                            std::shared_ptr<const void> owner = {}) {
        const std::string head = "HTTP/1.1 " + std::string(status) +
                                 "\r\nContent-Length: " + std::to_string(body.size()) +
                                 "\r\nConnection: close\r\n\r\n";
        visitor.Send({head.begin(), head.end()});
        visitor.Send(std::as_bytes(std::span(body)), std::move(owner));
    };
    constexpr std::string_view method = "GET /";
    if (!request.starts_with(method)) return answer("405 Method Not Allowed", "");
    request.remove_prefix(method.size());
    const auto found = files->find(WithoutCodes(request.substr(0, request.find_first_of(" ?"))));
    if (found == files->end()) return answer("404 Not Found", "");
    ++sent;
    const std::string_view host = HostOf(request);
    if (found->first != versionFile || host.empty()) return answer("200 OK", found->second, files);
    // It says where the other files are. That is only true as the visitor knows it.
    const auto text = std::make_shared<const std::string>(
        ReplaceAll(found->second, Address(), "http://" + std::string(host) + "/"));
    return answer("200 OK", *text, text);
}

}  // namespace ruvo::practice
