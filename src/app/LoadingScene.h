#pragma once

#include "host/ui/Canvas.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// Shown while the next scene is made ready, and while a lost connection is made again.
class LoadingScene : public WufScene {
public:
    /// "function" = "reload" logs the player in again.
    void onSceneLoaded(const Dictionary& data) override;
    void OnFrame() override;

private:
    static host::Routine Reconnect();

    /// Whether the device had a network in the last frame.
    bool wasConnectable = true;
    host::Part<host::Canvas> cover{this, "Cover"};
};

}  // namespace ruvo
