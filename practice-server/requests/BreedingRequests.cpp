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
        if (ruvo.maxLifePoint < 2) throw RequestError::NotNow;
        return ruvo;
    }
    const auto& partners = *me.profile.onceRuvos;
    const auto found = std::ranges::find(partners, uid, [](const auto& ruvo) { return ruvo->uid; });
    if (found == partners.end()) throw RequestError::NotYours;
    return **found;
}

/// Returns the bonuses in the client's attribute order.
Shifts ClientShifts(const MPBaseRuvoStruct& ruvo) {
    const Shifts shifts = ShiftsOf(ruvo);
    Shifts sorted{};
    for (int32_t i = 0; i < std::ssize(sorted); ++i) {
        sorted[static_cast<std::size_t>(i)] =
            shifts[static_cast<std::size_t>(Def::ConvertToServerAttr(Def::RuvoAttributeType{i}))];
    }
    return sorted;
}

/// Returns the bonus that an egg inherits from a parent. The player was shown the parent's grade,
/// so the egg gets the same grade even if its species has other limits.
int32_t InheritedShift(const MPBaseRuvoStruct& parent, Def::RuvoAttributeType type,
                       int32_t species) {
    const auto& data = Service<StaticDataContainer>().GetRuvoData();
    const int32_t largest = data[species].GetRankAttr(type);
    const auto attribute = static_cast<std::size_t>(Def::ConvertToServerAttr(type));
    int32_t shift = ShiftsOf(parent)[attribute];
    const auto grade = Def::GetAttributeCrownLv(shift, data[parent.id].GetRankAttr(type));
    shift = std::min(shift, largest);
    while (shift < largest && Def::GetAttributeCrownLv(shift, largest) < grade) ++shift;
    while (shift > 0 && Def::GetAttributeCrownLv(shift, largest) > grade) --shift;
    return shift;
}

std::vector<MPLastCoupleRecordInheritUV> Inherit(const MPBaseRuvoStruct& left,
                                                 const MPBaseRuvoStruct& right, int32_t species) {
    const auto [fromLeft, fromRight] =
        Def::FindInheritedAttributes(ClientShifts(left), ClientShifts(right));
    return {{Def::ConvertToServerAttr(fromLeft), InheritedShift(left, fromLeft, species), 0},
            {Def::ConvertToServerAttr(fromRight), InheritedShift(right, fromRight, species), 1}};
}

/// Throws a `RequestError` if the requested locks are invalid. Locks require a preferred parent.
/// Players can lock that parent's skills, and attributes that aren't inherited.
void CheckLocks(const MPLastCoupleRecord& record, const MPBaseRuvoStruct& decider) {
    const auto& skills = *record.keepSkills;
    const auto& attributes = *record.keepUVs;
    const auto isInherited = [&](int32_t attribute) {
        return std::ranges::any_of(*record.inheritUV,
                                   [&](const auto& entry) { return entry->type == attribute; });
    };
    const auto cannotKeep = [&](int32_t attribute) {
        return attribute < 0 || attribute >= 5 || isInherited(attribute);
    };
    const auto hasNot = [&](int32_t skill) {
        return std::ranges::count(*decider.skillIDs, skill) == 0;
    };
    const auto hasTwice = [](const std::vector<int32_t>& list) {
        return std::set(list.begin(), list.end()).size() < list.size();
    };
    if ((record.trend == 0 && !(skills.empty() && attributes.empty())) || hasTwice(skills) ||
        hasTwice(attributes) || std::ranges::any_of(skills, hasNot) ||
        std::ranges::any_of(attributes, cannotKeep)) {
        throw RequestError::NotNow;
    }
}

/// Returns the smallest bonus with the best grade.
int32_t MinGoldShift(int32_t largest) {
    const float grade = Service<StaticDataContainer>().GetGMSetting("UVGrade_4");
    return Ceil(static_cast<float>(largest) * grade);
}

