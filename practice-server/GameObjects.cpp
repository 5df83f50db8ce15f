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
class RandomGenerator {
public:
    using result_type = uint32_t;
    static constexpr result_type min() { return 0; }
    static constexpr result_type max() { return std::numeric_limits<result_type>::max(); }

    result_type operator()() {
        std::lock_guard guard(mutex);
        return seededGenerator ? static_cast<result_type>((*seededGenerator)()) : randomDevice();
    }
    void Seed(uint32_t seed) {
        std::lock_guard guard(mutex);
        seededGenerator.emplace(seed);
    }

private:
    std::mutex mutex;
    std::random_device randomDevice;
    std::optional<std::mt19937> seededGenerator;
};

std::string GenerateId(std::size_t length, auto& source) {
    constexpr std::string_view alphabet = "23456789abcdefghijkmnpqrstuvwxyz";
    std::string id;
    while (id.size() < length) id += alphabet[source() % alphabet.size()];
    return id;
}

TimeSpan GetTimeSinceStart() {
    return {Service<host::Clock>().RealTicks()};
}

/// The date at the program's start. Calculated only once, so that changes to the system clock have
/// no effect.
struct Start {
    const DateTime date = Service<host::Clock>().UtcNow() + TimeSpan{-GetTimeSinceStart().ticks};
};

constexpr int32_t MPBaseRuvoStruct::* shiftMembers[] = {
    &MPBaseRuvoStruct::hpShift, &MPBaseRuvoStruct::attackShift, &MPBaseRuvoStruct::defenseShift,
    &MPBaseRuvoStruct::abilityAttackShift, &MPBaseRuvoStruct::abilityDefenseShift};

/// Creates an egg of a random species, because the item specifies only the grade.
MPRuvoStruct MakeEgg(int32_t grade, const std::string& owner) {
    // The number of strong attributes in an egg of each grade (see `Def::FindEggRate`).
    constexpr std::array<int32_t, 6> strongAttributeCounts = {0, 0, 2, 1, 3, 5};
    constexpr int32_t silverGrade = 2, attributes = 5;
    const auto& data = Service<StaticDataContainer>();
    const int32_t speciesId = PickRandom(Def::GetSpeciesIds());
    const AttributeShifts best = GetScaledMaxShifts(
        speciesId, data.GetGMSetting(grade > silverGrade ? "UVGrade_4" : "UVGrade_3"));
    AttributeShifts shifts{};
    const int32_t first = RandomInt(attributes);
    for (int32_t i = 0;
         i < strongAttributeCounts.at(static_cast<std::size_t>(std::clamp(grade, 1, 5))); ++i) {
        const auto attribute = static_cast<std::size_t>((first + i) % attributes);
        shifts[attribute] = best[attribute];
    }
    MPRuvoStruct egg = MakeRuvo(speciesId, owner, RuvoStatus::kLocateEgg);
    SetAttributeShifts(egg, shifts);
    return egg;
}

}  // namespace

void SeedRandom(uint32_t seed) {
    Service<RandomGenerator>().Seed(seed);
}

std::string GenerateSecureId(std::size_t length) {
    std::random_device source;
    return GenerateId(length, source);
}

std::string GenerateObjectId(std::size_t length) {
    return GenerateId(length, Service<RandomGenerator>());
}

int64_t Now() {
    return DateTimeHelper::ToUnixTime(Service<Start>().date + GetTimeSinceStart());
}

int64_t GetCurrentDay() {
    return Now() / secondsPerDay;
}

int32_t RandomInt(int32_t count) {
    return std::uniform_int_distribution<int32_t>(0, count - 1)(Service<RandomGenerator>());
}

bool RandomBool(float rate) {
    return std::uniform_real_distribution<float>(0, 1)(Service<RandomGenerator>()) < rate;
}

MPRuvoStruct MakeRuvo(int32_t speciesId, const std::string& owner, RuvoStatus status) {
    constexpr int32_t lifePoints = 10;
    MPRuvoStruct ruvo;
    ruvo.uid = GenerateObjectId();
    ruvo.id = speciesId;
    ruvo.skillIds = Service<StaticDataContainer>().GetRuvoData()[speciesId].skillList;
    ruvo.firstOwnerAlias = owner;
    ruvo.creationTime = Now();
    ruvo.lastStatus = status;
    ruvo.lifePoint = ruvo.maxLifePoint = lifePoints;
    return ruvo;
}

