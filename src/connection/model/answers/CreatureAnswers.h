#pragma once

#include "creatures/model/Ruvo.h"
#include "player/model/ItemInstance.h"
#include "wire/records/ItemRecords.h"

/// Server responses for creatures, breeding and hatching. Money and gem values are the player's new
/// balances.
namespace ruvo {

struct S2CTransferPetResponse {
    RuvoList ruvos;
    static S2CTransferPetResponse Parse(const MPPetStatusUpdate& record);
};

struct S2CRuvoLevelResponse {
    int32_t money = 0;
    std::string ruvoid;
    int32_t exp = 0;
    static S2CRuvoLevelResponse Parse(const MPRuvoLevelUpStruct& record);
};

struct S2CRuvoCoupleResponse {
    std::shared_ptr<Ruvo> egg;
    int32_t money = 0, gems = 0;
    /// The UIDs of the single-use partners consumed by breeding. May contain empty strings.
    std::vector<std::string> removeCouple;
    ItemList items;
    static S2CRuvoCoupleResponse Parse(const MPCoupleStruct& record);
};

struct S2CRuvoStatusUpdateResponse {
    RuvoList ruvos;
    static S2CRuvoStatusUpdateResponse Parse(const MPRuvoStatusUpdateStruct& record);
};

struct S2CRuvoSellResponse {
    int32_t money = 0;
    std::vector<std::string> ruvoids;
    static S2CRuvoSellResponse Parse(const MPRuvoSellStruct& record);
};

struct S2CHatchBoostResponse {
    std::shared_ptr<Ruvo> egg;
    int32_t gems = 0;
    static S2CHatchBoostResponse Parse(const MPRuvoHatchBoostStruct& record);
};

struct S2CPetAdvCoupleTutorialResponse {
    /// The updated creatures. A new egg, if any, is the last entry.
    RuvoList ruvoList;
    std::vector<int32_t> popupCompleteTutorialId;
    static S2CPetAdvCoupleTutorialResponse Parse(const MPCouplePopupTutorialStruct& record);
};

}  // namespace ruvo
