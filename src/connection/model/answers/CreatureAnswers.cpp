#include "connection/model/answers/CreatureAnswers.h"

#include "connection/model/answers/NetBSONParser.h"

namespace ruvo {

using namespace NetBSONParser;

S2CTransferPetResponse S2CTransferPetResponse::Parse(const MPPetStatusUpdate& record) {
    S2CTransferPetResponse response;
    if (record.ruvosStruct) response.ruvos.push_back(ParseRuvo(*record.ruvosStruct));
    return response;
}

S2CRuvoLevelResponse S2CRuvoLevelResponse::Parse(const MPRuvoLevelUpStruct& record) {
    return {record.money, OrEmpty(record.ruvoid), record.exp};
}

S2CRuvoCoupleResponse S2CRuvoCoupleResponse::Parse(const MPCoupleStruct& record) {
    return {ParseRuvo(Require(record.egg)), record.money, record.gems,
            ToStrings(record.removeCouple), ParseAll(record.items, ParseItem)};
}

S2CRuvoStatusUpdateResponse S2CRuvoStatusUpdateResponse::Parse(
    const MPRuvoStatusUpdateStruct& record) {
    return {ParseAll(record.data, ParseRuvo)};
}

S2CRuvoSellResponse S2CRuvoSellResponse::Parse(const MPRuvoSellStruct& record) {
    return {record.money, ToStrings(record.ruvoids)};
}

S2CHatchBoostResponse S2CHatchBoostResponse::Parse(const MPRuvoHatchBoostStruct& record) {
    return {ParseRuvo(Require(record.egg)), record.gems};
}

S2CPetAdvCoupleTutorialResponse S2CPetAdvCoupleTutorialResponse::Parse(
    const MPCouplePopupTutorialStruct& record) {
    S2CPetAdvCoupleTutorialResponse response{ParseAll(record.ruvos, ParseRuvo),
                                             OrEmpty(record.advTutorialSteps)};
    if (record.offspring) response.ruvoList.push_back(ParseRuvo(*record.offspring));
    return response;
}

}  // namespace ruvo
