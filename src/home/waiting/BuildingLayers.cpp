#include "home/waiting/BuildingLayers.h"

#include "base/Services.h"
#include "social/model/ChatController.h"
#include "ui/screens/UIHolder.h"

namespace ruvo {

void LaboratoryLayer::OnCreated() {
    EnvObjectUiLayer::OnCreated();
    Listen(btnCouple->Clicked, [this] { Holder()->Push("GameCoupleLayer"); });
    Listen(btnHatch->Clicked, [this] { Holder()->Push("GameHatchLayer"); });
}

void HomeBottomBar::OnStarted() {
    auto& chat = Service<ChatController>();
    Listen(chat.OnChatRecivedNewMessage, [this](const ChatMessage&, bool) { Refresh(); });
    Listen(chat.OnChatChannelChanged, [this](int32_t) { Refresh(); });
    Refresh();
}

void HomeBottomBar::Refresh() {
    const int32_t unread =
        Service<ChatController>().GetChannel(ChatController::kChatRoomBoardcast).unreadedCount;
    txtChat->SetText(unread > 0 ? std::to_string(unread) : "");
}

void HomePVPCount::OnCreated() {
    imgStars = starGroup->GetAllInChildren<host::Image>();
}

void HomePVPCount::SetCount(int32_t count) {
    int32_t index = 0;
    for (host::Image* const star : imgStars) {
        star->SetSprite(index++ < count ? spriteFill : spriteEmpty);
    }
}

}  // namespace ruvo
