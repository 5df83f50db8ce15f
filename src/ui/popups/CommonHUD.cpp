#include "ui/popups/CommonHUD.h"

#include <algorithm>

#include "ui/model/PopupPresenter.h"

namespace ruvo {

void AnswerHUD::OnCreated() {
    const std::pair<UIButton&, HUDButtonType> buttons[] = {{*btnYES, kBtnTrue},
                                                           {*btnNO, kBtnFalse},
                                                           {*btnConfirm, kBtnConfirm},
                                                           {*btnClose, kBtnClose}};
    for (const auto& [button, index] : buttons) {
        Listen(button.Clicked, [this, index] { OnAlertButtonDidClickEvent(*this, index); });
    }
    HUD::OnCreated();
}

void AnswerHUD::setData(const Dictionary& datas) {
    if (!datas.Get(PopupRequest::kIsDestructive).value_or(false)) return;
    btnYES->GetNode().Get<host::Image>()->SetColor(dangerColor);
    btnNO->GetNode().Get<host::Image>()->SetColor(safeColor);
}

void AnswerHUD::updateHUD() {
    const HUDType type = Type();
    if (type == HUDType::none || type == HUDType::k4Button) return;
    const bool isQuestion = type == HUDType::kTrueFalse || type == HUDType::kTrueFalseClose;
    btnConfirm->GetNode().SetActive(type == HUDType::kConfirm);
    btnYES->GetNode().SetActive(isQuestion);
    btnNO->GetNode().SetActive(isQuestion);
    btnClose->GetNode().SetActive(type == HUDType::kTrueFalseClose);
}

void AnswerHUD::OnKeyboardEvent(const host::KeyboardEvent& event) {
    const float now = host::EventSystem::Current().TopmostPopupAge();
    if (!event.text.empty()) lastTypedTime = now;
    // Ignores Enter while the player may still be typing, unaware of the popup.
    constexpr float minTypingPause = 0.5f;
    const bool isConfirmed = Type() == HUDType::kConfirm && event.IsPress(host::Key::Enter);
    if (isConfirmed && now - lastTypedTime >= minTypingPause) {
        host::EventSystem::Click(btnConfirm->GetNode());
    }
}

void CommonHUD::setData(const Dictionary& datas) {
    AnswerHUD::setData(datas);
    const struct {
        UIButton& button;
        DataKey<std::string> text;
        DataKey<Def::SoundID> sound;
    } buttons[] = {{*btnYES, kYesText, kYesBtnSound},
                   {*btnNO, kNoText, kNoBtnSound},
                   {*btnConfirm, kConfirmText, kConfirmBtnSound}};
    for (const auto& [button, textKey, soundKey] : buttons) {
        if (const auto text = datas.Get(textKey)) button.setText(*text);
        if (const auto sound = datas.Get(soundKey)) button.OverrideClickSound(*sound);
    }
}

void CommonHUD::setContent(std::string_view title, std::string_view desc) {
    constexpr float minHeight = 88, maxHeight = 288.5f;
    txtTitle->SetText(title);
    txtDesc->SetText(desc);
    auto& area = *host::RectTransform::Of(&scrollrect->GetNode());
    const float contentHeight = std::max(txtDesc->PreferredHeight(), minHeight);
    area.SetSize({area.Width(), std::min(contentHeight, maxHeight)});
    // Never smaller than the area, so that a short text is centred in it.
    scrollrect->Content()->SetSize({area.Width(), contentHeight});
}

}  // namespace ruvo
