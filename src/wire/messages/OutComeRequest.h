#pragma once

#include "wire/WireTypes.h"

namespace ruvo {

enum class InnerGamePacketType : int32_t;

/// What every request has. Its own members travel first, then the number.
///
/// Where others' deeds bring the same message as an answer (`shared` in Catalogue.cpp), a class
/// says with `Subject` whom or what its own answer names. Without one that is the player.
struct OutComeRequest {
    InnerGamePacketType type{};

    static constexpr auto fields = Fields(Field("type", &OutComeRequest::type));
};

}  // namespace ruvo
