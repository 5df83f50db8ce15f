#pragma once

#include <vector>

#include "base/Json.h"
#include "wire/messages/waiting/SimpleIncomePacket.h"

/// Answers that come as BSON documents. No message number stands for them.
namespace ruvo {

/// Reads a document whole, or fails with `MalformedData`.
template <std::derived_from<SimpleIncomePacket> Answer>
Answer ReadDocument(std::span<const uint8_t> bson) {
    const Json document = Json::from_bson(bson, true, false);
    if (!document.is_object()) throw MalformedData("An answer is no document.");
    Answer answer;
    ReadJson(document, answer, JsonPlace("document"));
    return answer;
}

/// The password with which the player can sign in on another device.
struct S2CGenerateOTPResponse : SimpleIncomePacket, MP_OTP {
    static constexpr auto fields = Fields(MP_OTP::fields);
};

struct S2CAllianceChangeLeaderResponse : SimpleIncomePacket {
    std::string newLeader, orignalLeader;

    static constexpr auto fields =
        Fields(Field("leader", &S2CAllianceChangeLeaderResponse::newLeader),
               Field("orignalleader", &S2CAllianceChangeLeaderResponse::orignalLeader));
};

/// Who has taken back the wish to join.
struct S2CAllianceRevokeResponse : SimpleIncomePacket {
    std::string response;

    static constexpr auto fields = Fields(Field("uid", &S2CAllianceRevokeResponse::response));
};

/// Who can be talked to.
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
