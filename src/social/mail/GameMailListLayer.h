#pragma once

#include "definitions/def/Social.h"
#include "social/model/Mail.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The mailbox screen, with separate pages for unread and read mail.
class GameMailListLayer : public UIBaseView,
                          public IGridViewDataSourceDelegate,
                          public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnEnabled() override;
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(dataSource.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;

private:
    void OnChangePage(Def::MailPage page, bool isOn);
    void OnClickClaim(const std::shared_ptr<Mail>& mail);
    void ClaimAll();

    MailList dataSource;
    Def::MailPage curPage = Def::MailPage::SystemMailPage;
    host::Part<GridView> gridview{this, "Container/UI_GridView"};
    host::Part<host::Toggle> tfLeft{this, "Tabs/TgUnread"};
    host::Part<host::Node> unreadBadge{this, "Tabs/TgUnread/Notice"};
    host::Part<host::Toggle> tfRight{this, "Tabs/TgHistory"};
    host::Part<UIButton> btnClaimAll{this, "Gifts/BtnClaimAll"};
    host::Part<UIText> txtTip{this, "Gifts/Tip/Text"};
    host::Part<UIText> txtNoMail{this, "TxtNoMail", host::Presence::Optional};
};

}  // namespace ruvo
