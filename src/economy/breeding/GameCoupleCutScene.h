#pragma once

#include "creatures/body/AnimatControl.h"
#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The breeding cutscene, in which the parents meet, dance and receive their egg.
class GameCoupleCutScene final : public WufScene, public IAnimateEventCallback {
public:
    /// Keys for the species IDs of the left and right parents.
    static constexpr DataKey<int32_t> kLeft{"kLeft"}, kRight{"kRight"};
    /// Key for the egg's UID.
    static constexpr DataKey<std::string> kNewEgg{"kNewEgg"};

    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node& node, const std::string& value) override;
    void OnCompleteCallback(host::Node& node) override;

private:
    host::Coroutine Prepare(int32_t left, int32_t right, int32_t eggGrade);
    void Show(AnimatControl& ruvo, std::string_view anchorPath, host::Color color,
              Def::AnimatType animation) const;
    void EndCutscene();

    /// The root node of the cutscene's animation. Null until the scene is ready.
    host::Ref<host::Node> animationRoot;
    host::Ref<AnimatControl> leftRuvo, rightRuvo;
};

}  // namespace ruvo
