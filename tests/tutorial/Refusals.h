#pragma once

#include <memory>
#include <set>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {

/// The request that the server rejects: the given one, or an unrelated one sent just before it.
enum class RejectedRequest { Given, Unrelated };

/// Makes the server reject the next request of each type, or an unrelated one before it. Returns
/// the types that the game hasn't sent yet. Types that are added to them are rejected, too.
inline std::shared_ptr<std::set<InnerGamePacketType>> RejectOnce(
    std::set<InnerGamePacketType> types, RejectedRequest rejected = RejectedRequest::Given) {
    const auto unsentTypes = std::make_shared<std::set<InnerGamePacketType>>(std::move(types));
    auto& link = Service<ServerLink>();
    link.sendMessage = [unsentTypes, &link, rejected, deliver = link.sendMessage](
                           InnerGamePacketType type, MessageBody body) {
        if (unsentTypes->erase(type) > 0) {
            // The server rejects unknown requests.
            if (rejected == RejectedRequest::Given) body = EncodeRequest(C2SGetDebugRuvo::Build());
            if (rejected == RejectedRequest::Unrelated)
                link.send(C2SQuestClaimRewardRequest::Build(0, 0));
        }
        deliver(type, std::move(body));
    };
    return unsentTypes;
}

}  // namespace ruvo
