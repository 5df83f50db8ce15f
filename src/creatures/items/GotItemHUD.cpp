#include "creatures/items/GotItemHUD.h"

#include "definitions/LanguageMgr.h"
#include "ui/popups/HUDController.h"
#include "ui/popups/SharedPopups.h"

namespace ruvo {

void GotItemHUD::OnCreated() {
    HUD::OnCreated();
    const std::pair<UIButton&, HUDButtonType> buttons[] = {{*btnClose, kBtnClose},
                                                           {*btnConfirm, kBtnConfirm},
                                                           {*btnRight, kBtnFalse},
                                                           {*btnLeft, kBtnTrue}};
    for (const auto& [button, index] : buttons) {
        Listen(button.Clicked, [this, index] { OnAlertButtonDidClickEvent(*this, index); });
    }
    btnLeft->Hide();
    btnRight->Hide();
}

void GotItemHUD::setData(const Dictionary& datas) {
    const std::pair<UIButton&, DataKey<std::string>> buttons[] = {
        {*btnRight, kRightBtn}, {*btnConfirm, kConfirmBtn}, {*btnLeft, kLeftBtn}};
    const auto isNamed = [&](const auto& button) { return datas.Contains(button.second); };
    if (std::ranges::none_of(buttons, isNamed)) return;
    for (const auto& [button, key] : buttons) {
        const auto text = datas.Get(key);
        button.GetNode().SetActive(text.has_value());
        if (text) button.setText(*text);
    }
}

void GotItemHUD::Init(const ItemList& list) {
    content->GetNode().SetActive(list.size() == 1);
    listContent->GetNode().SetActive(list.size() > 1);
    if (list.size() == 1) {
        content->SetData(list.front());
    } else {
        listContent->SetData(list);
    }
}

ruvo::GotItemHUD* Def::PushGotItemHUD(const ItemList& list, const Dictionary& data,
                                      std::string_view titleKey) {
    auto* const hud = OpenPopup<ruvo::GotItemHUD>(data, LanguageMgr::getText(titleKey));
    if (hud) hud->Init(list);
    return hud;
}

}  // namespace ruvo
