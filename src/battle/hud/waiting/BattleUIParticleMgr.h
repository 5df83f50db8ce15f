#pragma once

#include <map>
#include <string>
#include <vector>

#include "battle/hud/waiting/BattleUIParticles.h"
#include "core/NodePool.h"

namespace ruvo {

/// The pool of effects above the battle panels. Effects return to the pool automatically when they
/// end.
class BattleUIParticleMgr final : public host::Component {
public:
    static constexpr std::string_view eff_BattleClickCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleClickCommand",
                                      eff_BattleTransportCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleTransportCommand",
                                      eff_BattleSkillCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleSkillCommand";

    /// Takes an effect from the pool, or creates one if the pool is empty. Returns null if the
    /// template doesn't exist. If `ball` isn't null, the effect shows its image.
    BattleUIParticleBase* GetOrNewUIParticle(const BallUIHandler* ball, std::string_view path);
    /// Places an effect on a ball or at a location. The caller must start it with `Play`.
    BattleUIParticleBase* PlayBallParticle(const BallUIHandler& ball, std::string_view path);
    BattleUIParticleBase* PlayBallParticle(const host::RectTransform& location,
                                           std::string_view path);
    void ReturnPool(BattleUIParticleBase& particle);
    void ReturnAllObject();

private:
    std::map<std::string, NodePool<BattleUIParticleBase>> pools;
    std::vector<host::Ref<BattleUIParticleBase>> current;
};

}  // namespace ruvo
