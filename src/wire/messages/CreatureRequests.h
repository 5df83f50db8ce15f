#pragma once

#include "definitions/def/Creatures.h"
#include "wire/messages/InnerGamePacketType.h"
#include "wire/messages/OutComeRequest.h"

/// Network requests for creatures, eggs and breeding.
namespace ruvo {

struct C2SRuvoLevelUp : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetLevelUP;

    int32_t money = 0;
    NullableText ruvoid;

    static C2SRuvoLevelUp Build(int32_t money, const std::string& ruvoid) {
        return {{TYPE}, money, ruvoid};
    }

    static constexpr auto fields =
        Fields(Field("money", &C2SRuvoLevelUp::money), Field("ruvoid", &C2SRuvoLevelUp::ruvoid),
               OutComeRequest::fields);
};

struct C2SCouple : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetCouple;

    NullableText left, right;
    /// The type of each parent: 0 for one of the player's creatures, 1 for a one-time partner.
    int32_t coupleTypeR = 0, coupleTypeL = 0;
    /// The parent that the egg takes after: -50 for the left parent, 50 for the right parent, 0 for
    /// neither.
    int32_t trend = 0;
    NullableList<int32_t> keepSkillids;
    /// The attributes to pass on, as server attribute IDs (see `Def::ConvertToServerAttr`).
    NullableList<int32_t> keepUVs;

    static C2SCouple Build(const std::string& left, int32_t coupleTypeL, const std::string& right,
                           int32_t coupleTypeR, int32_t trend,
                           const std::vector<int32_t>& keepSkillids,
                           const std::vector<int32_t>& keepUVs) {
        return {{TYPE}, left, right, coupleTypeR, coupleTypeL, trend, keepSkillids, keepUVs};
    }

    static constexpr auto fields =
        Fields(Field("left", &C2SCouple::left), Field("right", &C2SCouple::right),
               Field("coupleTypeR", &C2SCouple::coupleTypeR),
               Field("coupleTypeL", &C2SCouple::coupleTypeL), Field("trend", &C2SCouple::trend),
               Field("keepSkill", &C2SCouple::keepSkillids), Field("keepUV", &C2SCouple::keepUVs),
               OutComeRequest::fields);
};

/// A request to move a hatched creature out of its nest.
struct C2SRuvoStatusUpdate : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetStatusUpdate;

    NullableText ruvoid;

    static C2SRuvoStatusUpdate Build(const std::string& ruvoid) { return {{TYPE}, ruvoid}; }

    const NullableText& TargetId() const { return ruvoid; }

    static constexpr auto fields =
        Fields(Field("ruvoid", &C2SRuvoStatusUpdate::ruvoid), OutComeRequest::fields);
};

struct C2SRuvoSellRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetSell;

    NullableList<NullableText> ruvoids;

    static C2SRuvoSellRequest Build(const std::vector<NullableText>& ruvoids) {
        return {{TYPE}, ruvoids};
    }

    static constexpr auto fields =
        Fields(Field("ruvoids", &C2SRuvoSellRequest::ruvoids), OutComeRequest::fields);
};

struct C2SHatchEgg : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetHatch;

    NullableText ruvoid;
    Def::HatchNestType nest{};

    static C2SHatchEgg Build(const std::string& ruvoid, Def::HatchNestType nest) {
        return {{TYPE}, ruvoid, nest};
    }

    const NullableText& TargetId() const { return ruvoid; }

    static constexpr auto fields =
        Fields(Field("ruvoid", &C2SHatchEgg::ruvoid), Field("nesttype", &C2SHatchEgg::nest),
               OutComeRequest::fields);
};

struct C2SHatchBoost : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kHatchBoost;

    NullableText ruvoid;
    Def::HatchBoostType boosttype{};

    static C2SHatchBoost Build(const std::string& ruvoid, Def::HatchBoostType boosttype) {
        return {{TYPE}, ruvoid, boosttype};
    }

    static constexpr auto fields =
        Fields(Field("ruvoid", &C2SHatchBoost::ruvoid),
               Field("boosttype", &C2SHatchBoost::boosttype), OutComeRequest::fields);
};

/// A request to shorten a captured creature's time in prison.
struct C2SRedeuceKidnapRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kReduceKidnapTime;

    NullableText ruvoid;
    /// The payment method: 1 for gems, 0 for a video ad.
    int32_t mode = 0;

    static C2SRedeuceKidnapRequest Build(const std::string& ruvoid, int32_t mode) {
        return {{TYPE}, ruvoid, mode};
    }

    static constexpr auto fields =
        Fields(Field("ruvoid", &C2SRedeuceKidnapRequest::ruvoid),
               Field("mode", &C2SRedeuceKidnapRequest::mode), OutComeRequest::fields);
};

struct C2SCoupleViewAttribueRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetCoupleViewAttribue;

    NullableText uid;

    static C2SCoupleViewAttribueRequest Build(const std::string& uid) { return {{TYPE}, uid}; }

    static constexpr auto fields =
        Fields(Field("uid", &C2SCoupleViewAttribueRequest::uid), OutComeRequest::fields);
};

struct C2SCoupleRegenerateAttributeRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetReGenerateAttribute;

    NullableText uid;

    static C2SCoupleRegenerateAttributeRequest Build(const std::string& uid) {
        return {{TYPE}, uid};
    }

    static constexpr auto fields =
        Fields(Field("uid", &C2SCoupleRegenerateAttributeRequest::uid), OutComeRequest::fields);
};

struct C2SCoupleAttributeConfirmRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetAttributeConfirm;

    NullableText uid;

    static C2SCoupleAttributeConfirmRequest Build(const std::string& uid) { return {{TYPE}, uid}; }

    static constexpr auto fields =
        Fields(Field("uid", &C2SCoupleAttributeConfirmRequest::uid), OutComeRequest::fields);
};

struct C2SPetUsePotionRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetUseLpPotion;

    NullableText ruvoid;
    int32_t itemid = 0;

    static C2SPetUsePotionRequest Build(const std::string& ruvoid, int32_t itemid) {
        return {{TYPE}, ruvoid, itemid};
    }

    static constexpr auto fields =
        Fields(Field("ruvoid", &C2SPetUsePotionRequest::ruvoid),
               Field("itemid", &C2SPetUsePotionRequest::itemid), OutComeRequest::fields);
};

/// A request to mark a breeding tutorial as completed.
struct C2SPetAdvCoupleTutorialRequest : OutComeRequest {
    static constexpr auto TYPE = InnerGamePacketType::kPetAdvCoupleTutorialRequest;

    /// The completed tutorial: 2 for breeding, 3 for rerolls.
    int32_t id = 0;

    static C2SPetAdvCoupleTutorialRequest Build(int32_t id) { return {{TYPE}, id}; }

    static constexpr auto fields =
        Fields(Field("advId", &C2SPetAdvCoupleTutorialRequest::id), OutComeRequest::fields);
};

using CreatureRequests =
    WireTypes<C2SRuvoLevelUp, C2SCouple, C2SRuvoStatusUpdate, C2SRuvoSellRequest, C2SHatchEgg,
              C2SHatchBoost, C2SRedeuceKidnapRequest, C2SCoupleViewAttribueRequest,
              C2SCoupleRegenerateAttributeRequest, C2SCoupleAttributeConfirmRequest,
              C2SPetUsePotionRequest, C2SPetAdvCoupleTutorialRequest>;

}  // namespace ruvo
