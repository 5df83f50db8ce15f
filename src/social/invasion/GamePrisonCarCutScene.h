#pragma once

#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/UIText.h"
#include "ui/screens/WufScene.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// A captured creature is taken away. The scene closes itself.
class GamePrisonCarCutScene : public WufScene, public IAnimateEventCallback {
public:
    /// Its species.
    static constexpr DataKey<std::vector<int32_t>> kKidnappedRuvoID{"kKidnappedRuvoID"};
    /// It was the player's, and not the rival's.
    static constexpr DataKey<bool> kIsOwn{"kIsOwn"};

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
    host::Part<UIText> txtWhose{this, "Film/Whose"};
    std::vector<int32_t> prisons;
};

}  // namespace ruvo
