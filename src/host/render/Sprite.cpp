#include "host/render/Sprite.h"

#include <map>
#include <unordered_map>
#include <utility>

#include "base/Json.h"
#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/Templates.h"
#include "host/render/UnusedSprites.h"

namespace ruvo::host {

namespace {

/// A sprite that was forgotten and comes again finds its pictures in the atlas, unless its file has
/// changed.
uint64_t NumberOf(const std::filesystem::path& file) {
    struct Numbers {
        std::map<std::pair<std::string, std::filesystem::file_time_type>, uint64_t> known;
    };
    uint64_t& number = Service<Numbers>().known[{file.string(), WhenWritten(file)}];
    if (number == 0) number = NewPictureId();
    return number;
}

}  // namespace

Sprite::Sprite(std::string name, std::filesystem::path file)
    : name(std::move(name)),
      file(std::move(file)),
      head(ReadPictureHead(this->file)),
      id(NumberOf(this->file)) {}

Sprite::Sprite(std::string name, TexturePtr texture)
    : name(std::move(name)), texture(std::move(texture)), id(NewPictureId()) {}

namespace {

struct Sprites {
    std::unordered_map<std::string, SpritePtr> known;
};

}  // namespace

void ForgetUnusedSprites() {
    std::erase_if(Service<Sprites>().known,
                  [](const auto& entry) { return entry.second.use_count() <= 1; });
}

SpritePtr FindSprite(std::string_view path) {
    for (const char* ending : {".svg", ".png"}) {
        const auto file = Service<Assets>().Find(std::string(path) + ending);
        if (file.empty()) continue;
        SpritePtr& sprite = Service<Sprites>().known[std::string(path)];
        // A download may have brought another file, or somebody has saved this one anew.
        if (!sprite || sprite->Id() != NumberOf(file)) {
            sprite = std::make_shared<Sprite>(std::string(path.substr(path.rfind('/') + 1)), file);
        }
        return sprite;
    }
    return nullptr;
}

}  // namespace ruvo::host

namespace ruvo {

void JsonForm<host::SpritePtr>::Read(const Json& json, host::SpritePtr& value,
                                     const JsonPlace& place) {
    if (!json.is_string()) place.Expected("the path of a sprite", json);
    const auto& path = json.get_ref<const std::string&>();
    value = path.empty() ? nullptr : host::FindSprite(path);
    if (path.empty()) return;
    if (!value) place.Fail("there is no sprite \"" + path + "\"");
    Service<host::Templates>().Follow(path + value->File().extension().string());
}

}  // namespace ruvo
