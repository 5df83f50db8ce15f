#pragma once

#include <map>
#include <string>
#include <vector>

#include "battle/hud/waiting/BattleUIParticles.h"
#include "core/Spares.h"

namespace ruvo {

/// Lends out the short effects that are shown over the battle's panels. Each effect comes back of
/// its own when it is over.
class BattleUIParticleMgr final : public host::Component {
public:
    static constexpr std::string_view eff_BattleClickCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleClickCommand",
                                      eff_BattleTransportCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleTransportCommand",
                                      eff_BattleSkillCommand =
                                          "Prefab/effect/StaticEffect/eff_BattleSkillCommand";

    /// A spare one or a new one; none when there is no such effect. It looks like
    /// the ball, if there is one.
    BattleUIParticleBase* GetOrNewUIParticle(const BallUIHandler* ball, std::string_view path);
    /// Lays an effect over a ball or a place. The caller lets it play.
    BattleUIParticleBase* PlayBallParticle(const BallUIHandler& ball, std::string_view path);
    BattleUIParticleBase* PlayBallParticle(const host::RectTransform& location,
                                           std::string_view path);
    void ReturnPool(BattleUIParticleBase& particle);
    void ReturnAllObject();

private:
    std::map<std::string, Spares<BattleUIParticleBase>> spares;
    std::vector<host::Ref<BattleUIParticleBase>> current;
};

}  // namespace ruvo
