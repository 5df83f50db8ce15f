#pragma once

#include "battle/hud/CharacterGUI.h"
#include "battle/presentation/CharacterControl.h"

namespace ruvo {

/// Lets the player target an enemy by tapping it on the battlefield. Only responds at the start of
/// a round and during command input.
class SelectTargetMgr final : public host::Component {
public:
    void Init(MainGameMgr& value) { gameMgr = &value; }
    void OnFrame() override { HandleTouch(); }

    /// Highlights the targeted enemy. Pass null to clear the highlight.
    void UpdateSelectTarget(const ZeqCharacter* character);
    CharacterControl* GetTarget() const { return selected.Get(); }

private:
    void HandleTouch();

    host::Ref<MainGameMgr> gameMgr;
    host::Ref<CharacterControl> selected;
    host::Part<CharacterGUI> characterGui{this, ""};
};

}  // namespace ruvo
