#include "app/model/Settings.h"

#include "base/Json.h"
#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"

namespace ruvo {

Settings::Settings() {
    constexpr std::string_view name = "Settings.json~";
    const auto text = host::ReadFile(Service<host::Assets>().Find(name));
    if (!text) throw std::runtime_error("There is no " + std::string(name) + ".");
    ReadJson(ParseJson(*text, name), *this, JsonPlace::HandWritten(name));
}

}  // namespace ruvo
