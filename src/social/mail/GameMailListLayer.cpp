#include "social/mail/GameMailListLayer.h"

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "definitions/def/Screens.h"
#include "player/model/ProfileManager.h"
#include "social/mail/MailDetailHUD.h"
#include "social/mail/MailGridViewItem.h"
#include "social/model/MailsManager.h"
#include "ui/model/PopupPresenter.h"
#include "ui/popups/HUDController.h"
#include "ui/widgets/Badge.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

namespace {

MailsManager& GetMailbox() {
    return Me().Mails();
}

}  // namespace

void GameMailListLayer::OnCreated() {
    UIBaseView::OnCreated();
    gridview->SetDelegates(*this);
    Listen(tfLeft->ValueChanged,
           [this](bool isOn) { OnChangePage(Def::MailPage::SystemMailPage, isOn); });
    Listen(tfRight->ValueChanged,
           [this](bool isOn) { OnChangePage(Def::MailPage::CachePage, isOn); });
    Listen(btnClaimAll->Clicked, [this] { ClaimAll(); });
    txtTip->SetTextKey("mail/view100");
}

void GameMailListLayer::OnEnabled() {
    ListenWhileEnabled(GetMailbox().OnMailDatasetChanged,
                       [this](const MailList&) { OnChangePage(curPage, true); });
}

void GameMailListLayer::Show() {
    UIBaseView::Show();
    OnChangePage(curPage, true);
}

GridViewItem& GameMailListLayer::gridViewDidCreateItem(GridView&, int index) {
    auto& cell = gridview->AcquireCell<MailGridViewItem>("Prefab/Cell/MailGridViewItem");
    const std::shared_ptr<Mail> mail = dataSource.at(static_cast<std::size_t>(index));
    cell.setContent(*mail);
    cell.SetDisplayMode(*mail, curPage);
    cell.onClickClaim = [this, mail](MailGridViewItem&) { OnClickClaim(mail); };
    return cell;
}

void GameMailListLayer::OnChangePage(Def::MailPage page, bool isOn) {
    if (!isOn) return;
    const bool isUnread = page == Def::MailPage::SystemMailPage;
    dataSource = isUnread ? GetMailbox().getMails() : GetMailbox().getReadedMails();
    btnClaimAll->GetNode().SetActive(isUnread && !dataSource.empty());
    SetBadgeVisible(unreadBadge, GetMailbox().GetCount() > 0);
    if (txtNoMail) {
        txtNoMail->SetTextKey(isUnread ? "mail/empty" : "mail/noneRead");
        txtNoMail->GetNode().SetActive(dataSource.empty());
    }
    curPage = page;
    gridview->reloadData(true);
}

void GameMailListLayer::OnClickClaim(const std::shared_ptr<Mail>& mail) {
    if (MailsManager::IsExpired(*mail)) {
        ShowMessage("mail/popup/alreadyExpire/title",
                    LanguageMgr::getText("mail/popup/alreadyExpire/disc"));
        return GetMailbox().RemoveExpiredMail();
    }
    Service<ServerLink>().send(C2SMailClaimRequest::Build({mail->id}));
    if (mail->title == MailsManager::MailInvadedTitle) {
        OpenPopup<MailDetailHUD>({{MailDetailHUD::kMail, mail}});
    } else if (mail->gift.empty()) {
        ShowMessage(mail->title, FormatMailText(*mail));
    }
}

void GameMailListLayer::ClaimAll() {
    std::vector<NullableText> mailIds;
    for (const auto& mail : GetMailbox().getMails()) mailIds.push_back(mail->id);
    if (!mailIds.empty()) Service<ServerLink>().send(C2SMailClaimRequest::Build(mailIds));
}

}  // namespace ruvo
