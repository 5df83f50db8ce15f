#include "practice-server/requests/Requests.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "wire/Message.h"
#include "wire/messages/Catalogue.h"

namespace ruvo::practice {

void CatchUp(Client& client) {
    FreeCaptives(client.server);
    ClearSharedNests(client.server);
    EndOffers(client.server);
    if (client.IsLoggedIn()) GreetNewDay(client);
}

void AnswerRequest(Client& client, const MessageBody& body) {
    const std::span<const uint8_t> plain = PlainBody(body);
    if (plain.size() > largestRequest) throw MalformedData("A request is too large.");
    const auto type = DecodePlain<MPSimpleIncomePacket>(plain).type;
    for (const auto rows :
         {AccountRows(), AllianceRows(), BreedingRows(), CaptiveRows(), ChatRows(), CreatureRows(),
          DungeonRows(), FriendRows(), HatchRows(), InvasionRows(), LobbyRows(), MailRows(),
          MarketRows(), QuestRows(), RankingRows(), ShopRows()}) {
        for (const RequestRow& row : rows) {
            if (row.type != type) continue;
            Log::Info(client.Name() + ": " + std::string(FindMessage(type)->request));
            return row.answer(client, plain);
        }
    }
    client.Do([] { throw Refusal::NotPossibleHere; });
}

}  // namespace ruvo::practice
