#pragma once

#include <limits>
#include <map>
#include <vector>

#include "base/Event.h"
#include "wire/records/ChatRecords.h"

namespace ruvo {

/// The lines of one chat channel.
struct ChatChannelContainer {
    /// The oldest first.
    std::vector<ChatMessage> list;
    int32_t unreadedCount = 0;
};

/// What the server has told of the chats, new lines and old ones. Exists once.
class ChatController {
public:
    /// The numbers travel.
    enum ChatRoomType : int32_t {
        kChatRoomBoardcast = -1,
        /// The alliance's.
        kChatRoomGuild = 0,
        kChatRoomPrivate = 1
    };

    ChatController();

    /// Stays valid.
    ChatChannelContainer& GetChannel(int32_t type) { return channels[type]; }

    int32_t SelectedChannelID() const { return selectedChannelID; }
    void SetSelectedChannel(int32_t channelID);

    /// The line appears once the server sends it to everybody.
    void sendMessage(int32_t channelType, const std::string& message) const;
    /// Asks for lines older than those that are known.
    void RequestHistory() const;
    /// Whether the server has told any of them.
    bool HasHistory() const { return lastReceivedTimeStamp != noHistory; }

    /// While the chat can be seen, no line of the selected channel counts as unread.
    bool isOpeningChat = false;

    /// With whether the line stands at the end of its channel.
    Event<const ChatMessage&, bool> OnChatRecivedNewMessage;
    Event<int32_t> OnChatChannelChanged;

private:
    void Receive(ChatMessage message);
    void ReceiveHistory(std::vector<ChatMessage> page);
    /// Who is in no alliance no longer sees what it says.
    void LeaveAlliance();

    static constexpr int64_t noHistory = std::numeric_limits<int32_t>::max();

    std::map<int32_t, ChatChannelContainer> channels;
    int32_t selectedChannelID = kChatRoomBoardcast;
    /// The time of the oldest line that came as history.
    int64_t lastReceivedTimeStamp = noHistory;
    Subscription receiving, receivingHistory, accountChanging, signedIn, allianceChanging;
};

}  // namespace ruvo
