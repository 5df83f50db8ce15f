#pragma once

#include <functional>

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup that warns about team members without life points.
class ZeroLpHUD : public HUD {
public:
    enum class Mode : int32_t { Normal = 0, NoDetail = 1 };
    /// The button IDs that the popup reports.
    enum Button : int32_t { Continue = 1, Details = 2 };

    static constexpr auto kTemplate = Def::GameZeroLpHUD;

    void OnCreated() override;
    void InitData(Mode mode) { btnMid->GetNode().SetActive(mode == Mode::Normal); }

private:
    host::Part<UIButton> btnLeft{this, "Bg/Buttons/BtnLeft"};
    host::Part<UIButton> btnMid{this, "Bg/Buttons/BtnMid"};
    host::Part<UIButton> btnRight{this, "Bg/Buttons/BtnRight"};
};

namespace Def {

/// Opens the warning before a battle. If `onGotoEdit` is empty, the button for the team's details
/// is hidden.
void PushHaveZeroLpRuvo(std::function<void()> onContinue, std::function<void()> onGotoEdit = {});

}  // namespace Def
}  // namespace ruvo
