#include "alliance/AlliancePopups.h"

#include "definitions/CCSpriteController.h"
#include "definitions/def/Screens.h"
#include "ui/model/PopupLink.h"

namespace ruvo {

void AllianceCommonHUD::OnCreated() {
    HUD::OnCreated();
    if (imgContent) imgContent->GetNode().SetActive(false);
    const std::pair<UIButton*, int32_t> answers[] = {{&*btnYES, kBtnTrue},
                                                     {&*btnNO, kBtnFalse},
                                                     {&*btnConfirm, kBtnConfirm},
                                                     {&*btnClose, kBtnClose}};
    for (const auto& [button, answer] : answers) {
        Listen(button->Clicked,
               [this, answer = answer] { OnAlertButtonDidClickEvent(*this, answer); });
    }
}

void AllianceCommonHUD::setData(const Dictionary& data) {
    const auto picture = data.Get<std::string>(kImagePath);
    if (!picture || !imgContent) return;
    imgContent->SetSprite(Service<CCSpriteController>().getSpriteByName(*picture));
    imgContent->GetNode().SetActive(true);
}

void AllianceCommonHUD::setContent(std::string_view title, std::string_view text) {
    txtTitle->SetText(title);
    if (txtDesc) txtDesc->SetText(text);
}

void AllianceCommonHUD::updateHUD() {
    using enum HUDType;
    if (Type() == none || Type() == k4Button) return;
    const bool asks = Type() == kTrueFalse || Type() == kTrueFalseClose;
    btnConfirm->GetNode().SetActive(Type() == kConfirm);
    btnYES->GetNode().SetActive(asks);
    btnNO->GetNode().SetActive(asks);
    btnClose->GetNode().SetActive(Type() == kTrueFalseClose);
}

void TellAlliance(const AllianceText& message, std::string_view rsc) {
    Service<PopupLink>().show(
        {.title = message.title, .text = message.text, .rsc = std::string(rsc)});
}

void AskAlliance(const AllianceText& question, std::function<void()> onYes,
                 const Dictionary& data) {
    Service<PopupLink>().show({.kind = PopupRequest::Kind::Question,
                               .title = question.title,
                               .text = question.text,
                               .rsc = std::string(Def::AllianceCommonHUD),
                               .data = data,
                               .onYes = std::move(onYes)});
}

}  // namespace ruvo
