#pragma once

#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/WufScene.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

class Ruvo;

/// Data keys for the cutscenes that hatch an egg and introduce the new creature. `kIsNew` specifies
/// whether the species is new to the player.
namespace NewCreature {

inline constexpr DataKey<std::shared_ptr<Ruvo>> kRuvo{"ruvo"};
inline constexpr DataKey<int32_t> kEggGrade{"eggRarity"};
inline constexpr DataKey<bool> kIsNew{"isnew"};

}  // namespace NewCreature

/// The cutscene in which an egg hatches.
class GameHatchScene final : public WufScene, public IAnimateEventCallback {
public:
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node& node, const std::string& value) override;
    void OnCompleteCallback(host::Node&) override {}

private:
    host::Coroutine Prepare(int32_t eggGrade);
    void ShowNextLightBeam();
    void ShowCreature();
    /// Shrinks the light and closes the cutscene.
    void EndCutscene();

    Dictionary datas;
    host::Ref<host::Node> eggNode;
    std::size_t count = 0;
    host::Part<WorldImage> worldImage{this, "Film/Picture"};
    host::Part<host::Node> lightMask{this, "Light/LightMask"};
};

}  // namespace ruvo
