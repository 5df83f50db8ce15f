#pragma once

#include "wire/WireTypes.h"
#include "wire/messages/InnerGamePacketType.h"

namespace ruvo {

/// What every request has. Its own members travel first, then the number.
struct OutComeRequest {
    InnerGamePacketType type{};

    static constexpr auto fields = Fields(Field("type", &OutComeRequest::type));
};

}  // namespace ruvo
