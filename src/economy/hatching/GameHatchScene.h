#pragma once

#include "ui/effects/AnimateEventManager.h"
#include "ui/screens/WufScene.h"
#include "ui/widgets/WorldImage.h"

namespace ruvo {

class Ruvo;

/// What both films of a new creature are given: the `Ruvo`, the grade of the egg that it was in,
/// and whether the player has never met its species.
namespace NewCreature {

inline constexpr DataKey<std::shared_ptr<Ruvo>> kRuvo{"ruvo"};
inline constexpr DataKey<int32_t> kEggRarity{"eggRarity"};
inline constexpr DataKey<bool> kIsNew{"isnew"};

}  // namespace NewCreature

/// The film of a hatching: light breaks out of the egg until nothing else is seen, and then there
/// is the creature.
class GameHatchScene final : public WufScene, public IAnimateEventCallback {
public:
    void OnCreated() override;
    void onSceneLoaded(const Dictionary& data) override;

    void OnStartCallback(host::Node&) override {}
    void OnTriggerCallback(host::Node& node, const std::string& value) override;
    void OnCompleteCallback(host::Node&) override {}

private:
    host::Routine Prepare(int32_t eggGrade);
    void LightNextBeam();
    void ShowCreature();
    /// The light goes, and the film with it.
    void End();

    Dictionary datas;
    host::Ref<host::Node> egg;
    std::size_t count = 0;
    host::Part<WorldImage> picture{this, "Film/Picture"};
    host::Part<host::Node> lightMask{this, "Light/LightMask"};
};

}  // namespace ruvo
