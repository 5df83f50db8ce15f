#include "practice-server/GameObjects.h"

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

/// The random number generator. Uses the system's random device until it is seeded.
class RandomSource {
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

std::string MakeId(std::size_t length, auto& source) {
    constexpr std::string_view letters = "23456789abcdefghijkmnpqrstuvwxyz";
    std::string id;
    while (id.size() < length) id += letters[source() % letters.size()];
    return id;
}

TimeSpan TimeSinceStart() {
    return {Service<host::Clock>().RealTicks()};
}

/// The date at the program's start. Calculated only once, so that changes to the system clock have
/// no effect.
struct Start {
    const DateTime date = Service<host::Clock>().UtcNow() + TimeSpan{-TimeSinceStart().ticks};
};

constexpr int32_t MPBaseRuvoStruct::* shiftMembers[] = {
    &MPBaseRuvoStruct::uvhp, &MPBaseRuvoStruct::uvattack, &MPBaseRuvoStruct::uvdefense,
    &MPBaseRuvoStruct::uvabilityAttack, &MPBaseRuvoStruct::uvabilityDefense};

/// Creates an egg of a random species, because the item specifies only the grade.
MPRuvoStruct MakeEgg(int32_t grade, const std::string& owner) {
    // The number of strong attributes in an egg of each grade (see `Def::FindEggRate`).
    constexpr std::array<int32_t, 6> strong = {0, 0, 2, 1, 3, 5};
    constexpr int32_t silver = 2, attributes = 5;
    const auto& data = Service<StaticDataContainer>();
    const int32_t species = PickOne(Def::GetSpeciesIds());
    const Shifts best =
        ScaledMaxShifts(species, data.GetGMSetting(grade > silver ? "UVGrade_4" : "UVGrade_3"));
    Shifts shifts{};
    const int32_t first = RandomInt(attributes);
    for (int32_t i = 0; i < strong.at(static_cast<std::size_t>(std::clamp(grade, 1, 5))); ++i) {
        const auto attribute = static_cast<std::size_t>((first + i) % attributes);
        shifts[attribute] = best[attribute];
    }
    MPRuvoStruct egg = MakeRuvo(species, owner, RuvoStatus::kLocateEgg);
    SetShifts(egg, shifts);
    return egg;
}

}  // namespace

void SeedRandom(uint32_t seed) {
    Service<RandomSource>().Seed(seed);
}

std::string RandomId(std::size_t length) {
    std::random_device source;
    return MakeId(length, source);
}

std::string NewObjectId(std::size_t length) {
    return MakeId(length, Service<RandomSource>());
}

int64_t Now() {
    return DateTimeHelper::ToUnixTime(Service<Start>().date + TimeSinceStart());
}

int64_t Today() {
    return Now() / secondsPerDay;
}

int32_t RandomInt(int32_t count) {
    return std::uniform_int_distribution<int32_t>(0, count - 1)(Service<RandomSource>());
}

bool RandomBool(float rate) {
    return std::uniform_real_distribution<float>(0, 1)(Service<RandomSource>()) < rate;
}

MPRuvoStruct MakeRuvo(int32_t species, const std::string& owner, RuvoStatus status) {
    constexpr int32_t lifePoints = 10;
    MPRuvoStruct ruvo;
    ruvo.uid = NewObjectId();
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
    snapshot.uid = NewObjectId();
    // The client sorts partners by this date, so a new partner comes first regardless of the
    // creature's age.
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

Shifts ScaledMaxShifts(int32_t species, float fraction) {
    const RuvoData& row = Service<StaticDataContainer>().GetRuvoData()[species];
    Shifts shifts{};
    for (int32_t i = 0; i < std::ssize(shifts); ++i) {
        const int32_t largest = row.GetRankAttr(Def::ConvertToClientAttr(i));
        shifts[static_cast<std::size_t>(i)] = Ceil(static_cast<float>(largest) * fraction);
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
    // For items that raise a limit or add invasions, `row.amount` is the increase per item.
    if (Def::FindMaxAmount(row.category)) amount *= row.amount;
    if (!Def::FindInventoryType(row.category)) return {MakeItem(itemId, amount, owner)};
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