/// Sets the egg's attributes and skills at random, except for those that are inherited or locked.
/// The skills always belong to the egg's own species, because battles with other combinations might
/// never end.
void RollAttributes(MPRuvoStruct& egg, const MPLastCoupleRecord& record) {
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[egg.id];
    Shifts shifts{};
    for (int32_t i = 0; i < std::ssize(shifts); ++i) {
        const int32_t largest = species.GetRankAttr(Def::ConvertToClientAttr(i));
        int32_t& shift = shifts[static_cast<std::size_t>(i)];
        shift = RandomInt(largest + 1);
        // Locked attributes get the best grade, as shown to the player.
        if (std::ranges::count(*record.keepUVs, i) > 0) {
            const int32_t gold = MinGoldShift(largest);
            shift = gold + RandomInt(largest - gold + 1);
        }
        for (const auto& inherited : *record.inheritUV) {
            if (inherited->type == i) shift = std::min(inherited->value, largest);
        }
    }
    SetShifts(egg, shifts);

    // One skill may be missing, but never the basic attack.
    egg.skillIDs = species.skillList;
    std::vector<int32_t> loose(species.skillList.begin() + 1, species.skillList.end());
    std::erase_if(loose,
                  [&](int32_t skill) { return std::ranges::count(*record.keepSkills, skill) > 0; });
    const int32_t drawn = RandomInt(2 * static_cast<int32_t>(species.skillList.size()));
    if (drawn < std::ssize(loose))
        std::erase(*egg.skillIDs, loose[static_cast<std::size_t>(drawn)]);
}

/// Like `RollAttributes`, but keeps the current values of locked attributes.
void RerollAttributes(MPRuvoStruct& egg, const MPLastCoupleRecord& record) {
    const Shifts before = ShiftsOf(egg);
    RollAttributes(egg, record);
    Shifts shifts = ShiftsOf(egg);
    for (const int32_t kept : *record.keepUVs) {
        shifts[static_cast<std::size_t>(kept)] = before[static_cast<std::size_t>(kept)];
    }
    SetShifts(egg, shifts);
}

struct Parents {
    const MPBaseRuvoStruct &left, &right;
    /// The parent that determines the egg's species and which skills can be locked.
    const MPBaseRuvoStruct& decider;
};

Parents GetParents(Account& me, const C2SCouple& request) {
    if (request.left == request.right) throw RequestError::NotNow;
    const MPBaseRuvoStruct& left = GetParent(me, request.left, request.coupleTypeL != 0);
    const MPBaseRuvoStruct& right = GetParent(me, request.right, request.coupleTypeR != 0);
    if (request.trend != 0 && request.trend != leftTrend && request.trend != rightTrend) {
        throw RequestError::NotNow;
    }
    const bool followsLeft = request.trend == 0 ? RandomInt(2) == 0 : request.trend == leftTrend;
    return {left, right, followsLeft ? left : right};
}

/// Creates the record for a breeding request. Throws a `RequestError` if the parents don't permit
/// it.
MPLastCoupleRecord NewRecord(const Parents& parents, const C2SCouple& request) {
    MPLastCoupleRecord record;
    record.rerollCount = Def::maxRerolls;
    record.trend = request.trend;
    record.keepSkills = request.keepSkillids.value_or(std::vector<int32_t>());
    record.keepUVs = request.keepUVs.value_or(std::vector<int32_t>());
    const auto inherited = Inherit(parents.left, parents.right, parents.decider.id);
    record.inheritUV = {{inherited.begin(), inherited.end()}};
    CheckLocks(record, parents.decider);
    return record;
}

Price PriceOf(const MPLastCoupleRecord& record) {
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
    parent.lastCoupingTime = Now();
    return parent;
}

/// Counts a new egg for quests and contests.
void CountEgg(Client& client) {
    Account& me = client.MutableMe();
    AdvanceQuests(client.server, me, QuestType::couple, 1);
    AddContestPoint(me, Def::SPRankingType::Couple);
}

void Breed(Client& client, const C2SCouple& request) {
    Account& me = client.MutableMe();
    const Parents parents = GetParents(me, request);
    MPLastCoupleRecord record = NewRecord(parents, request);
    if (!me.HasRoomFor(Def::InventoryType::Ruvo)) throw RequestError::NoRoom;
    const Price price = PriceOf(record);
    me.Pay(price);

    MPRuvoStruct egg = MakeRuvo(parents.decider.id, *me.profile.alias, RuvoStatus::kLocateEgg);
    record.ruvoUID = egg.uid;
    RollAttributes(egg, record);
    MPCoupleStruct response{me.profile.money, me.profile.gems, {{}}, egg, {{}}};
    for (const auto& [id, amount] : price.items) {
        if (amount > 0) response.items->push_back(me.WithTotalQuantity({id, 0, {}, {}}));
    }
    std::vector<MPRuvoStruct> tired;
    for (const auto& [uid, isPartner] : {std::pair(*request.left, request.coupleTypeL != 0),
                                         std::pair(*request.right, request.coupleTypeR != 0)}) {
        if (isPartner) {
            response.removeCouple->push_back(uid);
            me.Remove(uid);
        } else {
            tired.push_back(UseLifePoint(me.GetRuvo(uid)));
        }
    }
    me.profile.ruvos->push_back(egg);
    me.profile.lastCoupleRecord = record;

    SendRuvos(client.server, me, tired);
    client.Send(kPetCoupleResponse, response);
    CountEgg(client);
}

