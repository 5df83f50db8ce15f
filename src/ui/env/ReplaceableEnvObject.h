#pragma once

#include <string>

#include "host/objects/Node.h"
#include "host/render/Texture.h"

namespace ruvo {

/// A 3D environment, managed by `EnvReplaceMgr`.
class ReplaceableEnvObject : public host::Component {
public:
    std::string Key;

    /// Called just before the environment is hidden, and just after it is shown.
    virtual void OnHide() {}
    virtual void OnShow() {}

    void Show() { GetNode().SetActive(true); }
    void Hide() { GetNode().SetActive(false); }

protected:
    /// Creates a render target for one of the environment's cameras. It always matches the screen's
    /// size.
    host::TexturePtr MakeRenderTexture();

public:
    static constexpr auto fields = Fields(Field("Key", &ReplaceableEnvObject::Key));
};

/// The lobby environment, shown behind the ranking screens.
class GameLobbyMainReplaceEnv final : public ReplaceableEnvObject {};

}  // namespace ruvo
