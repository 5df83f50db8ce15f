#pragma once

#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/UIText.h"
#include "ui/screens/WufScene.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// The cutscene in which a captured creature is taken away. It closes itself at the end.
class GamePrisonCarCutScene : public WufScene, public IAnimateEventCallback {
public:
    /// The species of the captured creature. Only the first element is used.
    static constexpr DataKey<std::vector<int32_t>> kKidnappedRuvoID{"kKidnappedRuvoID"};
    /// True if the creature belonged to the player, false if it belonged to the rival.
    static constexpr DataKey<bool> kIsOwn{"kIsOwn"};

    /// Skips the base class's setup, because the scene has no screens.
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node&, const std::string&) override {}
    void OnCompleteCallback(host::Node& node) override;

private:
    void ShowCaptive();

    host::Part<WorldImage> worldImage{this, "Film/Picture"};
    host::Part<UIText> txtCaption{this, "Film/Whose"};
    std::vector<int32_t> prisons;
};

}  // namespace ruvo
