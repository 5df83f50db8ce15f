#pragma once

#include "wire/WireTypes.h"

namespace ruvo {

enum class InnerGamePacketType : int32_t;

/// Base class for all requests. Derived classes serialise `type` after their own members.
///
/// Responses marked `shared` in Catalogue.cpp are also sent when other players act. A request that
/// expects such a response can define `TargetId()`, which returns an ID that its own response
/// contains. If `TargetId()` isn't defined, the player's ID is used.
struct OutComeRequest {
    InnerGamePacketType type{};

    static constexpr auto fields = Fields(Field("type", &OutComeRequest::type));
};

}  // namespace ruvo
