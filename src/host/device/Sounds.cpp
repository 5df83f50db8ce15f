#include "host/device/Sounds.h"

#include "base/Log.h"
#include "base/Services.h"
#include "host/device/Assets.h"

namespace ruvo::host {

void Sounds::Play(std::string_view path) const {
    for (const char* ending : {".ogg", ".wav"}) {
        const auto file = Service<Assets>().Find(std::string(path) + ending);
        if (file.empty()) continue;
        if (play) play(file);
        return;
    }
    Log::Warning("There is no sound \"" + std::string(path) + "\"");
}

}  // namespace ruvo::host
