#include "host/render/Sprite.h"

#include <unordered_map>

#include "base/Json.h"
#include "base/Services.h"
#include "host/device/Assets.h"

namespace ruvo::host {

Sprite::Sprite(std::string name, std::filesystem::path file)
    : name(std::move(name)),
      file(std::move(file)),
      head(ReadPictureHead(this->file)),
      id(NewPictureId()) {}

Sprite::Sprite(std::string name, TexturePtr texture)
    : name(std::move(name)), texture(std::move(texture)), id(NewPictureId()) {}

SpritePtr FindSprite(std::string_view path) {
    struct Sprites {
        std::unordered_map<std::string, SpritePtr> known;
    };
    auto& known = Service<Sprites>().known;
    if (const auto found = known.find(std::string(path)); found != known.end()) {
        return found->second;
    }
    for (const char* ending : {".svg", ".png"}) {
        const auto file = Service<Assets>().Find(std::string(path) + ending);
        if (file.empty()) continue;
        auto sprite = std::make_shared<Sprite>(std::string(path.substr(path.rfind('/') + 1)), file);
        return known[std::string(path)] = std::move(sprite);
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
    if (!value && !path.empty()) place.Fail("there is no sprite \"" + path + "\"");
}

}  // namespace ruvo
