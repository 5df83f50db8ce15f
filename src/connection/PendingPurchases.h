#pragma once

#include <vector>

#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {

/// What the player pays for is asked for once: until the server has answered, the same kind of
/// request has to wait, whatever else arrives meanwhile.
class PendingPurchases {
public:
    /// Whether a request of this kind waits for its answer.
    bool Contains(InnerGamePacketType request) const;
    bool IsEmpty() const { return answers.empty(); }

    /// Requests that cost nothing are left out.
    void Add(InnerGamePacketType request);
    /// A message has come. A refusal does not say of what, so it ends them all.
    void Hear(InnerGamePacketType message);
    /// The connection has ended, and the next login brings what has become of them.
    void Clear() { answers.clear(); }

private:
    std::vector<InnerGamePacketType> answers;
};

}  // namespace ruvo
