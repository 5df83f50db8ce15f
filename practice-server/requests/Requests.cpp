#include "practice-server/requests/Requests.h"

#include "base/Errors.h"
#include "base/Log.h"
#include "wire/Message.h"
#include "wire/messages/Catalogue.h"

namespace ruvo::practice {

void ApplyDueChanges(Client& client) {
    ReleaseExpiredCaptives(client.server);
    HatchOverdueEggs(client.server);
    RemoveExpiredOffers(client.server);
    if (client.IsLoggedIn()) StartNewDay(client);
}

void HandleRequest(Client& client, const MessageBody& body) {
    const std::span<const uint8_t> requestData = Decompress(body);
    if (requestData.size() > maxRequestSize) throw MalformedDataError("The request is too large");
    const auto type = DecodeUncompressed<MPSimpleIncomePacket>(requestData).type;
    for (const auto handlers :
         {AccountHandlers(), AllianceHandlers(), BreedingHandlers(), CaptiveHandlers(),
          ChatHandlers(), CreatureHandlers(), DungeonHandlers(), FriendHandlers(), HatchHandlers(),
          InvasionHandlers(), LobbyHandlers(), MailHandlers(), MarketHandlers(), QuestHandlers(),
          RankingHandlers(), ShopHandlers()}) {
        for (const RequestHandler& handler : handlers) {
            if (handler.type != type) continue;
            Log::Info(client.Name() + ": " + std::string(FindCatalogueEntry(type)->request));
            return handler.handle(client, requestData);
        }
    }
    client.RunTransaction([] { throw RequestError::UnsupportedRequest; });
}

}  // namespace ruvo::practice