MPRuvoSnapshot MakeSnapshot(const MPRuvoStruct& ruvo) {
    MPRuvoSnapshot snapshot;
    static_cast<MPBaseRuvoStruct&>(snapshot) = ruvo;
    snapshot.uid = GenerateObjectId();
    // The client sorts partners by this date, so a new partner comes first regardless of the
    // creature's age.
    snapshot.creationTime = Now();
    return snapshot;
}

AttributeShifts GetAttributeShifts(const MPBaseRuvoStruct& ruvo) {
    AttributeShifts shifts{};
    for (std::size_t i = 0; i < shifts.size(); ++i) shifts[i] = ruvo.*shiftMembers[i];
    return shifts;
}

void SetAttributeShifts(MPBaseRuvoStruct& ruvo, const AttributeShifts& shifts) {
    for (std::size_t i = 0; i < shifts.size(); ++i) ruvo.*shiftMembers[i] = shifts[i];
}

AttributeShifts GetScaledMaxShifts(int32_t speciesId, float fraction) {
    const RuvoData& speciesData = Service<StaticDataContainer>().GetRuvoData()[speciesId];
    AttributeShifts shifts{};
    for (int32_t i = 0; i < std::ssize(shifts); ++i) {
        const int32_t maxShift = speciesData.GetRankAttr(Def::ConvertToClientAttr(i));
        shifts[static_cast<std::size_t>(i)] = Ceil(static_cast<float>(maxShift) * fraction);
    }
    return shifts;
}

MPItemInstance MakeItem(int32_t itemId, int32_t amount, const std::string& owner) {
    MPItemInstance item{itemId, amount, {}, {}};
    const ItemData& itemData = Service<StaticDataContainer>().GetItemData()[itemId];
    switch (itemData.category) {
        case Def::ItemCategory::Egg:
            item.eggData2 = MakeEgg(itemData.refId, owner);
            break;
        case Def::ItemCategory::Ruvo:
            item.eggData2 = MakeRuvo(itemData.refId, owner, RuvoStatus::kLocateUnknown);
            break;
        case Def::ItemCategory::RuvoSnapshot:
            item.eggData =
                MakeSnapshot(MakeRuvo(itemData.refId, owner, RuvoStatus::kLocateUnknown));
            break;
        default:
            break;
    }
    return item;
}

std::vector<MPItemInstance> MakeItems(int32_t itemId, int32_t amount, const std::string& owner) {
    const ItemData& itemData = Service<StaticDataContainer>().GetItemData()[itemId];
    // For items that raise a limit or add invasions, `itemData.amount` is the increase per item.
    if (Def::FindMaxAmount(itemData.category)) amount *= itemData.amount;
    if (!Def::FindInventoryType(itemData.category)) return {MakeItem(itemId, amount, owner)};
    std::vector<MPItemInstance> creatures;
    for (int32_t i = 0; i < amount; ++i) creatures.push_back(MakeItem(itemId, 1, owner));
    return creatures;
}

std::vector<MPItemInstance> MakeRewardItems(int32_t rewardId, const std::string& owner) {
    const RewardData& rewardData = Service<StaticDataContainer>().Rewards()[rewardId];
    std::vector<MPItemInstance> items =
        MakeItems(rewardData.items.id, rewardData.items.amount, owner);
    for (MPItemInstance& item : items) {
        if (!item.eggData2) continue;
        const RuvoStatus status = item.eggData2->lastStatus;
        MPRuvoStruct& ruvo = item.eggData2.emplace(MakeRuvo(rewardData.items.refId, owner, status));
        AttributeShifts shifts{};
        std::copy_n(rewardData.uv.begin(), std::min(rewardData.uv.size(), shifts.size()),
                    shifts.begin());
        SetAttributeShifts(ruvo, shifts);
        if (!rewardData.skillIds.empty()) ruvo.skillIds = rewardData.skillIds;
        if (rewardData.maxLP > 0) ruvo.lifePoint = ruvo.maxLifePoint = rewardData.maxLP;
    }
    return items;
}

}  // namespace ruvo::practice
