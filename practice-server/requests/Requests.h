#pragma once

#include "practice-server/PracticeServer.h"

/// How the practice server answers: one function for each request.
namespace ruvo::practice {

/// Reads a request's number and calls its function.
void AnswerRequest(Client& client, const MessageBody& body);

struct RequestRow {
    InnerGamePacketType type;
    void (*answer)(Client& client, std::span<const uint8_t> body);
};

/// The row of a function such as `void SendChat(Client&, const SimpleChatSend&)`.
template <auto function>
inline constexpr RequestRow rowOf =
    []<class Request>(void (*)(Client&, const Request&)) -> RequestRow {
    return {Request::TYPE, [](Client& client, std::span<const uint8_t> body) {
                function(client, Decode<Request>(body));
            }};
}(function);

std::span<const RequestRow> AccountRows();
std::span<const RequestRow> SocialRows();
std::span<const RequestRow> LobbyRows();

/// A player as friends and lists see it.
MPFriendStruct Card(const PracticeServer& server, const Account& of, const Account& seenBy);
/// That a player has come or gone.
void TellFriends(const PracticeServer& server, const Account& account, bool online);

}  // namespace ruvo::practice
