#include "ui/resources/GetAssetsUtils.h"

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/objects/Templates.h"
#include "ui/resources/AAssetBundleController.h"

namespace ruvo {

std::string GetAssetsUtils::ResolvePath(std::string_view resourcePath) {
    const auto& bundles = AAssetBundleController::Instance();
    if (!bundles.HasBundleAsset(resourcePath)) return std::string(resourcePath);
    const std::string path = bundles.GetBundleAsset(resourcePath);
    return path.substr(0, path.rfind('.'));
}

const host::Node* GetAssetsUtils::GetTemplate(std::string_view resourcePath) {
    try {
        return &Service<host::Templates>().GetPrototype(ResolvePath(resourcePath));
    } catch (...) {
        Log::CurrentException("Can't load the template \"" + std::string(resourcePath) + "\"");
        return nullptr;
    }
}

host::SpritePtr GetAssetsUtils::GetSprite(std::string_view resourcePath) {
    return host::FindSprite(ResolvePath(resourcePath));
}

void GetAssetsUtils::LogMissingComponent(std::string_view resourcePath,
                                         std::string_view component) {
    Log::Error(Format("\"{0}\" has no {1}", resourcePath, component));
}

}  // namespace ruvo
