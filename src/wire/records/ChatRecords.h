#pragma once

#include "wire/WireTypes.h"

/// Record types for chat-related server messages.
namespace ruvo {

struct MPChatStruct {
    NullableText message, from;
    int32_t channelid = 0;
    NullableText alias;
    int64_t timestamp = 0;

    static constexpr auto fields =
        Fields(Field("message", &MPChatStruct::message), Field("from", &MPChatStruct::from),
               Field("channelid", &MPChatStruct::channelid), Field("alias", &MPChatStruct::alias),
               Field("timestamp", &MPChatStruct::timestamp));
};

/// A message in the chat history.
struct ChatMessage {
    NullableText from, message;
    int32_t channelID = 0;
    NullableText alias;
    int64_t timestamp = 0;

    static constexpr auto fields =
        Fields(Field("from", &ChatMessage::from), Field("message", &ChatMessage::message),
               Field("channelid", &ChatMessage::channelID), Field("alias", &ChatMessage::alias),
               Field("timestamp", &ChatMessage::timestamp));
};

struct MPChatHistoryStruct {
    NullableList<ChatMessage> history;

    static constexpr auto fields = Fields(Field("data", &MPChatHistoryStruct::history));
};

using ChatRecords = WireTypes<MPChatStruct, ChatMessage, MPChatHistoryStruct>;

}  // namespace ruvo
