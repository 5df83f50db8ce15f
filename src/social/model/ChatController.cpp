#include "social/model/ChatController.h"

#include <algorithm>
#include <tuple>

#include "alliance/model/AllianceManager.h"
#include "alliance/model/AllianceMemberManager.h"
#include "connection/model/ServerLink.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "player/model/ProfileManager.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo {

ChatController::ChatController() {
    auto& bus = NotificationHelper::Instance();
    messageSubscription =
        bus.On(NotificationDef::kEventChatReceive,
               [this](const SimpleChatReceive& message) { OnMessageReceived(message.response); });
    historySubscription = bus.On(
        NotificationDef::kEventChatHistoryReceive,
        [this](const SimpleChatHistoryResponse& message) { OnHistoryReceived(message.response); });
    accountSubscription = Service<ProfileManager>().OnAccountChanged.Subscribe([this] {
        for (auto& [id, channel] : channels) channel = {};
        lastReceivedTimeStamp = noHistoryTimestamp;
    });
    signInSubscription =
        Service<ProfileManager>().OnSignedIn.Subscribe([this](Player& player, const NetProfile&) {
            // Reloads the public channel from the history, which includes messages missed while
            // disconnected.
            GetChannel(kChatRoomBoardcast).list.clear();
            lastReceivedTimeStamp = noHistoryTimestamp;
            const auto check = [this, &alliance = player.Alliance()] {
                if (!alliance.IsMember()) ClearAllianceChannel();
            };
            allianceSubscription = player.Alliance().OnMembershipChanged.Subscribe(check);
            check();
        });
}

void ChatController::SetSelectedChannel(int32_t channelID) {
    selectedChannelID = channelID;
    if (isOpeningChat) GetChannel(channelID).unreadedCount = 0;
    OnChatChannelChanged(channelID);
}

void ChatController::sendMessage(int32_t channelId, const std::string& message) const {
    Service<ServerLink>().send(SimpleChatSend::Build({}, message, channelId));
}

void ChatController::RequestHistory() const {
    Service<ServerLink>().send(SimpleChatHistoryRequest::Build(lastReceivedTimeStamp));
}

void ChatController::OnMessageReceived(ChatMessage message) {
    if (message.channelID == kChatRoomGuild) {
        const auto member =
            Service<AllianceMemberManager>().GetMemberByUID(message.from.value_or(""));
        if (member) message.alias = member->Alias();
    }
    ChatChannelContainer& channel = GetChannel(message.channelID);
    channel.list.push_back(message);
    const bool isRead = isOpeningChat && message.channelID == selectedChannelID;
    if (!isRead) ++channel.unreadedCount;
    OnChatRecivedNewMessage(message, true);
}

void ChatController::OnHistoryReceived(std::vector<ChatMessage> page) {
    const bool isFirstPage = !HasHistory();
    if (isFirstPage) {
        // The server sends messages newest first, even those with equal timestamps.
        std::ranges::reverse(page);
        std::ranges::stable_sort(page, std::less(), &ChatMessage::timestamp);
    }
    for (const ChatMessage& message : page) {
        lastReceivedTimeStamp = std::min(lastReceivedTimeStamp, message.timestamp);
    }
    // The first page may repeat messages that were already received live.
    std::erase_if(page, [this](const ChatMessage& message) {
        const auto getKey = [](const ChatMessage& chatMessage) {
            return std::tie(chatMessage.timestamp, chatMessage.from, chatMessage.message);
        };
        const auto& existingMessages = GetChannel(message.channelID).list;
        return std::ranges::find(existingMessages, getKey(message), getKey) !=
               existingMessages.end();
    });
    for (const ChatMessage& message : page) {
        auto& list = GetChannel(message.channelID).list;
        // Inserts by timestamp. The alliance channel isn't cleared on reconnection, so missed
        // messages may belong between existing ones.
        const auto [before, after] =
            std::ranges::equal_range(list, message.timestamp, {}, &ChatMessage::timestamp);
        list.insert(isFirstPage ? after : before, message);
        OnChatRecivedNewMessage(message, isFirstPage);
    }
}

void ChatController::ClearAllianceChannel() {
    GetChannel(kChatRoomGuild) = {};
    if (selectedChannelID == kChatRoomGuild) SetSelectedChannel(kChatRoomBoardcast);
}

}  // namespace ruvo
