#pragma once

#include <string>

#include "host/objects/Node.h"
#include "host/render/Texture.h"

namespace ruvo {

/// A set in the world that screens show by its key; see `EnvReplaceMgr`.
class ReplaceableEnvObject : public host::Component {
public:
    std::string Key;

    /// Just before it goes, and when it has come.
    virtual void OnHide() {}
    virtual void OnShow() {}

    void Show() { GetNode().SetActive(true); }
    void Hide() { GetNode().SetActive(false); }

protected:
    /// A picture for one of its cameras, always as large as the screen.
    host::TexturePtr MakeRenderTexture();

public:
    static constexpr auto fields = Fields(Field("Key", &ReplaceableEnvObject::Key));
};

/// The lobby behind the rankings.
class GameLobbyMainReplaceEnv final : public ReplaceableEnvObject {};

}  // namespace ruvo
