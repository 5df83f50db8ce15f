#pragma once

#include <limits>
#include <map>
#include <vector>

#include "base/Event.h"
#include "wire/records/ChatRecords.h"

namespace ruvo {

/// The messages of one chat channel.
struct ChatChannelContainer {
    /// Oldest first.
    std::vector<ChatMessage> list;
    int32_t unreadedCount = 0;
};

/// A singleton that manages the chat channels and their messages.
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

    /// Returns a channel, creating it on first use. The reference remains valid.
    ChatChannelContainer& GetChannel(int32_t type) { return channels[type]; }

    int32_t SelectedChannelID() const { return selectedChannelID; }
    void SetSelectedChannel(int32_t channelID);

    /// Sends a message. It appears in the channel once the server broadcasts it.
    void sendMessage(int32_t channelType, const std::string& message) const;
    /// Requests the next page of older messages.
    void RequestHistory() const;
    /// True if any history has been received since the last login.
    bool HasHistory() const { return lastReceivedTimeStamp != noHistory; }

    /// True while the chat is open. New messages in the selected channel are then marked as read.
    bool isOpeningChat = false;

    /// Raised for each message received. The flag is false for messages from older pages of the
    /// history.
    Event<const ChatMessage&, bool> OnChatRecivedNewMessage;
    Event<int32_t> OnChatChannelChanged;

private:
    void OnMessageReceived(ChatMessage message);
    void OnHistoryReceived(std::vector<ChatMessage> page);
    /// Clears the alliance channel. If it was selected, selects the public channel instead.
    void ClearAllianceChannel();

    static constexpr int64_t noHistory = std::numeric_limits<int32_t>::max();

    std::map<int32_t, ChatChannelContainer> channels;
    int32_t selectedChannelID = kChatRoomBoardcast;
    /// The timestamp of the oldest history message received.
    int64_t lastReceivedTimeStamp = noHistory;
    Subscription messageSubscription, historySubscription, accountSubscription, signInSubscription,
        allianceSubscription;
};

}  // namespace ruvo
