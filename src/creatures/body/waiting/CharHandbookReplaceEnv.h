#pragma once

#include "creatures/body/CreatureStage.h"

namespace ruvo {

/// A creature stage that is rendered directly to the screen and controlled with the mouse.
class CharHandbookReplaceEnv final : public CreatureStage {
public:
    CharHandbookReplaceEnv() : CreatureStage(Def::LayerRuvo) {}
    void OnFrame() override;

    void SetDisplayRuvo(const Ruvo& ruvo);
};

}  // namespace ruvo
