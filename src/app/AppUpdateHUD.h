#pragma once

#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The popup that asks players to update the game. Its button opens the store page without closing
/// the popup.
class AppUpdateHUD : public HUD {
public:
    static constexpr auto kTemplate = Def::AppUpdateHUD;

    void OnCreated() override;
    void setContent(std::string_view title, std::string_view desc) override;

private:
    host::Part<UIText> txtTitle{this, "Bg/Title"};
    host::Part<UIText> txtContent{this, "Bg/Content"};
    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};
};

}  // namespace ruvo
