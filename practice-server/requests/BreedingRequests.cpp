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

/// A creature of the player's own, or a partner that serves once.
const MPBaseRuvoStruct& FindParent(Account& me, const NullableText& uid, bool isPartner) {
    if (!isPartner) {
        const MPRuvoStruct& ruvo = me.GetRuvo(uid, RuvoStatus::kLocateUnknown);
        if (ruvo.maxLifePoint < 2) throw Refusal::NotNow;
        return ruvo;
    }
    const auto& partners = *me.profile.onceRuvos;
    const auto found = std::ranges::find(partners, uid, [](const auto& ruvo) { return ruvo->uid; });
    if (found == partners.end()) throw Refusal::NotYours;
    return **found;
}

/// In the client's order of attributes.
Shifts ClientShifts(const MPBaseRuvoStruct& ruvo) {
    const Shifts shifts = ShiftsOf(ruvo);
    Shifts sorted{};
    for (int32_t i = 0; i < std::ssize(sorted); ++i) {
        sorted[static_cast<std::size_t>(i)] =
            shifts[static_cast<std::size_t>(Def::ConvertToServerAttr(Def::RuvoAttributeType{i}))];
    }
    return sorted;
}

/// What an egg of a species gets from a parent. The player was shown the parent's grade, so it
/// stays that in another species, which has other limits.
int32_t FindInherited(const MPBaseRuvoStruct& parent, Def::RuvoAttributeType type,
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
    return {{Def::ConvertToServerAttr(fromLeft), FindInherited(left, fromLeft, species), 0},
            {Def::ConvertToServerAttr(fromRight), FindInherited(right, fromRight, species), 1}};
}

/// Locks need a parent who decides. They are for what that parent has, and for attributes that
/// neither parent passes on.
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
        throw Refusal::NotNow;
    }
}

/// The best grade of a species starts here.
int32_t GoldShift(int32_t largest) {
    const float grade = Service<StaticDataContainer>().GetGMSetting("UVGrade_4");
    return Ceil(static_cast<float>(largest) * grade);
}

/// Draws what is neither inherited nor locked. Skills never leave their species, since battles with
/// others may not come to an end.
void DrawValues(MPRuvoStruct& egg, const MPLastCoupleRecord& record) {
    const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[egg.id];
    Shifts shifts{};
    for (int32_t i = 0; i < std::ssize(shifts); ++i) {
        const int32_t largest = species.GetRankAttr(Def::ConvertToClientAttr(i));
        int32_t& shift = shifts[static_cast<std::size_t>(i)];
        shift = Chance(largest + 1);
        // The player was shown the best grade for a locked one.
        if (std::ranges::count(*record.keepUVs, i) > 0) {
            const int32_t gold = GoldShift(largest);
            shift = gold + Chance(largest - gold + 1);
        }
        for (const auto& inherited : *record.inheritUV) {
            if (inherited->type == i) shift = std::min(inherited->value, largest);
        }
    }
    SetShifts(egg, shifts);

    // At most one skill is missing, never the plain attack.
    egg.skillIDs = species.skillList;
    std::vector<int32_t> loose(species.skillList.begin() + 1, species.skillList.end());
    std::erase_if(loose,
                  [&](int32_t skill) { return std::ranges::count(*record.keepSkills, skill) > 0; });
    const int32_t drawn = Chance(2 * static_cast<int32_t>(species.skillList.size()));
    if (drawn < std::ssize(loose))
        std::erase(*egg.skillIDs, loose[static_cast<std::size_t>(drawn)]);
}

/// Locked attributes stay what they are when the others are drawn again.
void DrawAgain(MPRuvoStruct& egg, const MPLastCoupleRecord& record) {
    const Shifts before = ShiftsOf(egg);
    DrawValues(egg, record);
    Shifts shifts = ShiftsOf(egg);
    for (const int32_t kept : *record.keepUVs) {
        shifts[static_cast<std::size_t>(kept)] = before[static_cast<std::size_t>(kept)];
    }
    SetShifts(egg, shifts);
}

struct Parents {
    const MPBaseRuvoStruct &left, &right;
    /// Gives the egg its species, and decides about the locks.
    const MPBaseRuvoStruct& decider;
};

Parents FindParents(Account& me, const C2SCouple& request) {
    if (request.left == request.right) throw Refusal::NotNow;
    const MPBaseRuvoStruct& left = FindParent(me, request.left, request.coupleTypeL != 0);
    const MPBaseRuvoStruct& right = FindParent(me, request.right, request.coupleTypeR != 0);
    if (request.trend != 0 && request.trend != leftTrend && request.trend != rightTrend) {
        throw Refusal::NotNow;
    }
    const bool followsLeft = request.trend == 0 ? Chance(2) == 0 : request.trend == leftTrend;
    return {left, right, followsLeft ? left : right};
}

