#include <algorithm>
#include <set>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/CoupleCostCalculator.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "practice-server/requests/Requests.h"
#include "wire/messages/CreatureRequests.h"

namespace ruvo::practice {

using enum InnerGamePacketType;

namespace {

constexpr int32_t leftTrend = -50, rightTrend = 50;

/// Returns one of the player's creatures or single-use breeding partners. Throws a `RequestError`
/// if it can't breed.
const MPBaseRuvoStruct& GetParent(Account& me, const NullableText& uid, bool isPartner) {
    if (!isPartner) {
        const MPRuvoStruct& ruvo = me.GetRuvo(uid, RuvoStatus::kLocateUnknown);
        if (ruvo.maxLifePoint < 2) throw RequestError::InvalidState;
        return ruvo;
    }
    const auto& partners = *me.profile.onceRuvos;
    const auto found = std::ranges::find(partners, uid, [](const auto& ruvo) { return ruvo->uid; });
    if (found == partners.end()) throw RequestError::UnknownObject;
    return **found;
}

/// Returns the bonuses in the client's attribute order.
AttributeShifts GetClientShifts(const MPBaseRuvoStruct& ruvo) {
    const AttributeShifts shifts = GetAttributeShifts(ruvo);
    AttributeShifts clientShifts{};
    for (int32_t i = 0; i < std::ssize(clientShifts); ++i) {
        clientShifts[static_cast<std::size_t>(i)] =
            shifts[static_cast<std::size_t>(Def::ConvertToServerAttr(Def::RuvoAttributeType{i}))];
    }
    return clientShifts;
}

/// Returns the bonus that an egg inherits from a parent. The egg keeps the parent's grade, which
/// was shown to the player, even if its species has other limits.
int32_t GetInheritedShift(const MPBaseRuvoStruct& parent, Def::RuvoAttributeType type,
                          int32_t speciesId) {
    const auto& data = Service<StaticDataContainer>().GetRuvoData();
    const int32_t maxShift = data[speciesId].GetRankAttr(type);
    const auto attribute = static_cast<std::size_t>(Def::ConvertToServerAttr(type));
    int32_t shift = GetAttributeShifts(parent)[attribute];
    const auto grade = Def::GetAttributeCrownLv(shift, data[parent.id].GetRankAttr(type));
    shift = std::min(shift, maxShift);
    while (shift < maxShift && Def::GetAttributeCrownLv(shift, maxShift) < grade) ++shift;
    while (shift > 0 && Def::GetAttributeCrownLv(shift, maxShift) > grade) --shift;
    return shift;
}

std::vector<MPLastCoupleRecordInheritUV> GetInheritedAttributes(const MPBaseRuvoStruct& left,
                                                                const MPBaseRuvoStruct& right,
                                                                int32_t speciesId) {
    const auto [fromLeft, fromRight] =
        Def::FindInheritedAttributes(GetClientShifts(left), GetClientShifts(right));
    return {
        {Def::ConvertToServerAttr(fromLeft), GetInheritedShift(left, fromLeft, speciesId), 0},
        {Def::ConvertToServerAttr(fromRight), GetInheritedShift(right, fromRight, speciesId), 1}};
}

/// Throws a `RequestError` if the requested locks are invalid. Locks require a preferred parent.
/// Players can lock that parent's skills, and attributes that aren't inherited.
void CheckLocks(const MPLastCoupleRecord& record, const MPBaseRuvoStruct& dominantParent) {
    const auto& skills = *record.keepSkills;
    const auto& attributes = *record.keepUVs;
    const auto isInherited = [&](int32_t attribute) {
        return std::ranges::any_of(*record.inheritUV,
                                   [&](const auto& entry) { return entry->type == attribute; });
    };
    const auto cannotLock = [&](int32_t attribute) {
        return attribute < 0 || attribute >= 5 || isInherited(attribute);
    };
    const auto isMissing = [&](int32_t skill) {
        return std::ranges::count(*dominantParent.skillIds, skill) == 0;
    };
    const auto hasDuplicates = [](const std::vector<int32_t>& list) {
        return std::set(list.begin(), list.end()).size() < list.size();
    };
    if ((record.trend == 0 && !(skills.empty() && attributes.empty())) || hasDuplicates(skills) ||
        hasDuplicates(attributes) || std::ranges::any_of(skills, isMissing) ||
        std::ranges::any_of(attributes, cannotLock)) {
        throw RequestError::InvalidState;
    }
}

/// Returns the smallest bonus with the best grade.
int32_t GetMinGoldShift(int32_t maxShift) {
    const float grade = Service<StaticDataContainer>().GetGMSetting("UVGrade_4");
    return Ceil(static_cast<float>(maxShift) * grade);
}

/// Sets the egg's attributes and skills at random, except for inherited attributes and locked
/// skills. The skills always belong to the egg's own species, because battles with other
/// combinations might never end.
void RollAttributes(MPRuvoStruct& egg, const MPLastCoupleRecord& record) {
    const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[egg.id];
    AttributeShifts shifts{};
    for (int32_t i = 0; i < std::ssize(shifts); ++i) {
        const int32_t maxShift = speciesData.GetRankAttr(Def::ConvertToClientAttr(i));
        int32_t& shift = shifts[static_cast<std::size_t>(i)];
        shift = RandomInt(maxShift + 1);
        // Locked attributes get the best grade, as shown to the player.
        if (std::ranges::count(*record.keepUVs, i) > 0) {
            const int32_t minGoldShift = GetMinGoldShift(maxShift);
            shift = minGoldShift + RandomInt(maxShift - minGoldShift + 1);
        }
        for (const auto& inherited : *record.inheritUV) {
            if (inherited->type == i) shift = std::min(inherited->value, maxShift);
        }
    }
    SetAttributeShifts(egg, shifts);

    // One skill may be missing, but never the basic attack.
    egg.skillIds = speciesData.skillList;
    std::vector<int32_t> optionalSkills(speciesData.skillList.begin() + 1,
                                        speciesData.skillList.end());
    std::erase_if(optionalSkills,
                  [&](int32_t skill) { return std::ranges::count(*record.keepSkills, skill) > 0; });
    const int32_t roll = RandomInt(2 * static_cast<int32_t>(speciesData.skillList.size()));
    if (roll < std::ssize(optionalSkills))
        std::erase(*egg.skillIds, optionalSkills[static_cast<std::size_t>(roll)]);
}

/// Like `RollAttributes`, but keeps the current values of locked attributes.
void RerollAttributes(MPRuvoStruct& egg, const MPLastCoupleRecord& record) {
    const AttributeShifts oldShifts = GetAttributeShifts(egg);
    RollAttributes(egg, record);
    AttributeShifts shifts = GetAttributeShifts(egg);
    for (const int32_t kept : *record.keepUVs) {
        shifts[static_cast<std::size_t>(kept)] = oldShifts[static_cast<std::size_t>(kept)];
    }
    SetAttributeShifts(egg, shifts);
}

struct Parents {
    const MPBaseRuvoStruct &left, &right;
    /// The parent that determines the egg's species and which skills can be locked.
    const MPBaseRuvoStruct& dominantParent;
};

Parents GetParents(Account& me, const C2SCouple& request) {
    if (request.left == request.right) throw RequestError::InvalidState;
    const MPBaseRuvoStruct& left = GetParent(me, request.left, request.coupleTypeL != 0);
    const MPBaseRuvoStruct& right = GetParent(me, request.right, request.coupleTypeR != 0);
    if (request.trend != 0 && request.trend != leftTrend && request.trend != rightTrend) {
        throw RequestError::InvalidState;
    }
    const bool isLeftDominant = request.trend == 0 ? RandomInt(2) == 0 : request.trend == leftTrend;
    return {left, right, isLeftDominant ? left : right};
}

/// Creates the record for a breeding request. Throws a `RequestError` if the parents don't permit
/// it.
MPLastCoupleRecord MakeBreedingRecord(const Parents& parents, const C2SCouple& request) {
    MPLastCoupleRecord record;
    record.rerollCount = Def::maxRerolls;
    record.trend = request.trend;
    record.keepSkills = request.keepSkillids.value_or(std::vector<int32_t>());
    record.keepUVs = request.keepUVs.value_or(std::vector<int32_t>());
    const auto inherited =
        GetInheritedAttributes(parents.left, parents.right, parents.dominantParent.id);
    record.inheritUV = {{inherited.begin(), inherited.end()}};
    CheckLocks(record, parents.dominantParent);
    return record;
}

Price GetBreedingPrice(const MPLastCoupleRecord& record) {
    const auto skills = static_cast<int32_t>(record.keepSkills->size());
    const auto attributes = static_cast<int32_t>(record.keepUVs->size());
    const int32_t trend = record.trend != 0;
    return {CoupleCostCalculator::GetCoupleCostCoin(trend, skills, attributes),
            CoupleCostCalculator::GetCoupleCostGem(trend, skills, attributes),
            {{Def::SkillStone, skills}, {Def::DNAStone, trend}, {Def::AttrStone, attributes}}};
}

/// Permanently removes one life point from a parent.
MPRuvoStruct UseLifePoint(MPRuvoStruct& parent) {
    parent.maxLifePoint -= 1;
    parent.lifePoint = std::min(parent.lifePoint, parent.maxLifePoint);
    parent.lastBreedingTime = Now();
    return parent;
}

/// Counts a new egg for quests and contests.
void CountEgg(Client& client) {
    Account& me = client.GetMutableAccount();
    AdvanceQuests(client.server, me, QuestType::couple, 1);
    AddContestPoint(me, Def::SPRankingType::Couple);
}

void Breed(Client& client, const C2SCouple& request) {
    Account& me = client.GetMutableAccount();
    const Parents parents = GetParents(me, request);
    MPLastCoupleRecord record = MakeBreedingRecord(parents, request);
    if (!me.HasRoomFor(Def::InventoryType::Ruvo)) throw RequestError::CapacityReached;
    const Price price = GetBreedingPrice(record);
    me.Pay(price);

    MPRuvoStruct egg =
        MakeRuvo(parents.dominantParent.id, *me.profile.alias, RuvoStatus::kLocateEgg);
    record.ruvoUID = egg.uid;
    RollAttributes(egg, record);
    MPCoupleStruct response{me.profile.money, me.profile.gems, {{}}, egg, {{}}};
    for (const auto& [id, amount] : price.items) {
        if (amount > 0) response.items->push_back(me.WithTotalQuantity({id, 0, {}, {}}));
    }
    std::vector<MPRuvoStruct> usedParents;
    for (const auto& [uid, isPartner] : {std::pair(*request.left, request.coupleTypeL != 0),
                                         std::pair(*request.right, request.coupleTypeR != 0)}) {
        if (isPartner) {
            response.removeCouple->push_back(uid);
            me.Remove(uid);
        } else {
            usedParents.push_back(UseLifePoint(me.GetRuvo(uid)));
        }
    }
    me.profile.ruvos->push_back(egg);
    me.profile.lastCoupleRecord = record;

    SendRuvos(client.server, me, usedParents);
    client.Send(kPetCoupleResponse, response);
    CountEgg(client);
}

MPLastCoupleRecord& GetBreedingRecord(Account& me, const NullableText& uid) {
    auto& record = me.profile.lastCoupleRecord;
    if (!record || record->ruvoUID != uid) throw RequestError::InvalidState;
    return *record;
}

void RevealAttributes(Client& client, const C2SCoupleViewAttribueRequest& request) {
    Account& me = client.GetMutableAccount();
    MPLastCoupleRecord& record = GetBreedingRecord(me, request.uid);
    MPRuvoStruct& egg = me.GetRuvo(request.uid);
    record.showDetail = true;
    egg.viewed = true;
    client.Send(kPetCoupleViewAttributeResponse);
    SendRuvos(client.server, me, {egg});
}

void RerollEgg(Client& client, const C2SCoupleRegenerateAttributeRequest& request) {
    Account& me = client.GetMutableAccount();
    MPLastCoupleRecord& record = GetBreedingRecord(me, request.uid);
    MPRuvoStruct& egg = me.GetRuvo(request.uid, RuvoStatus::kLocateEgg);
    const auto gems = CoupleCostCalculator::GetRerollCostGem(
        record.trend != 0, static_cast<int32_t>(record.keepSkills->size()),
        static_cast<int32_t>(record.keepUVs->size()));
    if (record.rerollCount < 1 || !gems) throw RequestError::InvalidState;
    me.Pay({.gems = *gems});
    --record.rerollCount;
    RerollAttributes(egg, record);
    client.Send(kPetReGenerateAttributeResponse, MPRerollStruct{me.profile.money, me.profile.gems});
    SendRuvos(client.server, me, {egg});
}

void ConfirmEgg(Client& client, const C2SCoupleAttributeConfirmRequest& request) {
    Account& me = client.GetMutableAccount();
    GetBreedingRecord(me, request.uid);
    me.profile.lastCoupleRecord.reset();
    client.Send(kPetAttributeConfirmResponse);
}

/// Finishes a breeding lesson. The parents exist only on the client, but the player keeps the egg.
void FinishTutorial(Client& client, const C2SPetAdvCoupleTutorialRequest& request) {
    enum Tutorial { breeding = 2, reroll = 3 };
    Account& me = client.GetMutableAccount();
    auto& finishedTutorials = *me.profile.finishPopupTutorial;
    if (request.id != breeding && request.id != reroll) throw RequestError::InvalidState;
    if (std::ranges::count(finishedTutorials, request.id) > 0) throw RequestError::InvalidState;
    MPCouplePopupTutorialStruct response{{{}}, {}, {{request.id}}};
    if (request.id == breeding) {
        const auto& data = Service<StaticDataContainer>();
        const auto parent = [&](std::string_view setting) {
            const auto reward =
                MakeRewardItems(Truncate(data.GetGMSetting(setting)), *me.profile.alias);
            return reward.empty() ? std::nullopt : reward.front().eggData2;
        };
        const auto left = parent("TutorialCoupleRuvoL"), right = parent("TutorialCoupleRuvoR");
        if (!left || !right) throw RequestError::InvalidState;
        const auto inherited = GetInheritedAttributes(*left, *right, left->id);
        MPLastCoupleRecord record;
        record.rerollCount = Def::maxRerolls;
        record.inheritUV = {{inherited.begin(), inherited.end()}};
        record.keepSkills.emplace();
        record.keepUVs.emplace();
        response.offspring = MakeRuvo(left->id, *me.profile.alias, RuvoStatus::kLocateEgg);
        record.ruvoUID = response.offspring->uid;
        RollAttributes(*response.offspring, record);
        me.profile.ruvos->push_back(response.offspring);
        me.profile.lastCoupleRecord = record;
    }
    finishedTutorials.push_back(request.id);
    client.Send(kPetAdvCoupleTutorialResponse, response);
    if (response.offspring) CountEgg(client);
}

}  // namespace

std::span<const RequestHandler> BreedingHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<Breed>,      handlerFor<RevealAttributes>, handlerFor<RerollEgg>,
        handlerFor<ConfirmEgg>, handlerFor<FinishTutorial>,
    };
    return handlers;
}

}  // namespace ruvo::practice
