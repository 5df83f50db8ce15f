#include "ui/env/ReplaceableEnvObject.h"

#include "base/Services.h"
#include "host/device/Screen.h"

namespace ruvo {

host::TexturePtr ReplaceableEnvObject::CreateRenderTarget() {
    const auto empty = [] {
        const Vector2 size = Service<host::Screen>().Size();
        return host::Bitmap(static_cast<int>(size.x), static_cast<int>(size.y));
    };
    auto texture = std::make_shared<host::Texture>(empty());
    Listen(Service<host::Screen>().Resized, [texture, empty] { texture->Replace(empty()); });
    return texture;
}

}  // namespace ruvo
