#include "practice-server/Things.h"

#include <algorithm>
#include <limits>
#include <mutex>
#include <optional>
#include <random>

#include "base/Numbers.h"
#include "core/DateTimeHelper.h"
#include "definitions/Formulas.h"
#include "definitions/rows/Creatures.h"
#include "host/time/Clock.h"

namespace ruvo::practice {

namespace {

/// The computer's own chance, until there is a seed.
class Lots {
public:
    using result_type = uint32_t;
    static constexpr result_type min() { return 0; }
    static constexpr result_type max() { return std::numeric_limits<result_type>::max(); }

    result_type operator()() {
        std::lock_guard guard(lock);
        return seeded ? static_cast<result_type>((*seeded)()) : device();
    }
    void Seed(uint32_t seed) {
        std::lock_guard guard(lock);
        seeded.emplace(seed);
    }

private:
    std::mutex lock;
    std::random_device device;
    std::optional<std::mt19937> seeded;
};

std::string DrawId(std::size_t length, auto& source) {
    constexpr std::string_view letters = "23456789abcdefghijkmnpqrstuvwxyz";
    std::string id;
    while (id.size() < length) id += letters[source() % letters.size()];
    return id;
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

/// Of any species: the item says only how good it is.
MPRuvoStruct MakeEgg(int32_t grade, const std::string& owner) {
    // So many attributes are strong in an egg of each grade (`Def::FindEggRate`).
    constexpr std::array<int32_t, 6> strong = {0, 0, 2, 1, 3, 5};
    constexpr int32_t silver = 2, attributes = 5;
    const auto& data = Service<StaticDataContainer>();
    const int32_t species = DrawOne(Def::AllSpecies());
    const Shifts best =
        ShareOfShifts(species, data.GetGMSetting(grade > silver ? "UVGrade_4" : "UVGrade_3"));
    Shifts shifts{};
    const int32_t first = Chance(attributes);
    for (int32_t i = 0; i < strong.at(static_cast<std::size_t>(std::clamp(grade, 1, 5))); ++i) {
        const auto attribute = static_cast<std::size_t>((first + i) % attributes);
        shifts[attribute] = best[attribute];
    }
    MPRuvoStruct egg = MakeRuvo(species, owner, RuvoStatus::kLocateEgg);
    SetShifts(egg, shifts);
    return egg;
}

}  // namespace

void SeedChance(uint32_t seed) {
    Service<Lots>().Seed(seed);
}

std::string RandomId(std::size_t length) {
    std::random_device source;
    return DrawId(length, source);
}

std::string NewThingId(std::size_t length) {
    return DrawId(length, Service<Lots>());
}

int64_t Now() {
    return DateTimeHelper::ToUnixTime(Service<Start>().date + TimeSinceStart());
}

int64_t Today() {
    return Now() / secondsPerDay;
}

int32_t Chance(int32_t count) {
    return std::uniform_int_distribution<int32_t>(0, count - 1)(Service<Lots>());
}

bool Happens(float rate) {
    return std::uniform_real_distribution<float>(0, 1)(Service<Lots>()) < rate;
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
    // The newest partner comes first, however old the creature is.
    snapshot.createDateTime = Now();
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

Shifts ShareOfShifts(int32_t species, float share) {
    const RuvoData& row = Service<StaticDataContainer>().GetRuvoData()[species];
    Shifts shifts{};
    for (int32_t i = 0; i < std::ssize(shifts); ++i) {
        const int32_t largest = row.GetRankAttr(Def::ConvertToClientAttr(i));
        shifts[static_cast<std::size_t>(i)] = Ceil(static_cast<float>(largest) * share);
    }
    return shifts;
}

MPItemInstance MakeItem(int32_t itemId, int32_t amount, const std::string& owner) {
    MPItemInstance item{itemId, amount, {}, {}};
    const ItemData& row = Service<StaticDataContainer>().GetItemData()[itemId];
    switch (row.category) {
        case Def::ItemCategory::Egg:
            item.eggData2 = MakeEgg(row.refId, owner);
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

std::vector<MPItemInstance> MakeItems(int32_t itemId, int32_t amount, const std::string& owner) {
    const ItemData& row = Service<StaticDataContainer>().GetItemData()[itemId];
    // One such item counts for several.
    if (Def::FindLargestAmount(row.category)) amount *= row.amount;
    if (!Def::FindHome(row.category)) return {MakeItem(itemId, amount, owner)};
    std::vector<MPItemInstance> creatures;
    for (int32_t i = 0; i < amount; ++i) creatures.push_back(MakeItem(itemId, 1, owner));
    return creatures;
}

std::vector<MPItemInstance> MakeReward(int32_t rewardId, const std::string& owner) {
    const RewardData& row = Service<StaticDataContainer>().Rewards()[rewardId];
    std::vector<MPItemInstance> items = MakeItems(row.items.id, row.items.amount, owner);
    for (MPItemInstance& item : items) {
        if (!item.eggData2) continue;
        const RuvoStatus status = item.eggData2->lastStatus;
        MPRuvoStruct& ruvo = item.eggData2.emplace(MakeRuvo(row.items.refId, owner, status));
        Shifts shifts{};
        std::copy_n(row.uv.begin(), std::min(row.uv.size(), shifts.size()), shifts.begin());
        SetShifts(ruvo, shifts);
        if (!row.skillIds.empty()) ruvo.skillIDs = row.skillIds;
        if (row.maxLP > 0) ruvo.lifePoint = ruvo.maxLifePoint = row.maxLP;
    }
    return items;
}

}  // namespace ruvo::practice
