#pragma once

#include <set>

#include "base/Services.h"
#include "connection/model/ServerLink.h"
#include "wire/messages/AccountRequests.h"

namespace ruvo {

/// The request itself, or another one that is sent just before it.
enum class Refused { Itself, SomethingElse };

/// The next request of each of these kinds brings a refusal, and its kind leaves the set.
inline void RefuseOnce(std::set<InnerGamePacketType>& left, Refused what = Refused::Itself) {
    auto& link = Service<ServerLink>();
    link.deliver = [&left, what, deliver = link.deliver](InnerGamePacketType type,
                                                         MessageBody body) {
        const bool isHit = left.erase(type) > 0;
        // The server refuses what it doesn't know.
        if (isHit) deliver(type, EncodeRequest(C2SGetDebugRuvo::Build()));
        if (!isHit || what == Refused::SomethingElse) deliver(type, std::move(body));
    };
}

}  // namespace ruvo
