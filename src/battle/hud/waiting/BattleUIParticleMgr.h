#pragma once

#include <map>
#include <string>
#include <vector>

#include "battle/hud/waiting/BattleUIParticles.h"
#include "core/NodePool.h"

namespace ruvo {

/// A pool of effects drawn above the battle panels. Effects return to the pool automatically when
/// they end.
class BattleUIParticleMgr final : public host::Component {
public:
    static constexpr std::string_view eff_BattleClickCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleClickCommand",
                                      eff_BattleTransportCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleTransportCommand",
                                      eff_BattleSkillCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleSkillCommand";

    /// Returns an effect from the pool, or null if the template doesn't exist. If `ball` isn't
    /// null, the effect shows that ball's image.
    BattleUIParticleBase* GetOrNewUIParticle(const BallUIHandler* ball, std::string_view path);
    /// Acquires an effect and places it on a ball. Call `Play` to start the effect.
    BattleUIParticleBase* PlaceBallParticle(const BallUIHandler& ball, std::string_view path);
    /// Acquires an effect and places it at `location`. Call `Play` to start the effect.
    BattleUIParticleBase* PlaceBallParticle(const host::RectTransform& location,
                                            std::string_view path);
    void ReturnPool(BattleUIParticleBase& particle);
    void ReturnAllObject();

private:
    std::map<std::string, NodePool<BattleUIParticleBase>> pools;
    std::vector<host::Ref<BattleUIParticleBase>> current;
};

}  // namespace ruvo
