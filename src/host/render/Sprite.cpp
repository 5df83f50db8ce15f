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

/// Returns an ID for the current version of a file. Reloaded sprites keep their ID, so that they
/// reuse their images in the atlas.
uint64_t GetFileId(const std::filesystem::path& file) {
    struct FileIds {
        std::map<std::pair<std::string, std::filesystem::file_time_type>, uint64_t> known;
    };
    uint64_t& number = Service<FileIds>().known[{file.string(), ModificationTime(file)}];
    if (number == 0) number = GenerateResourceId();
    return number;
}

}  // namespace

Sprite::Sprite(std::string name, std::filesystem::path file)
    : name(std::move(name)),
      file(std::move(file)),
      info(ReadImageInfo(this->file)),
      id(GetFileId(this->file)) {}

Sprite::Sprite(std::string name, TexturePtr texture)
    : name(std::move(name)), texture(std::move(texture)), id(GenerateResourceId()) {}

namespace {

struct SpriteCache {
    std::unordered_map<std::string, SpritePtr> known;
};

}  // namespace

void RemoveUnusedSprites() {
    std::erase_if(Service<SpriteCache>().known,
                  [](const auto& entry) { return entry.second.use_count() <= 1; });
}

SpritePtr FindSprite(std::string_view path) {
    for (const char* ending : {".svg", ".png"}) {
        const auto file = Service<Assets>().Find(std::string(path) + ending);
        if (file.empty()) continue;
        SpritePtr& sprite = Service<SpriteCache>().known[std::string(path)];
        // A download or an editor may have replaced the file.
        if (!sprite || sprite->Id() != GetFileId(file)) {
            sprite = std::make_shared<Sprite>(std::string(path.substr(path.rfind('/') + 1)), file);
        }
        return sprite;
    }
    return nullptr;
}

}  // namespace ruvo::host

namespace ruvo {

void JsonSerializer<host::SpritePtr>::Read(const Json& json, host::SpritePtr& value,
                                           const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.ThrowMismatch("the path of a sprite", json);
    const auto& path = json.get_ref<const std::string&>();
    value = path.empty() ? nullptr : host::FindSprite(path);
    if (path.empty()) return;
    if (!value) jsonPath.ThrowError("can't find the sprite \"" + path + "\"");
    Service<host::Templates>().AddDependency(path + value->File().extension().string());
}

}  // namespace ruvo
