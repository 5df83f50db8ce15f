#include "alliance/AlliancePopups.h"

#include "alliance/AlliancePage.h"
#include "base/Services.h"
#include "definitions/CCSpriteController.h"
#include "definitions/def/Screens.h"
#include "ui/model/PopupLink.h"

namespace ruvo {

void CloseWithMembership(HUD& popup) {
    popup.ListenWhileEnabled(MyAlliance().OnStandingChanged, [&popup] { popup.Dismiss(); });
}

void AllianceCommonHUD::OnCreated() {
    AnswerHUD::OnCreated();
    if (imgContent) imgContent->GetNode().SetActive(false);
}

void AllianceCommonHUD::setData(const Dictionary& data) {
    AnswerHUD::setData(data);
    const auto picture = data.Get(kImagePath);
    if (!picture || !imgContent) return;
    imgContent->SetSprite(Service<CCSpriteController>().getSpriteByName(*picture));
    imgContent->GetNode().SetActive(true);
}

void AllianceCommonHUD::setContent(std::string_view title, std::string_view text) {
    txtTitle->SetText(title);
    if (txtDesc) txtDesc->SetText(text);
}

void TellAlliance(const AllianceText& message, std::string_view rsc) {
    HUD* const popup = Service<PopupLink>().show(
        {.title = message.title, .text = message.text, .rsc = std::string(rsc)});
    // What it says is old then.
    if (popup) CloseWithMembership(*popup);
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
