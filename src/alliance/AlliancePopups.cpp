#include "alliance/AlliancePopups.h"

#include "alliance/AlliancePage.h"
#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/def/Screens.h"
#include "ui/model/PopupPresenter.h"

namespace ruvo {

void CloseOnMembershipChange(HUD& popup) {
    popup.ListenWhileEnabled(MyAlliance().OnMembershipChanged, [&popup] { popup.Dismiss(); });
}

void AllianceCommonHUD::OnCreated() {
    AnswerHUD::OnCreated();
    if (imgContent) imgContent->GetNode().SetActive(false);
}

void AllianceCommonHUD::setData(const Dictionary& data) {
    AnswerHUD::setData(data);
    const auto imagePath = data.Get(kImagePath);
    if (!imagePath || !imgContent) return;
    imgContent->SetSprite(Service<CCSpriteController>().getSpriteByName(*imagePath));
    imgContent->GetNode().SetActive(true);
}

void AllianceCommonHUD::setContent(std::string_view title, std::string_view text) {
    txtTitle->SetText(title);
    if (txtDesc) txtDesc->SetText(text);
}

void ShowAllianceMessage(const AlliancePopupText& message, std::string_view templateName) {
    HUD* const popup = Service<PopupPresenter>().show(
        {.title = message.title, .text = message.text, .templateName = std::string(templateName)});
    // The message is outdated once the membership status changes.
    if (popup) CloseOnMembershipChange(*popup);
}

void ShowAllianceConfirmation(const AlliancePopupText& question, std::function<void()> onYes,
                              const Dictionary& data) {
    Service<PopupPresenter>().show({.kind = PopupRequest::Kind::Question,
                                    .title = question.title,
                                    .text = question.text,
                                    .templateName = std::string(Def::AllianceCommonHUD),
                                    .data = data,
                                    .onYes = std::move(onYes)});
}

}  // namespace ruvo
