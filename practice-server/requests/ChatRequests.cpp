#include <algorithm>
#include <ranges>

#include "base/Text.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/SocialRequests.h"

namespace ruvo::practice {

namespace {

enum Channel : int32_t { everybody = -1, alliance = 0, whisper = 1 };

void SendChat(Client& client, const SimpleChatSend& request) {
    constexpr int mostLines = 200;
    const Account& me = client.Me();
    const std::string text = RepairUtf8(request.message.value_or(""));
    if (!IsReadable(text)) return;

    const MPChatStruct line{text, me.Id(), request.channelid, me.profile.alias, Now()};
    const auto send = [&](Client& to) { to.Send(InnerGamePacketType::kChatReceived, line); };
    const auto keep = [&](const std::string& readers) {
        auto& chat = client.server.chat.Change();
        chat.push_back({{line.from, text, line.channelid, line.alias, line.timestamp}, readers});
        // A talkative alliance takes nothing from the others.
        const auto reader = &PracticeServer::ChatLine::readers;
        if (std::ranges::count(chat, readers, reader) > mostLines) {
            chat.erase(std::ranges::find(chat, readers, reader));
        }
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

/// A page of what is older, the newest first. The next one is asked for by time, so a page ends
/// with a whole second.
void ShowHistory(Client& client, const SimpleChatHistoryRequest& request) {
    constexpr int pageSize = 30;
    const Alliance* const mine = client.server.alliances.FindOfMember(client.Me().Id());
    MPChatHistoryStruct page{{{}}};
    const auto& chat = *client.server.chat;
    for (const auto& [line, readers] : chat | std::views::reverse) {
        const bool isForMe = readers.empty() || (mine && readers == mine->id);
        if (!isForMe || line.timestamp >= request.timestamp) continue;
        // The alliance's lines come beside them.
        const bool isFull =
            std::ranges::count(*page.history, everybody, &ChatMessage::channelID) >= pageSize;
        if (isFull && line.timestamp != page.history->back().timestamp) break;
        page.history->push_back(line);
    }
    client.Send(InnerGamePacketType::kChatHistoryResponse, page);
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
