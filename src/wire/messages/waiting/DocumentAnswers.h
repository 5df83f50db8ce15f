#pragma once

#include <vector>

#include "base/Json.h"
#include "wire/messages/waiting/SimpleIncomePacket.h"

/// Responses that are sent as BSON documents and have no message type.
namespace ruvo {

/// Parses a response from a BSON document. Throws `MalformedDataError` if the document is invalid.
template <std::derived_from<SimpleIncomePacket> Response>
Response ReadDocument(std::span<const uint8_t> bson) {
    const Json document = Json::from_bson(bson, true, false);
    if (!document.is_object()) throw MalformedDataError("The response isn't a document");
    Response response;
    ReadJson(document, response, JsonPath("document"));
    return response;
}

/// A one-time password for signing in on another device.
struct S2CGenerateOTPResponse : SimpleIncomePacket, MP_OTP {
    static constexpr auto fields = Fields(MP_OTP::fields);
};

struct S2CAllianceChangeLeaderResponse : SimpleIncomePacket {
    std::string newLeader, orignalLeader;

    static constexpr auto fields =
        Fields(Field("leader", &S2CAllianceChangeLeaderResponse::newLeader),
               Field("orignalleader", &S2CAllianceChangeLeaderResponse::orignalLeader));
};

/// Sent when a player withdraws their application to join an alliance. `response` is the player's
/// UID.
struct S2CAllianceRevokeResponse : SimpleIncomePacket {
    std::string response;

    static constexpr auto fields = Fields(Field("uid", &S2CAllianceRevokeResponse::response));
};

/// A list of the users available for chat.
struct SimpleChatUserList : SimpleIncomePacket {
    std::string id;
    std::vector<std::string> userAliass;

    static constexpr auto fields = Fields(Field("id", &SimpleChatUserList::id),
                                          Field("users", &SimpleChatUserList::userAliass));
};

struct SimpleChatBoardcast : SimpleIncomePacket {
    std::string id;

    static constexpr auto fields = Fields(Field("id", &SimpleChatBoardcast::id));
};

}  // namespace ruvo
