#pragma once

#include <string>

#include "host/objects/Node.h"
#include "host/render/Texture.h"

namespace ruvo {

/// Base class for the 3D environments shown behind screens.
class ReplaceableEnvObject : public host::Component {
public:
    std::string environmentKey;

    /// Called just before the environment is hidden.
    virtual void OnHide() {}
    /// Called just after the environment is shown.
    virtual void OnShow() {}

    void Show() { GetNode().SetActive(true); }
    void Hide() { GetNode().SetActive(false); }

protected:
    /// Creates a render target that always matches the screen resolution.
    host::TexturePtr CreateRenderTarget();

public:
    static constexpr auto fields = Fields(Field("Key", &ReplaceableEnvObject::environmentKey));
};

/// The lobby environment, shown behind the ranking screens.
class GameLobbyMainReplaceEnv final : public ReplaceableEnvObject {};

}  // namespace ruvo
