#pragma once

#include <limits>
#include <map>
#include <vector>

#include "base/Event.h"
#include "wire/records/ChatRecords.h"

namespace ruvo {

/// The messages and unread count of a chat channel.
struct ChatChannelContainer {
    /// The channel's messages, oldest first.
    std::vector<ChatMessage> list;
    int32_t unreadedCount = 0;
};

/// A singleton that manages chat channels and their messages.
class ChatController {
public:
    /// Channel IDs. The values are part of the server protocol.
    enum ChatRoomType : int32_t {
        kChatRoomBoardcast = -1,
        /// The alliance channel.
        kChatRoomGuild = 0,
        kChatRoomPrivate = 1
    };

    ChatController();

    /// Returns a channel, creating it on first use. The returned reference remains valid.
    ChatChannelContainer& GetChannel(int32_t type) { return channels[type]; }

    int32_t SelectedChannelID() const { return selectedChannelID; }
    void SetSelectedChannel(int32_t channelID);

    /// Sends a message to the server. The message is added to the channel when the server
    /// broadcasts it.
    void sendMessage(int32_t channelId, const std::string& message) const;
    /// Requests the next page of older messages.
    void RequestHistory() const;
    /// Returns true if any chat history has been received since the last login.
    bool HasHistory() const { return lastReceivedTimeStamp != noHistoryTimestamp; }

    /// Whether the chat is open. While it is open, new messages in the selected channel are marked
    /// as read.
    bool isOpeningChat = false;

    /// Raised for each message received. The second argument is false for older messages loaded
    /// when the player scrolls back, otherwise true.
    Event<const ChatMessage&, bool> OnChatRecivedNewMessage;
    Event<int32_t> OnChatChannelChanged;

private:
    void OnMessageReceived(ChatMessage message);
    void OnHistoryReceived(std::vector<ChatMessage> page);
    /// Clears the alliance channel. If it is selected, switches to the public channel.
    void ClearAllianceChannel();

    static constexpr int64_t noHistoryTimestamp = std::numeric_limits<int32_t>::max();

    std::map<int32_t, ChatChannelContainer> channels;
    int32_t selectedChannelID = kChatRoomBoardcast;
    /// The timestamp of the oldest history message received.
    int64_t lastReceivedTimeStamp = noHistoryTimestamp;
    Subscription messageSubscription, historySubscription, accountSubscription, signInSubscription,
        allianceSubscription;
};

}  // namespace ruvo
