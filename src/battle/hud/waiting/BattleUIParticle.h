#pragma once

#include "battle/hud/waiting/BattleUIParticles.h"

namespace ruvo {

/// An effect that scatters small copies of an image.
class BattleUIParticle final : public BattleUIParticleBase {
public:
    void SetImage(const host::Image& image) override { emitterUI->SetSprite(image.GetSprite()); }
    void Play() override;
    void Emit(int32_t emitCount);
    void Stop() override;

private:
    host::Part<host::Particles> emitterUI{this, ""};
};

}  // namespace ruvo
