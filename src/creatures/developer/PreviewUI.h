#pragma once

#include "creatures/developer/PreviewMgr.h"
#include "host/ui/Dropdown.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The control panel of the creature preview.
class PreviewUI : public host::Component {
public:
    void OnCreated() override;

private:
    void RefreshPauseUI();

    host::Part<PreviewMgr> preview{this, ""};
    host::Part<host::Toggle> battleModeToggle{this, "Panel/Switches/Battle"};
    host::Part<host::Toggle> skyToggle{this, "Panel/Switches/Sky"};
    host::Part<host::Slider> rotationSpeedSlider{this, "Panel/Speed"};
    host::Part<host::Dropdown> animationDropdown{this, "Choices/Animation"};
    host::Part<host::Dropdown> creatureDropdown{this, "Choices/Creature"};
    host::Part<host::Dropdown> effectDropdown{this, "Choices/Effect"};
    host::Part<UIButton> playAnimationButton{this, "Panel/Buttons/Play"};
    host::Part<UIButton> playEffectButton{this, "Panel/Buttons/PlayEffect"};
    host::Part<UIButton> playAllButton{this, "Panel/Buttons/PlayAll"};
    host::Part<UIButton> pause{this, "Panel/Buttons/Pause"};
    host::Part<UIButton> clearCreatureButton{this, "Panel/Buttons/Clean"};
    host::Part<UIText> progress{this, "Progress"};
};

}  // namespace ruvo
