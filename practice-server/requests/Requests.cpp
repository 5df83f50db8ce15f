#include "practice-server/requests/Requests.h"

namespace ruvo::practice {

void AnswerRequest(Client& client, const MessageBody& body) {
    const auto type = Decode<MPSimpleIncomePacket>(body).type;
    for (const auto rows : {AccountRows(), SocialRows(), LobbyRows()}) {
        for (const RequestRow& row : rows) {
            if (row.type == type) return row.answer(client, body);
        }
    }
    throw Refusal::NotPossibleHere;
}

}  // namespace ruvo::practice
