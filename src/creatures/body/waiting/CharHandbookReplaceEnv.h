#pragma once

#include "creatures/body/CreatureStage.h"

namespace ruvo {

/// A stage that follows the mouse, straight on the screen.
class CharHandbookReplaceEnv final : public CreatureStage {
public:
    CharHandbookReplaceEnv() : CreatureStage(Def::LayerRuvo) {}
    void OnFrame() override;

    void SetDisplayRuvo(const Ruvo& ruvo);
};

}  // namespace ruvo