MPLastCoupleRecord& GetBreedingRecord(Account& me, const NullableText& uid) {
    auto& record = me.profile.lastCoupleRecord;
    if (!record || record->ruvoUID != uid) throw RequestError::NotNow;
    return *record;
}

void Reveal(Client& client, const C2SCoupleViewAttribueRequest& request) {
    Account& me = client.MutableMe();
    MPLastCoupleRecord& record = GetBreedingRecord(me, request.uid);
    MPRuvoStruct& egg = me.GetRuvo(request.uid);
    record.showDetail = true;
    egg.viewed = true;
    client.Send(kPetCoupleViewAttributeResponse);
    SendRuvos(client.server, me, {egg});
}

void Reroll(Client& client, const C2SCoupleRegenerateAttributeRequest& request) {
    Account& me = client.MutableMe();
    MPLastCoupleRecord& record = GetBreedingRecord(me, request.uid);
    MPRuvoStruct& egg = me.GetRuvo(request.uid, RuvoStatus::kLocateEgg);
    const auto gems = CoupleCostCalculator::GetRerollCostGem(
        record.trend != 0, static_cast<int32_t>(record.keepSkills->size()),
        static_cast<int32_t>(record.keepUVs->size()));
    if (record.rerollCount < 1 || !gems) throw RequestError::NotNow;
    me.Pay({.gems = *gems});
    --record.rerollCount;
    RerollAttributes(egg, record);
    client.Send(kPetReGenerateAttributeResponse, MPRerollStruct{me.profile.money, me.profile.gems});
    SendRuvos(client.server, me, {egg});
}

void Confirm(Client& client, const C2SCoupleAttributeConfirmRequest& request) {
    Account& me = client.MutableMe();
    GetBreedingRecord(me, request.uid);
    me.profile.lastCoupleRecord.reset();
    client.Send(kPetAttributeConfirmResponse);
}

/// Finishes a breeding lesson. The parents exist only on the client, but the player keeps the egg.
void FinishTutorial(Client& client, const C2SPetAdvCoupleTutorialRequest& request) {
    enum Tutorial { breeding = 2, reroll = 3 };
    Account& me = client.MutableMe();
    auto& finished = *me.profile.finishPopupTutorial;
    if (request.id != breeding && request.id != reroll) throw RequestError::NotNow;
    if (std::ranges::count(finished, request.id) > 0) throw RequestError::NotNow;
    MPCouplePopupTutorialStruct response{{{}}, {}, {{request.id}}};
    if (request.id == breeding) {
        const auto& data = Service<StaticDataContainer>();
        const auto parent = [&](std::string_view setting) {
            const auto reward = MakeReward(Truncate(data.GetGMSetting(setting)), *me.profile.alias);
            return reward.empty() ? std::nullopt : reward.front().eggData2;
        };
        const auto left = parent("TutorialCoupleRuvoL"), right = parent("TutorialCoupleRuvoR");
        if (!left || !right) throw RequestError::NotNow;
        const auto inherited = Inherit(*left, *right, left->id);
        MPLastCoupleRecord record;
        record.rerollCount = Def::maxRerolls;
        record.inheritUV = {{inherited.begin(), inherited.end()}};
        record.keepSkills.emplace();
        record.keepUVs.emplace();
        response.son = MakeRuvo(left->id, *me.profile.alias, RuvoStatus::kLocateEgg);
        record.ruvoUID = response.son->uid;
        RollAttributes(*response.son, record);
        me.profile.ruvos->push_back(response.son);
        me.profile.lastCoupleRecord = record;
    }
    finished.push_back(request.id);
    client.Send(kPetAdvCoupleTutorialResponse, response);
    if (response.son) CountEgg(client);
}

}  // namespace

std::span<const RequestHandler> BreedingHandlers() {
    static constexpr RequestHandler handlers[] = {
        handlerFor<Breed>,   handlerFor<Reveal>,         handlerFor<Reroll>,
        handlerFor<Confirm>, handlerFor<FinishTutorial>,
    };
    return handlers;
}

}  // namespace ruvo::practice
