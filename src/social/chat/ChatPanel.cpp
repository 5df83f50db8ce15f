#include "social/chat/ChatPanel.h"

#include <algorithm>

#include "alliance/model/AllianceManager.h"
#include "app/model/AnalyticsRecords.h"
#include "base/OneLine.h"
#include "base/Services.h"
#include "definitions/Icons.h"
#include "player/model/ProfileManager.h"
#include "social/chat/ChatDialogDisplay.h"
#include "ui/popups/RequirmentChecker.h"
#include "ui/widgets/Badge.h"

namespace ruvo {

void ChatPanel::OnCreated() {
    UIBaseView::OnCreated();
    auto& chat = Service<ChatController>();
    const auto select = [this, &chat](host::Toggle& tab, int32_t channelId) {
        Listen(tab.ValueChanged, [&chat, channelId](bool isOn) {
            if (isOn && chat.SelectedChannelID() != channelId) chat.SetSelectedChannel(channelId);
        });
    };
    select(*tgBoardcast, ChatController::kChatRoomBoardcast);
    select(*tgGuild, ChatController::kChatRoomGuild);
    Listen(btnClose->Clicked, [this] { Hide(); });
    Listen(btnSend->Clicked, [this] { SubmitMessage(); });
    Listen(btnSticker->Clicked, [this] { stickerlayer->Show(); });
    // Stickers are sent as text codes.
    Listen(stickerlayer->OnSelectedStickerEvent,
           [this](const std::string& code) { sendMessage(code); });
    messageList->SetReloadDuration(4.5f);
}

void ChatPanel::OnStarted() {
    auto& chat = Service<ChatController>();
    messageList->SetDelegates(*this);
    messageList->setRefreshGridViewDelegate(this);
    messageList->isBottomRefreshEnable = false;
    Listen(chat.OnChatRecivedNewMessage, [this](const ChatMessage& message, bool isBottom) {
        OnReceivedChatRoomMessage(message, isBottom);
    });
    Listen(chat.OnChatChannelChanged, [this](int32_t channelId) { OnChannelChanged(channelId); });
    Listen(Me().Alliance().OnMembershipChanged, [this] { UpdateTabs(); });
    // Keeps the panel open if the player opened it before the first frame.
    chat.isOpeningChat ? UpdateChannels() : Hide();
}

void ChatPanel::Show() {
    UIBaseView::Show();
    auto& chat = Service<ChatController>();
    chat.isOpeningChat = true;
    UpdateChannels();
    if (!chat.HasHistory()) OnRefresh(*messageList);
    // Without keyboard focus, typing "q" would trigger the back shortcut.
    inputDialog->Focus();
}

void ChatPanel::Hide() {
    Service<ChatController>().isOpeningChat = false;
    UIBaseView::Hide();
}

void ChatPanel::UpdateTabs() {
    tgGuild->GetNode().SetActive(Me().Alliance().IsMember());
}

void ChatPanel::UpdateChannels() {
    auto& chat = Service<ChatController>();
    UpdateTabs();
    chat.SetSelectedChannel(chat.SelectedChannelID());
}

void ChatPanel::UpdateUnreadBadges() {
    auto& chat = Service<ChatController>();
    SetBadgeVisible(broadcastBadge,
                    chat.GetChannel(ChatController::kChatRoomBoardcast).unreadedCount > 0);
    SetBadgeVisible(allianceBadge,
                    chat.GetChannel(ChatController::kChatRoomGuild).unreadedCount > 0);
}

void ChatPanel::SubmitMessage() {
    const std::string text = inputDialog->GetText();
    if (!RequirmentChecker::Check(text, RequirmentCheckerSetting::REQ_EMPTY)) return;
    sendMessage(text);
    inputDialog->SetText("");
}

void ChatPanel::sendMessage(const std::string& message) {
    const auto& chat = Service<ChatController>();
    auto& analytics = EngineAnalyticsManager::Instance().GetRecordingEvent<GlobalAnalytics>();
    const bool isPublic = chat.SelectedChannelID() == ChatController::kChatRoomBoardcast;
    ++(isPublic ? analytics.publicMessageCount : analytics.allianceMessageCount);
    chat.sendMessage(chat.SelectedChannelID(), message);
    inputDialog->Focus();
}

void ChatPanel::OnChannelChanged(int32_t channelId) {
    UpdateUnreadBadges();
    if (tgGuild->IsOn() && !Me().Alliance().IsMember()) {
        // Clears the input, so that a message meant for the alliance isn't sent to everyone.
        inputDialog->SetText("");
        stickerlayer->UIBaseView::Hide();
    }
    (channelId == ChatController::kChatRoomGuild ? tgGuild : tgBoardcast)->SetIsOn(true);
    messages = Service<ChatController>().GetChannel(channelId).list;
    // Only the public channel can request older messages. The response also includes alliance
    // messages.
    messageList->isTopRefreshEnable = channelId == ChatController::kChatRoomBoardcast;
    messageList->reloadData(false);
    messageList->ScrollToBottom();
}

void ChatPanel::OnReceivedChatRoomMessage(const ChatMessage& message, bool isBottom) {
    UpdateUnreadBadges();
    // Ignores messages that aren't visible. They are loaded when the chat or their channel is
    // opened.
    const auto& chat = Service<ChatController>();
    if (!chat.isOpeningChat || message.channelID != chat.SelectedChannelID()) return;
    // Inserts by timestamp, since new alliance messages may arrive before older ones from the
    // history.
    const auto [before, after] =
        std::ranges::equal_range(messages, message.timestamp, {}, &ChatMessage::timestamp);
    const auto position = messages.insert(isBottom ? after : before, message);
    messageList->insertItem(static_cast<int>(position - messages.begin()));
    if (isBottom) messageList->ScrollToBottom();
}

void ChatPanel::OnRefresh(RefreshableGridview&) {
    Service<ChatController>().RequestHistory();
}

Vector2 ChatPanel::gridViewDidCreateItemSize(GridView& grid, int index) {
    constexpr float stickerHeight = 200, verticalPadding = 81;
    if (index >= numberOfItems(grid)) return Vector2(0);
    const std::string content = messages[static_cast<std::size_t>(index)].message.value_or("");
    const float width = grid.getViewSize().x;
    if (Def::EmojiToSprite(content)) return {width, stickerHeight};
    dummyText->SetText(content);
    return {width, dummyText->PreferredHeight() + verticalPadding};
}

GridViewItem& ChatPanel::gridViewDidCreateItem(GridView& grid, int index) {
    auto& cell = grid.AcquireCell<ChatDialogDisplay>("Prefab/Chat/ChatDialog");
    const ChatMessage& chatMessage = messages.at(static_cast<std::size_t>(index));
    const bool isOwn = chatMessage.from.value_or("") == Me().UniqueIdentitifer();
    cell.SetContent(isOwn, ToOneLine(chatMessage.alias.value_or("")),
                    chatMessage.message.value_or(""));
    return cell;
}

}  // namespace ruvo
