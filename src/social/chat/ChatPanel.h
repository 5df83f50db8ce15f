#pragma once

#include "host/ui/InputField.h"
#include "social/chat/StickerLayer.h"
#include "social/model/ChatController.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The chat overlay on the home screen, with public and alliance channels.
class ChatPanel : public UIBaseView,
                  public IGridViewDataSourceDelegate,
                  public IGridViewDelegate,
                  public IRefreshGridView {
public:
    void OnCreated() override;
    /// Hides the panel unless the player has already opened it.
    void OnStarted() override;
    void Show() override;
    void Hide() override;

    int numberOfItems(GridView&) override { return static_cast<int>(messages.size()); }
    Vector2 gridViewDidCreateItemSize(GridView& grid, int index) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;
    /// Requests older messages when the player pulls the list down.
    void OnRefresh(RefreshableGridview& grid) override;

private:
    /// Shows the alliance tab only if the player is in an alliance.
    void UpdateTabs();
    void UpdateChannels();
    /// Updates the unread badges on the tabs.
    void UpdateUnreadBadges();
    void SubmitMessage();
    void sendMessage(const std::string& message);
    void OnChannelChanged(int32_t channelId);
    void OnReceivedChatRoomMessage(const ChatMessage& message, bool isBottom);

    /// The messages in the selected channel, oldest first.
    std::vector<ChatMessage> messages;
    host::Part<host::Toggle> tgBoardcast{this, "Bg/CommonTagGroup/TgBoardcast"};
    host::Part<host::Toggle> tgGuild{this, "Bg/CommonTagGroup/TgGuild"};
    host::Part<host::Node> broadcastBadge{this, "Bg/CommonTagGroup/TgBoardcast/Notice"};
    host::Part<host::Node> allianceBadge{this, "Bg/CommonTagGroup/TgGuild/Notice"};
    host::Part<RefreshableGridview> messageList{this, "Bg/Content"};
    host::Part<host::InputField> inputDialog{this, "Bg/Input/InputField"};
    host::Part<UIButton> btnSend{this, "Bg/Input/Button"};
    host::Part<UIButton> btnSticker{this, "Bg/Input/BtnSticker"};
    host::Part<UIButton> btnClose{this, "Bg/BtnHide"};
    host::Part<StickerLayer> stickerlayer{this, "StickerLayer"};
    /// A hidden text element as wide as a bubble's text, used to measure message heights.
    host::Part<UIText> dummyText{this, "MeasuringText"};
};

}  // namespace ruvo
