#pragma once

#include "wire/WireTypes.h"

namespace ruvo {

enum class InnerGamePacketType : int32_t;

/// Base class for all requests. Derived classes serialise `type` after their own members.
///
/// Some response types are also sent when other players act (`shared` in Catalogue.cpp). Requests
/// with such a response define `Subject()`, which returns an ID that only their own response
/// contains. Defaults to the player's ID.
struct OutComeRequest {
    InnerGamePacketType type{};

    static constexpr auto fields = Fields(Field("type", &OutComeRequest::type));
};

}  // namespace ruvo
