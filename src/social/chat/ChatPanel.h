#pragma once

#include "host/ui/InputField.h"
#include "social/chat/StickerLayer.h"
#include "social/model/ChatController.h"
#include "ui/lists/RefreshableGridview.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The chat over the home: with everybody, and with the player's alliance. `Show` opens it.
class ChatPanel : public UIBaseView,
                  public IGridViewDataSourceDelegate,
                  public IGridViewDelegate,
                  public IRefreshGridView {
public:
    void OnCreated() override;
    /// It waits until somebody opens it.
    void OnStarted() override;
    void Show() override;
    void Hide() override;

    int numberOfItems(GridView&) override { return static_cast<int>(messages.size()); }
    Vector2 gridViewDidCreateItemSize(GridView& grid, int idx) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    /// Asks for older lines.
    void OnRefresh(RefreshableGridview& grid) override;

private:
    /// Only members see the alliance's.
    void ShowTabs();
    void UpdateChannels();
    /// The button of the chat counts what everybody says.
    void ShowUnread();
    void SendInput();
    void sendMessage(const std::string& message);
    void OnChannelChanged(int32_t channel);
    void OnReceivedChatRoomMessage(const ChatMessage& message, bool isBottom);

    /// Those of the selected channel, the oldest first.
    std::vector<ChatMessage> messages;
    host::Part<host::Toggle> tgBoardcast{this, "Bg/CommonTagGroup/TgBoardcast"};
    host::Part<host::Toggle> tgGuild{this, "Bg/CommonTagGroup/TgGuild"};
    host::Part<host::Node> boardcastNotice{this, "Bg/CommonTagGroup/TgBoardcast/Notice"};
    host::Part<host::Node> guildNotice{this, "Bg/CommonTagGroup/TgGuild/Notice"};
    host::Part<RefreshableGridview> lines{this, "Bg/Content"};
    host::Part<host::InputField> inputDialog{this, "Bg/Input/InputField"};
    host::Part<UIButton> btnSend{this, "Bg/Input/Button"};
    host::Part<UIButton> btnSticker{this, "Bg/Input/BtnSticker"};
    host::Part<UIButton> btnClose{this, "Bg/BtnHide"};
    host::Part<StickerLayer> stickerlayer{this, "StickerLayer"};
    /// Never seen; as wide as the words of a bubble.
    host::Part<UIText> dummyText{this, "MeasuringText"};
};

}  // namespace ruvo
