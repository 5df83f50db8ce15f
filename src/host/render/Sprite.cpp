#include "host/render/Sprite.h"

#include <atomic>
#include <sstream>
#include <unordered_map>

#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"

namespace ruvo::host {

namespace {

uint64_t NextId() {
    struct Numbers {
        std::atomic<uint64_t> last = 0;
    };
    return ++Service<Numbers>().last;
}

Edges ReadBorder(const std::filesystem::path& file) {
    Edges edges;
    if (file.extension() != ".svg") return edges;
    const std::string text = ReadFile(file).value_or("");
    constexpr std::string_view mark = "data-border=\"";
    const std::size_t found = text.find(mark);
    if (found == text.npos) return edges;
    const std::size_t start = found + mark.size();
    std::istringstream numbers(text.substr(start, text.find('"', start) - start));
    numbers >> edges.left;
    edges.top = edges.right = edges.bottom = edges.left;
    float top = 0;
    if (numbers >> top) {
        edges.top = top;
        numbers >> edges.right >> edges.bottom;
    }
    return edges;
}

}  // namespace

Sprite::Sprite(std::string name, std::filesystem::path file)
    : name(std::move(name)),
      file(std::move(file)),
      size(ReadPictureSize(this->file)),
      border(ReadBorder(this->file)),
      id(NextId()) {}

Sprite::Sprite(std::string name, TexturePtr texture)
    : name(std::move(name)), texture(std::move(texture)), id(NextId()) {}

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
