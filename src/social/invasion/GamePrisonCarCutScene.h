#pragma once

#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/UIText.h"
#include "ui/screens/WufScene.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

/// The cutscene in which a captured creature is taken away. Closes automatically at the end.
class GamePrisonCarCutScene : public WufScene, public IAnimateEventCallback {
public:
    /// The `onSceneLoaded` key for the captured creature's species ID. Only the first element of
    /// the list is used.
    static constexpr DataKey<std::vector<int32_t>> kKidnappedRuvoID{"kKidnappedRuvoID"};
    /// The `onSceneLoaded` key for whether the captured creature belonged to the player.
    static constexpr DataKey<bool> kIsOwnRuvo{"kIsOwn"};

    /// Skips the base class's setup, because this scene has no screens.
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;
    void OnStarted() override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node&, const std::string&) override {}
    void OnCompleteCallback(host::Node& node) override;

private:
    void ShowCaptive();

    host::Part<WorldImage> worldImage{this, "Film/Picture"};
    host::Part<UIText> captionText{this, "Film/Whose"};
    std::vector<int32_t> prisons;
};

}  // namespace ruvo
