#pragma once

#include "battle/hud/CharacterGUI.h"
#include "battle/presentation/CharacterControl.h"

namespace ruvo {

/// A component for selecting a target by tapping an enemy on the battlefield. Only active at the
/// start of a round and while commands are being entered.
class SelectTargetMgr final : public host::Component {
public:
    void Init(MainGameMgr& value) { battle = &value; }
    void OnFrame() override { HandleTouch(); }

    /// Highlights the targeted enemy. Null removes the highlight.
    void UpdateSelectTarget(const ZeqCharacter* character);
    CharacterControl* GetTarget() const { return selected.Get(); }

private:
    void HandleTouch();

    host::Ref<MainGameMgr> battle;
    host::Ref<CharacterControl> selected;
    host::Part<CharacterGUI> charGUI{this, ""};
};

}  // namespace ruvo
