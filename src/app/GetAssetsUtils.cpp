#include "app/GetAssetsUtils.h"

#include "base/Log.h"
#include "base/Services.h"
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

}  // namespace ruvo
