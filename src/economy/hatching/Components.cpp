#include "ui/Components.h"

#include "base/Services.h"
#include "economy/hatching/EggSkin.h"
#include "economy/hatching/GameGetNewCharacterCutScene.h"
#include "economy/hatching/GameHatchScene.h"
#include "economy/hatching/HatchBoostHUD.h"
#include "economy/hatching/HatchEggSlot.h"
#include "economy/hatching/HatchUILayer.h"
#include "host/objects/ComponentRegistry.h"

namespace ruvo {

void RegisterHatchingComponents() {
    // clang-format off
    Service<host::ComponentRegistry>().Register<
        EggSkin,
        GameHatchScene,
        GameGetNewCharacterCutScene,
        GameGetNewCharacterLayer,
        HatchEggSlot,
        HatchBoostHUD,
        HatchUILayer
    >();
    // clang-format on
}

}  // namespace ruvo
