#pragma once

#include <functional>

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup that warns about team members with no life points left.
class ZeroLpHUD : public HUD {
public:
    enum class Mode : int32_t { Normal = 0, NoDetail = 1 };
    /// The button IDs reported by `OnAlertButtonDidClickEvent`.
    enum Button : int32_t { Continue = 1, Details = 2 };

    static constexpr auto kTemplate = Def::GameZeroLpHUD;

    void OnCreated() override;
    void InitData(Mode mode) { detailsButton->GetNode().SetActive(mode == Mode::Normal); }

private:
    host::Part<UIButton> btnLeft{this, "Bg/Buttons/BtnLeft"};
    host::Part<UIButton> detailsButton{this, "Bg/Buttons/BtnMid"};
    host::Part<UIButton> btnRight{this, "Bg/Buttons/BtnRight"};
};

namespace Def {

/// Opens a popup that warns about team members with no life points left. The button for editing the
/// team is only shown if `onGotoEdit` is set.
void PushHaveZeroLpRuvo(std::function<void()> onContinue, std::function<void()> onGotoEdit = {});

}  // namespace Def
}  // namespace ruvo
