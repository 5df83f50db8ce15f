#pragma once

#include "creatures/items/UIImageText.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The daily login reward popup. Shows the rewards for all seven days of the cycle.
class DailyLoginBonusHUD final : public HUD {
public:
    void OnCreated() override;
    void setData(const Dictionary& datas) override;
    void Show() override;

private:
    void setDayChecked(int32_t day);

    host::Part<host::Node> bg{this, "Bg"};
    host::Part<UIButton> btnConfirm{this, "Bg/BtnCloseHUD"};
    std::vector<UIImageText*> imgItemMain;
    int32_t currentDay = 0;
};

}  // namespace ruvo
