#pragma once

#include "battle/hud/CharacterGUI.h"
#include "battle/presentation/CharacterControl.h"

namespace ruvo {

/// Lets the player aim at an enemy by touching it on the field, while a round begins and while
/// commands are entered, and marks the chosen one there.
class SelectTargetMgr final : public host::Component {
public:
    void Init(MainGameMgr& value) { battle = &value; }
    void OnFrame() override { HandleTouch(); }

    /// None takes the mark away.
    void UpdateSelectTarget(const ZeqCharacter* character);
    CharacterControl* GetTarget() const { return selected.Get(); }

private:
    void HandleTouch();

    host::Ref<MainGameMgr> battle;
    host::Ref<CharacterControl> selected;
    host::Part<CharacterGUI> bars{this, ""};
};

}  // namespace ruvo
