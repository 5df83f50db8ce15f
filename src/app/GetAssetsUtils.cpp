#include "app/GetAssetsUtils.h"

#include "base/Log.h"
#include "base/Services.h"
#include "base/Text.h"
#include "host/objects/Templates.h"

namespace ruvo {

const host::Node* GetAssetsUtils::GetTemplate(std::string_view resourcePath) {
    try {
        return &Service<host::Templates>().Get(resourcePath);
    } catch (...) {
        Log::CurrentException("\"" + std::string(resourcePath) + "\" cannot be shown");
        return nullptr;
    }
}

void GetAssetsUtils::TellMissing(std::string_view resourcePath, std::string_view component) {
    Log::Error(Format("\"{0}\" has no {1}", resourcePath, component));
}

}  // namespace ruvo
