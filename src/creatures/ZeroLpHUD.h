#pragma once

#include <functional>

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// Warns that members of a team have no life points left.
class ZeroLpHUD : public HUD {
public:
    enum class Mode : int32_t { Normal = 0, NoDetail = 1 };
    /// What a click tells.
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

/// Warns before a fight. Without `onGotoEdit` there is no way to the team's details.
void PushHaveZeroLpRuvo(std::function<void()> onContinue, std::function<void()> onGotoEdit = {});

}  // namespace Def
}  // namespace ruvo
