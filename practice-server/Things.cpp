#include "practice-server/Things.h"

#include <algorithm>
#include <random>

#include "core/DateTimeHelper.h"
#include "definitions/rows/Creatures.h"
#include "host/time/Clock.h"

namespace ruvo::practice {

namespace {

std::mt19937& Engine() {
    static thread_local std::mt19937 engine(std::random_device{}());
    return engine;
}

TimeSpan TimeSinceStart() {
    return {Service<host::Clock>().RealTicks()};
}

/// The computer is asked for its date only once.
struct Start {
    const DateTime date = Service<host::Clock>().UtcNow() + TimeSpan{-TimeSinceStart().ticks};
};

constexpr int32_t MPBaseRuvoStruct::* shiftMembers[] = {
    &MPBaseRuvoStruct::uvhp, &MPBaseRuvoStruct::uvattack, &MPBaseRuvoStruct::uvdefense,
    &MPBaseRuvoStruct::uvabilityAttack, &MPBaseRuvoStruct::uvabilityDefense};

}  // namespace

std::string RandomId(std::size_t length) {
    constexpr std::string_view letters = "23456789abcdefghijkmnpqrstuvwxyz";
    std::random_device random;
    std::string id;
    while (id.size() < length) id += letters[random() % letters.size()];
    return id;
}

std::string NewThingId() {
    return RandomId(16);
}

int64_t Now() {
    return DateTimeHelper::ToUnixTime(Service<Start>().date + TimeSinceStart());
}

int32_t Chance(int32_t count) {
    return std::uniform_int_distribution<int32_t>(0, count - 1)(Engine());
}

bool Happens(float rate) {
    return std::uniform_real_distribution<float>(0, 1)(Engine()) < rate;
}

MPRuvoStruct MakeRuvo(int32_t species, const std::string& owner, RuvoStatus status) {
    constexpr int32_t lifePoints = 10;
    MPRuvoStruct ruvo;
    ruvo.uid = NewThingId();
    ruvo.id = species;
    ruvo.skillIDs = Service<StaticDataContainer>().GetRuvoData()[species].skillList;
    ruvo.firstOwnerAlias = owner;
    ruvo.createDateTime = Now();
    ruvo.lastStatus = status;
    ruvo.lifePoint = ruvo.maxLifePoint = lifePoints;
    return ruvo;
}

MPRuvoSnapshot MakeSnapshot(const MPRuvoStruct& of) {
    MPRuvoSnapshot snapshot;
    static_cast<MPBaseRuvoStruct&>(snapshot) = of;
    snapshot.uid = NewThingId();
    return snapshot;
}

Shifts ShiftsOf(const MPBaseRuvoStruct& ruvo) {
    Shifts shifts{};
    for (std::size_t i = 0; i < shifts.size(); ++i) shifts[i] = ruvo.*shiftMembers[i];
    return shifts;
}

void SetShifts(MPBaseRuvoStruct& ruvo, const Shifts& shifts) {
    for (std::size_t i = 0; i < shifts.size(); ++i) ruvo.*shiftMembers[i] = shifts[i];
}

MPItemInstance MakeItem(int32_t itemId, int32_t amount, const std::string& owner) {
    MPItemInstance item{itemId, amount, {}, {}};
    const auto& data = Service<StaticDataContainer>();
    const ItemData& row = data.GetItemData()[itemId];
    switch (row.category) {
        case Def::ItemCategory::Egg:
            // Its row says how good it is, not what will hatch.
            item.eggData2 =
                MakeRuvo(1 + Chance(data.GetRuvoData().Count() - 1), owner, RuvoStatus::kLocateEgg);
            break;
        case Def::ItemCategory::Ruvo:
            item.eggData2 = MakeRuvo(row.refId, owner, RuvoStatus::kLocateUnknown);
            break;
        case Def::ItemCategory::RuvoSnapshot:
            item.eggData = MakeSnapshot(MakeRuvo(row.refId, owner, RuvoStatus::kLocateUnknown));
            break;
        default:
            break;
    }
    return item;
}

MPItemInstance MakeReward(int32_t rewardId, const std::string& owner) {
    const RewardData& row = Service<StaticDataContainer>().Rewards()[rewardId];
    MPItemInstance item = MakeItem(row.items.id, row.items.amount, owner);
    if (!item.eggData2) return item;
    const RuvoStatus status = item.eggData2->lastStatus;
    MPRuvoStruct& ruvo = item.eggData2.emplace(MakeRuvo(row.items.refId, owner, status));
    Shifts shifts{};
    std::copy_n(row.uv.begin(), std::min(row.uv.size(), shifts.size()), shifts.begin());
    SetShifts(ruvo, shifts);
    if (!row.skillIds.empty()) ruvo.skillIDs = row.skillIds;
    if (row.maxLP > 0) ruvo.lifePoint = ruvo.maxLifePoint = row.maxLP;
    return item;
}

}  // namespace ruvo::practice
