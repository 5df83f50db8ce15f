#include <algorithm>

#include "base/Text.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

namespace {

enum Channel : int32_t { everybody = -1, alliance = 0, whisper = 1 };

void SendChat(Client& client, const SimpleChatSend& request) {
    const Account& me = client.Me();
    const std::string text = RepairUtf8(request.message.value_or(""));
    if (!IsReadable(text)) return;

    const MPChatStruct line{text, me.Id(), request.channelid, me.profile.alias, Now()};
    const auto send = [&](Client& to) { to.Send(InnerGamePacketType::kChatReceived, line); };
    const auto keep = [&](const std::string& readers) {
        client.server.chat.Say({line.from, text, line.channelid, line.alias, line.timestamp},
                               readers);
    };
    switch (request.channelid) {
        case everybody:
            keep("");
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
            // Who is in no alliance talks to nobody.
            if (const Alliance* const mine = client.server.alliances.FindOfMember(me.Id())) {
                keep(mine->id);
                for (const std::string& member : mine->Members()) {
                    if (Client* const other = client.server.FindClient(member)) send(*other);
                }
            }
    }
}

void ShowHistory(Client& client, const SimpleChatHistoryRequest& request) {
    const PracticeServer& server = client.server;
    const Alliance* const mine = server.alliances.FindOfMember(client.Me().Id());
    client.Send(InnerGamePacketType::kChatHistoryResponse,
                MPChatHistoryStruct{server.chat.Before(request.timestamp, mine ? mine->id : "")});
}

}  // namespace

bool IsReadable(std::string_view text) {
    constexpr int longest = 500, mostBreaks = 10;
    return HasVisible(text) && Utf16Length(text) <= longest &&
           std::ranges::count(text, '\n') <= mostBreaks;
}

std::span<const RequestRow> ChatRows() {
    static constexpr RequestRow rows[] = {rowOf<SendChat>, rowOf<ShowHistory>};
    return rows;
}

}  // namespace ruvo::practice
