#include "social/mail/MailDetailHUD.h"

#include <cstdlib>

#include "base/Services.h"
#include "base/Text.h"
#include "definitions/CCSpriteController.h"
#include "social/mail/MailGridViewItem.h"
#include "social/model/MailsManager.h"

namespace ruvo {

void MailHUDInvasionContent::SetData(const Mail& mail) {
    const int64_t trophies = MailsManager::GetIntParameter(mail, 0).value_or(0);
    const bool isDefended = trophies >= 1;
    const auto& sprites = Service<CCSpriteController>();
    reportText->SetText(
        FormatMailText(mail) + "\n" +
        LanguageMgr::getText(isDefended ? "mail/invaded/success" : "mail/invaded/fail"));
    resultIcon->SetSprite(
        sprites.getSpriteByName(isDefended ? "UI_Home_Icon_War_Win" : "UI_Home_Icon_War_Lose"));
    trophyIcon->SetSprite(sprites.getSpriteByName("UI_PVP_Icon_Cups"));
    trophySignText->SetText(trophies < 0 ? "-" : "+");
    txtCount->SetText(Format("{0:N0}", std::abs(trophies)));
}

void MailDetailHUD::OnCreated() {
    HUD::OnCreated();
    btnClose->Hide();
    Listen(btnConfirm->Clicked, [this] { Dismiss(); });
}

void MailDetailHUD::setData(const Dictionary& data) {
    mail = data.Get(kMail).value_or(nullptr);
}

void MailDetailHUD::Show() {
    HUD::Show();
    content->SetActive(mail != nullptr);
    if (!mail) return;
    const bool isReport = mail->title == MailsManager::MailInvadedTitle;
    txtTitle->SetText(LanguageMgr::getText(mail->title));
    invasionContent->GetNode().SetActive(isReport);
    if (isReport) invasionContent->SetData(*mail);
}

}  // namespace ruvo
