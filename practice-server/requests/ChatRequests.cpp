#include <algorithm>

#include "base/Text.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

namespace {

enum Channel : int32_t { broadcast = -1, alliance = 0, whisper = 1 };

void SendChat(Client& client, const SimpleChatSend& request) {
    const Account& me = client.GetAccount();
    const std::string text = RepairUtf8(request.message.value_or(""));
    if (!IsValidMessage(text)) return;

    const MPChatStruct message{text, me.Id(), request.channelid, me.profile.alias, Now()};
    const auto send = [&](Client& to) { to.Send(InnerGamePacketType::kChatReceived, message); };
    const auto saveMessage = [&](const std::string& allianceId) {
        client.server.chat.AppendMessage(
            {message.from, text, message.channelid, message.alias, message.timestamp}, allianceId);
    };
    switch (request.channelid) {
        case broadcast:
            saveMessage("");
            for (const auto& other : client.server.Clients()) {
                if (other->IsLoggedIn()) send(*other);
            }
            break;
        case whisper:
            if (Client* const other = client.server.FindClient(request.target.value_or(""))) {
                if (other != &client) send(*other);
            }
            send(client);
            break;
        default:
            // Messages of players without an alliance are ignored.
            if (const Alliance* const ownAlliance = client.server.alliances.FindByMember(me.Id())) {
                saveMessage(ownAlliance->id);
                for (const std::string& member : ownAlliance->Members()) {
                    if (Client* const other = client.server.FindClient(member)) send(*other);
                }
            }
    }
}

void SendHistory(Client& client, const SimpleChatHistoryRequest& request) {
    const PracticeServer& server = client.server;
    const Alliance* const ownAlliance = server.alliances.FindByMember(client.GetAccount().Id());
    client.Send(InnerGamePacketType::kChatHistoryResponse,
                MPChatHistoryStruct{server.chat.GetMessagesBefore(
                    request.timestamp, ownAlliance ? ownAlliance->id : "")});
}

}  // namespace

bool IsValidMessage(std::string_view text) {
    constexpr int maxLength = 500, maxLineBreaks = 10;
    return HasVisibleCharacters(text) && Utf16Length(text) <= maxLength &&
           std::ranges::count(text, '\n') <= maxLineBreaks;
}

std::span<const RequestHandler> ChatHandlers() {
    static constexpr RequestHandler handlers[] = {handlerFor<SendChat>, handlerFor<SendHistory>};
    return handlers;
}

}  // namespace ruvo::practice
