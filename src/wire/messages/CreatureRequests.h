#pragma once

#include "definitions/def/Creatures.h"
#include "wire/messages/OutComeRequest.h"

/// What the client asks for its creatures and eggs.
namespace ruvo {

struct C2SCouple : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetCouple;

    NullableText left, right;
    /// 0 for an own creature, 1 for a partner that is used up.
    int32_t coupleTypeR = 0, coupleTypeL = 0;
    /// -50 leans to the left parent, 50 to the right one.
    int32_t trend = 0;
    NullableList<int32_t> keepSkillids;
    /// In the server's order of attributes.
    NullableList<int32_t> keepUVs;

    static C2SCouple Build(std::string left, int32_t coupleTypeL, std::string right,
                           int32_t coupleTypeR, int32_t trend, std::vector<int32_t> skillids,
                           std::vector<int32_t> uvs) {
        return {{TYPE}, left, right, coupleTypeR, coupleTypeL, trend, skillids, uvs};
    }

    static constexpr auto fields =
        Fields(Field("left", &C2SCouple::left), Field("right", &C2SCouple::right),
               Field("coupleTypeR", &C2SCouple::coupleTypeR),
               Field("coupleTypeL", &C2SCouple::coupleTypeL), Field("trend", &C2SCouple::trend),
               Field("keepSkill", &C2SCouple::keepSkillids), Field("keepUV", &C2SCouple::keepUVs),
               OutComeRequest::fields);
};

using CreatureRequests = WireTypes<C2SCouple>;

}  // namespace ruvo
