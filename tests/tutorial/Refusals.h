#pragma once

#include <set>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "wire/messages/AccountRequests.h"
#include "wire/messages/MarketRequests.h"

namespace ruvo {

/// The request to reject: the expected one, or a different one sent just before it.
enum class Refused { Itself, SomethingElse };

/// Rejects the next request of each type in `left`, and removes the type from `left`, which must
/// outlive all requests.
inline void RefuseOnce(std::set<InnerGamePacketType>& left, Refused what = Refused::Itself) {
    auto& link = Service<ServerLink>();
    link.deliver = [&left, &link, what, deliver = link.deliver](InnerGamePacketType type,
                                                                MessageBody body) {
        if (left.erase(type) > 0) {
            // The server rejects unknown requests.
            if (what == Refused::Itself) body = EncodeRequest(C2SGetDebugRuvo::Build());
            if (what == Refused::SomethingElse) link.send(C2SQuestClaimRewardRequest::Build(0, 0));
        }
        deliver(type, std::move(body));
    };
}

}  // namespace ruvo
