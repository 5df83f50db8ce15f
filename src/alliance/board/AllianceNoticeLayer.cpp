#include "alliance/board/AllianceNoticeLayer.h"

#include "alliance/board/AllianceNoticeGridViewItem.h"
#include "alliance/model/AllianceMemberManager.h"
#include "base/Services.h"
#include "definitions/Icons.h"
#include "player/model/ProfileManager.h"
#include "ui/popups/RequirmentChecker.h"

namespace ruvo {

void AllianceNoticeLayer::OnCreated() {
    AlliancePage::OnCreated();
    imgLogo = &AllianceCoatObject::Create(*iconLocator);
    uiGridView->SetDelegates(*this);
    Listen(btnSend->Clicked, [this] {
        const std::string text = inputDialog->GetText();
        if (!RequirmentChecker::Check(text, RequirmentCheckerSetting::REQ_EMPTY)) return;
        PostComment(text);
        inputDialog->SetText("");
    });
    Listen(btnSticker->Clicked, [this] { stickerlayer->Show(); });
    Listen(stickerlayer->OnSelectedStickerEvent,
           [this](const std::string& code) { PostComment(code); });
}

void AllianceNoticeLayer::Show() {
    AlliancePage::Show();
    uiGridView->ScrollToBottom();
    // Without keyboard focus, typing "q" would trigger the back shortcut.
    inputDialog->Focus();
}

void AllianceNoticeLayer::PostComment(const std::string& text) {
    MyAlliance().Comment(text);
    inputDialog->Focus();
}

void AllianceNoticeLayer::UpdateContent() {
    if (const auto& alliance = MyAlliance().CurrentAlliance()) {
        imgLogo->SetView(alliance->icon, alliance->alias);
    }
    RefreshMessage();
}

void AllianceNoticeLayer::OnAllianceInfoChanged(const AllianceManager::InfoChange& change) {
    if (change.status == AllianceManager::InfoUpdate::Comment) RefreshMessage();
}

void AllianceNoticeLayer::RefreshMessage() {
    constexpr float scrollTolerance = 20;
    const float remainingHeight =
        uiGridView->MaxinumContentSize().y - uiGridView->ContentOffset().y;
    const bool wasAtBottom = remainingHeight < uiGridView->getViewSize().y + scrollTolerance;
    MyAlliance().SetReadLastComment();
    displayedAlliance = MyAlliance().GetFullInfo();
    uiGridView->reloadData(false);
    if (wasAtBottom) uiGridView->ScrollToBottom();
}

int AllianceNoticeLayer::numberOfItems(GridView&) {
    return displayedAlliance ? static_cast<int>(displayedAlliance->comments.size()) : 0;
}

Vector2 AllianceNoticeLayer::gridViewDidCreateItemSize(GridView& grid, int index) {
    if (index >= numberOfItems(grid)) return Vector2(0);
    const std::string& content = displayedAlliance->comments[index].content;
    const float width = grid.getViewSize().x;
    if (Def::EmojiToSprite(content)) return {width, AllianceNoticeGridViewItem::stickerItemHeight};
    dummyText->SetText(content);
    return {width, AllianceNoticeGridViewItem::CalculateItemHeight(dummyText->PreferredHeight())};
}

GridViewItem& AllianceNoticeLayer::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell =
        grid.AcquireCell<AllianceNoticeGridViewItem>("Prefab/Cell/AllianceNoticeGridViewItem");
    if (index >= numberOfItems(grid)) return cell;
    const AllianceBoardComment& comment = displayedAlliance->comments[index];
    const bool isMine = comment.speaker == Me().UniqueIdentitifer();
    cell.setContent(!isMine, *Service<AllianceMemberManager>().GetMemberProfile(comment.speaker),
                    comment);
    return cell;
}

}  // namespace ruvo
