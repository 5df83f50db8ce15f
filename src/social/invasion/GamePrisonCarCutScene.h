#pragma once

#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/WufScene.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// A captured creature is taken away. The scene closes itself.
class GamePrisonCarCutScene : public WufScene, public IAnimateEventCallback {
public:
    /// Its species.
    static constexpr DataKey<std::vector<int32_t>> kKidnappedRuvoID{"kKidnappedRuvoID"};

    /// It has no screens.
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node&, const std::string&) override {}
    void OnCompleteCallback(host::Node& node) override;

private:
    void ShowCaptive();

    host::Part<WorldImage> picture{this, "Film/Picture"};
    std::vector<int32_t> prisons;
};

}  // namespace ruvo
