#include "app/model/Settings.h"

#include <charconv>

#include "base/Json.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"

namespace ruvo {

Settings::Settings() {
    constexpr std::string_view name = "Settings.json~";
    const auto text = host::ReadFile(Service<host::Assets>().Find(name));
    if (!text) throw std::runtime_error(std::string(name) + " not found");
    ReadJson(ParseJson(*text, name), *this, JsonPath::HandWritten(name));
}

void Settings::SelectServer(const std::string& name) {
    std::string domain = name.substr(0, name.find(':'));
    int32_t port = serverPort;
    if (domain.size() < name.size()) {
        const char* const end = name.data() + name.size();
        uint16_t parsedPort = 0;
        port = std::from_chars(name.data() + domain.size() + 1, end, parsedPort).ptr == end
                   ? parsedPort
                   : 0;
    }
    if (domain.empty() || port == 0) {
        throw std::invalid_argument(
            "Can't use \"" + name +
            "\" as a server address. Enter one such as 192.168.1.20 or 192.168.1.20:3340.");
    }
    // Some computers resolve "localhost" to an address on which the server doesn't listen.
    if (domain == "localhost") domain = "127.0.0.1";
    versionUrl = ReplaceAll(versionUrl, "//" + serverDomain + ":", "//" + domain + ":");
    serverDomain = domain;
    serverPort = port;
    selectedServer = name;
}

}  // namespace ruvo
