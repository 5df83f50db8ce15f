#pragma once

#include <set>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {

/// The request that the server rejects: the expected one, or an unrelated one sent just before it.
enum class RejectedRequest { Expected, Preceding };

/// Makes the server reject the next request of each type in `remainingTypes`, or an unrelated one
/// before it, and removes the type from the set. `remainingTypes` must outlive all requests.
inline void RejectOnce(std::set<InnerGamePacketType>& remainingTypes,
                       RejectedRequest rejected = RejectedRequest::Expected) {
    auto& link = Service<ServerLink>();
    link.sendMessage = [&remainingTypes, &link, rejected, deliver = link.sendMessage](
                           InnerGamePacketType type, MessageBody body) {
        if (remainingTypes.erase(type) > 0) {
            // The server rejects unknown requests.
            if (rejected == RejectedRequest::Expected)
                body = EncodeRequest(C2SGetDebugRuvo::Build());
            if (rejected == RejectedRequest::Preceding)
                link.send(C2SQuestClaimRewardRequest::Build(0, 0));
        }
        deliver(type, std::move(body));
    };
}

}  // namespace ruvo
