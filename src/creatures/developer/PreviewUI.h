#pragma once

#include "creatures/developer/PreviewMgr.h"
#include "host/ui/Dropdown.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The preview's control panel.
class PreviewUI : public host::Component {
public:
    void OnCreated() override;

private:
    void RefreshPauseUI();

    host::Part<PreviewMgr> mgr{this, ""};
    host::Part<host::Toggle> animMode{this, "Panel/Switches/Battle"};
    host::Part<host::Toggle> bgOn{this, "Panel/Switches/Sky"};
    host::Part<host::Slider> autoSpeed{this, "Panel/Speed"};
    host::Part<host::Dropdown> animSelect{this, "Choices/Animation"};
    host::Part<host::Dropdown> charSelect{this, "Choices/Creature"};
    host::Part<host::Dropdown> psSelect{this, "Choices/Effect"};
    host::Part<UIButton> animPlay{this, "Panel/Buttons/Play"};
    host::Part<UIButton> psPlay{this, "Panel/Buttons/PlayEffect"};
    host::Part<UIButton> playAll{this, "Panel/Buttons/PlayAll"};
    host::Part<UIButton> pause{this, "Panel/Buttons/Pause"};
    host::Part<UIButton> charClean{this, "Panel/Buttons/Clean"};
    host::Part<UIText> progress{this, "Progress"};
};

}  // namespace ruvo
