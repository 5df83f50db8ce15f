#pragma once

#include "host/ui/ScrollArea.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup that reports which button was clicked. The Enter key confirms message popups.
class AnswerHUD : public HUD, public host::KeyboardHandler {
public:
    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void updateHUD() override;
    void OnKeyboardEvent(const host::KeyboardEvent& event) override;

protected:
    host::Part<UIButton> btnYES{this, "Bg/Buttons/BtnYes"};
    host::Part<UIButton> btnNO{this, "Bg/Buttons/BtnNo"};
    host::Part<UIButton> btnConfirm{this, "Bg/Buttons/BtnConfirm"};

private:
    /// The time of the last typed character, in seconds since the popup gained focus.
    float lastTypedTime = 0;
    host::Color dangerColor, safeColor;
    host::Part<UIButton> btnClose{this, "Bg/BtnCloseHUD"};

public:
    static constexpr auto fields = Fields(Field("dangerColor", &AnswerHUD::dangerColor),
                                          Field("safeColor", &AnswerHUD::safeColor), HUD::fields);
};

/// The standard message and question popup.
class CommonHUD : public AnswerHUD {
public:
    /// The `setData` keys for the button labels.
    static constexpr DataKey<std::string> kYesText{"yesText"}, kNoText{"noText"},
        kConfirmText{"confirmText"};
    /// The `setData` keys for the buttons' click sounds.
    static constexpr DataKey<Def::SoundID> kYesBtnSound{"yesBtnSound"}, kNoBtnSound{"noBtnSound"},
        kConfirmBtnSound{"confirmBtnSound"};

    void setData(const Dictionary& datas) override;
    void setContent(std::string_view title, std::string_view desc) override;

private:
    host::Part<UIText> txtTitle{this, "Bg/Title"};
    host::Part<UIText> txtDesc{this, "Bg/ContentContainer/Container/Text"};
    host::Part<host::ScrollArea> scrollrect{this, "Bg/ContentContainer"};
};

}  // namespace ruvo