/// What the player has asked for, if the parents allow it.
MPLastCoupleRecord NewRecord(const Parents& parents, const C2SCouple& request) {
    MPLastCoupleRecord record;
    record.rerollCount = Def::rerolls;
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

/// Breeding takes a life point for good.
MPRuvoStruct Tire(MPRuvoStruct& parent) {
    parent.maxLifePoint -= 1;
    parent.lifePoint = std::min(parent.lifePoint, parent.maxLifePoint);
    parent.lastCoupingTime = Now();
    return parent;
}

/// For missions and contests.
void CountEgg(Client& client) {
    Account& me = client.ChangeMe();
    AdvanceQuests(client.server, me, QuestType::couple, 1);
    ScorePoint(me, Def::SPRankingType::Couple);
}

void Breed(Client& client, const C2SCouple& request) {
    Account& me = client.ChangeMe();
    const Parents parents = FindParents(me, request);
    MPLastCoupleRecord record = NewRecord(parents, request);
    if (!me.HasRoomFor(Def::InventoryType::Ruvo)) throw Refusal::NoRoom;
    const Price price = PriceOf(record);
    me.Pay(price);

    MPRuvoStruct egg = MakeRuvo(parents.decider.id, *me.profile.alias, RuvoStatus::kLocateEgg);
    record.ruvoUID = egg.uid;
    DrawValues(egg, record);
    MPCoupleStruct answer{me.profile.money, me.profile.gems, {{}}, egg, {{}}};
    for (const auto& [id, amount] : price.items) {
        if (amount > 0) answer.items->push_back(me.Held({id, 0, {}, {}}));
    }
    std::vector<MPRuvoStruct> tired;
    for (const auto& [uid, isPartner] : {std::pair(*request.left, request.coupleTypeL != 0),
                                         std::pair(*request.right, request.coupleTypeR != 0)}) {
        if (isPartner) {
            answer.removeCouple->push_back(uid);
            me.Remove(uid);
        } else {
            tired.push_back(Tire(me.GetRuvo(uid)));
        }
    }
    me.profile.ruvos->push_back(egg);
    me.profile.lastCoupleRecord = record;

    ShowRuvos(client.server, me, tired);
    client.Send(kPetCoupleResponse, answer);
    CountEgg(client);
}

MPLastCoupleRecord& FindRecord(Account& me, const NullableText& uid) {
    auto& record = me.profile.lastCoupleRecord;
    if (!record || record->ruvoUID != uid) throw Refusal::NotNow;
    return *record;
}

void Reveal(Client& client, const C2SCoupleViewAttribueRequest& request) {
    Account& me = client.ChangeMe();
    MPLastCoupleRecord& record = FindRecord(me, request.uid);
    MPRuvoStruct& egg = me.GetRuvo(request.uid);
    record.showDetail = true;
    egg.viewed = true;
    client.Send(kPetCoupleViewAttributeResponse);
    ShowRuvos(client.server, me, {egg});
}

void Reroll(Client& client, const C2SCoupleRegenerateAttributeRequest& request) {
    Account& me = client.ChangeMe();
    MPLastCoupleRecord& record = FindRecord(me, request.uid);
    MPRuvoStruct& egg = me.GetRuvo(request.uid, RuvoStatus::kLocateEgg);
    const auto gems = CoupleCostCalculator::GetRerollCostGem(
        record.trend != 0, static_cast<int32_t>(record.keepSkills->size()),
        static_cast<int32_t>(record.keepUVs->size()));
    if (record.rerollCount < 1 || !gems) throw Refusal::NotNow;
    me.Pay({.gems = *gems});
    --record.rerollCount;
    DrawAgain(egg, record);
    client.Send(kPetReGenerateAttributeResponse, MPRerollStruct{me.profile.money, me.profile.gems});
    ShowRuvos(client.server, me, {egg});
}

void Confirm(Client& client, const C2SCoupleAttributeConfirmRequest& request) {
    Account& me = client.ChangeMe();
    FindRecord(me, request.uid);
    me.profile.lastCoupleRecord.reset();
    client.Send(kPetAttributeConfirmResponse);
}

/// The tutorial's parents exist only in its pictures. The player keeps their egg.
void FinishTutorial(Client& client, const C2SPetAdvCoupleTutorialRequest& request) {
    enum Tutorial { breeding = 2, reroll = 3 };
    Account& me = client.ChangeMe();
    auto& finished = *me.profile.finishPopupTutorial;
    if (request.id != breeding && request.id != reroll) throw Refusal::NotNow;
    if (std::ranges::count(finished, request.id) > 0) throw Refusal::NotNow;
    MPCouplePopupTutorialStruct answer{{{}}, {}, {{request.id}}};
    if (request.id == breeding) {
        const auto& data = Service<StaticDataContainer>();
        const auto parent = [&](std::string_view setting) {
            const auto reward = MakeReward(Truncate(data.GetGMSetting(setting)), *me.profile.alias);
            return reward.empty() ? std::nullopt : reward.front().eggData2;
        };
        const auto left = parent("TutorialCoupleRuvoL"), right = parent("TutorialCoupleRuvoR");
        if (!left || !right) throw Refusal::NotNow;
        const auto inherited = Inherit(*left, *right, left->id);
        MPLastCoupleRecord record;
        record.rerollCount = Def::rerolls;
        record.inheritUV = {{inherited.begin(), inherited.end()}};
        record.keepSkills.emplace();
        record.keepUVs.emplace();
        answer.son = MakeRuvo(left->id, *me.profile.alias, RuvoStatus::kLocateEgg);
        record.ruvoUID = answer.son->uid;
        DrawValues(*answer.son, record);
        me.profile.ruvos->push_back(answer.son);
        me.profile.lastCoupleRecord = record;
    }
    finished.push_back(request.id);
    client.Send(kPetAdvCoupleTutorialResponse, answer);
    if (answer.son) CountEgg(client);
}

}  // namespace

std::span<const RequestRow> BreedingRows() {
    static constexpr RequestRow rows[] = {
        rowOf<Breed>, rowOf<Reveal>, rowOf<Reroll>, rowOf<Confirm>, rowOf<FinishTutorial>,
    };
    return rows;
}

}  // namespace ruvo::practice
