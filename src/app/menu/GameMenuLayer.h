#pragma once

#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The main menu. `WufScene::buttonActions` handles the buttons that this class doesn't listen to.
class GameMenuLayer final : public UIBaseView {
public:
    void OnCreated() override;

private:
    void OpenWebsite();

    host::Part<UIButton> btnHandBook{this, "ScrollView/Container/BtnHandBook"};
    host::Part<UIButton> btnOTP{this, "ScrollView/Container/BtnRequestOTP"};
    host::Part<UIButton> btnTransferPet{this, "ScrollView/Container/BtnTransferPet",
                                        host::Presence::Optional};
    host::Part<UIButton> btnLevelup{this, "ScrollView/Container/BtnLevel"};
    host::Part<UIButton> introVideoButton{this, "ScrollView/Container/BtnFilm"};
    host::Part<UIButton> btnAcEdit{this, "ScrollView/Container/BtnAccountEdit"};
    host::Part<UIButton> btnSetting{this, "ScrollView/Container/BtnGameSetting"};
    host::Part<UIButton> btnWebsite{this, "ScrollView/Container/BtnOfficalWebsit"};
    host::Part<UIButton> btnJoinAlliance{this, "ScrollView/Container/BtnJoinAlliance"};
    host::Part<UIButton> btnShop{this, "ScrollView/Container/BtnIAPShop"};
    host::Part<UIButton> btnContact{this, "ScrollView/Container/BtnContactUs"};
    host::Part<UIButton> btnBackToTitle{this, "ScrollView/Container/BtnBackToTitle"};
};

/// The menu for choosing between duels and invasions.
class LobbyCreateLayer final : public UIBaseView {
public:
    void OnCreated() override;

private:
    host::Part<UIButton> btnRealTime{this, "Bg/BtnRealTime"};
    host::Part<UIButton> btnAggressive{this, "Bg/BtnAggressive"};
};

}  // namespace ruvo
