#include "battle/hud/waiting/BattleUIParticle.h"

namespace ruvo {

void BattleUIParticle::Play() {
    isPlaying = true;
    Emit(100);
}

void BattleUIParticle::Emit(int32_t emitCount) {
    emitterUI->Emit(emitCount);
    StopAfter(emitterUI->Duration());
}

void BattleUIParticle::Stop() {
    isPlaying = false;
    emitterUI->StopEmitting();
    ReturnPool();
}

}  // namespace ruvo
