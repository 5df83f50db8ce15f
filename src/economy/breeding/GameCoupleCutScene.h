#pragma once

#include "creatures/body/AnimatControl.h"
#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/WufScene.h"

namespace ruvo {

/// The film of a breeding: the parents meet, dance and get their egg. The film itself says when.
class GameCoupleCutScene final : public WufScene, public IAnimateEventCallback {
public:
    /// The parents' species.
    static constexpr DataKey<int32_t> kLeft{"kLeft"}, kRight{"kRight"};
    /// Its uid.
    static constexpr DataKey<std::string> kNewEgg{"kNewEgg"};

    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node& node, const std::string& value) override;
    void OnCompleteCallback(host::Node& node) override;

private:
    host::Routine Prepare(int32_t left, int32_t right, int32_t eggGrade);
    void Show(AnimatControl& ruvo, std::string_view place, host::Color color,
              Def::AnimatType animation) const;
    void End();

    /// What all that happens in the film is below; none before the start.
    host::Ref<host::Node> stage;
    host::Ref<AnimatControl> leftRuvo, rightRuvo;
};

}  // namespace ruvo
