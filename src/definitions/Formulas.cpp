#include "definitions/Formulas.h"

#include <algorithm>
#include <array>

#include "base/Numbers.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Dungeons.h"

namespace ruvo::Def {

namespace {

int32_t GetIntSetting(std::string_view setting) {
    return Truncate(Service<StaticDataContainer>().GetGMSetting(setting));
}

}  // namespace

int32_t ConvertToServerAttr(RuvoAttributeType attribute) {
    constexpr std::array<int32_t, 5> order = {0, 1, 3, 2, 4};
    const auto index = static_cast<std::size_t>(attribute);
    return index < order.size() ? order[index] : 0;
}

RuvoAttributeType ConvertToClientAttr(int32_t attribute) {
    return RuvoAttributeType{ConvertToServerAttr(RuvoAttributeType{attribute})};
}

RuvoCrownLv GetAttributeCrownLv(int32_t shift, int32_t maxShift) {
    const auto& data = Service<StaticDataContainer>();
    const auto reachesThreshold = [&](std::string_view setting) {
        return shift >= Ceil(static_cast<float>(maxShift) * data.GetGMSetting(setting));
    };
    if (reachesThreshold("UVGrade_4")) return RuvoCrownLv::Gold;
    if (reachesThreshold("UVGrade_3")) return RuvoCrownLv::Silver;
    if (reachesThreshold("UVGrade_2")) return RuvoCrownLv::Bronze;
    return RuvoCrownLv::None;
}

int32_t FindEggRate(std::span<const int32_t> shifts, int32_t species) {
    const RuvoData* data = Service<StaticDataContainer>().GetRuvoData().Find(species);
    if (!data || shifts.size() != 5) return 1;
    int gold = 0, silver = 0;
    for (int32_t i = 0; i < 5; ++i) {
        const int32_t maxShift = data->GetRankAttr(RuvoAttributeType{i});
        const RuvoCrownLv crown =
            GetAttributeCrownLv(shifts[static_cast<std::size_t>(i)], maxShift);
        gold += crown == RuvoCrownLv::Gold;
        silver += crown == RuvoCrownLv::Silver;
    }
    if (gold == 5) return 5;
    if (gold >= 3) return 4;
    if (gold >= 1) return 3;
    return silver >= 2 ? 2 : 1;
}

std::vector<int32_t> GetSpeciesIds() {
    std::vector<int32_t> ids;
    for (const RuvoData& species : Service<StaticDataContainer>().GetRuvoData()) {
        if (species.id > 0) ids.push_back(species.id);
    }
    return ids;
}

bool MeetsEntryCondition(const EnterDungeonConditionSetting& setting,
                         std::span<const int32_t> team) {
    using enum EnterDungeonConditionType;
    const auto matches = [&](int32_t id) {
        const RuvoData& species = Service<StaticDataContainer>().GetRuvoData()[id];
        switch (setting.type) {
            case kSize:
            case kNORSize:
                return species.bodySize == Bodysize{setting.param};
            case kNature:
            case kNORNature:
                return species.nature == Nature{setting.param};
            default:
                return id == setting.param;
        }
    };
    switch (setting.type) {
        case kSize:
        case kNature:
            return std::ranges::all_of(team, matches);
        case kPetId:
            return std::ranges::any_of(team, matches);
        case kNORSize:
        case kNORNature:
        case kNORPetId:
            return std::ranges::none_of(team, matches);
    }
    return true;
}

std::optional<int32_t> FindLevelUpCost(const RuvoData& species, int32_t experience) {
    const auto ratio = Service<StaticDataContainer>().FindGMSetting("exp_coin_ratio");
    const int32_t missingExp =
        species.GetRequiredExp(species.GetLevel(experience) + 1) - experience;
    if (!ratio || missingExp <= 0) return std::nullopt;
    return Floor(static_cast<float>(missingExp) * *ratio);
}

std::optional<int32_t> FindBoostCost(int64_t secondsLeft) {
    const auto secondsPerGem =
        Service<StaticDataContainer>().FindPositiveGMSetting("HatchGemPerTime");
    if (!secondsPerGem) return std::nullopt;
    return std::max(0, Floor(static_cast<float>(secondsLeft) / *secondsPerGem));
}

int32_t GetPostingFee() {
    return GetIntSetting("TradePostingFee");
}

int32_t GetAllianceFoundingCost() {
    return GetIntSetting("AllianceCreateCost");
}

int32_t GetInvasionSearchCost() {
    return GetIntSetting("FindAgainGemCost");
}

int32_t GetPostingDuration() {
    return GetIntSetting("TradePostingDuration");
}

int32_t GetMaxPostings() {
    return GetIntSetting("TradeCapacity");
}

std::optional<int32_t> FindMaxAmount(ItemCategory category) {
    switch (category) {
        case ItemCategory::RecoverPvP:
            return GetIntSetting("AggressionDailyLimit");
        case ItemCategory::RuvoCapacity:
            return GetIntSetting("RuvoMaxCapacity");
        case ItemCategory::RuvoSnapshotCapacity:
            return GetIntSetting("PrisonMaxCapacity");
        default:
            return std::nullopt;
    }
}

std::optional<InventoryType> FindInventoryType(ItemCategory category) {
    switch (category) {
        case ItemCategory::Egg:
        case ItemCategory::Ruvo:
            return InventoryType::Ruvo;
        case ItemCategory::RuvoSnapshot:
            return InventoryType::Couple;
        default:
            return std::nullopt;
    }
}

InheritedAttributes FindInheritedAttributes(std::span<const int32_t, 5> left,
                                            std::span<const int32_t, 5> right) {
    using enum RuvoAttributeType;
    struct Entry {
        RuvoAttributeType type;
        int32_t value;
    };
    const auto sortShifts = [](std::span<const int32_t, 5> shifts) {
        // The sort is stable, so this is the order of equal values.
        std::array<Entry, 5> entries{{{PR, 0}, {MR, 0}, {HP, 0}, {AP, 0}, {AD, 0}}};
        for (Entry& entry : entries) entry.value = shifts[static_cast<std::size_t>(entry.type)];
        std::ranges::stable_sort(entries, std::greater(), &Entry::value);
        return entries;
    };
    const auto leftEntries = sortShifts(left), rightEntries = sortShifts(right);
    if (leftEntries[0].type != rightEntries[0].type)
        return {leftEntries[0].type, rightEntries[0].type};
    if (leftEntries[0].value > rightEntries[0].value)
        return {leftEntries[0].type, rightEntries[1].type};
    if (leftEntries[0].value < rightEntries[0].value)
        return {leftEntries[1].type, rightEntries[0].type};
    if (std::ranges::equal(leftEntries, rightEntries, {}, &Entry::value, &Entry::value))
        return {AD, AP};
    if (leftEntries[1].value > rightEntries[1].value)
        return {leftEntries[1].type, rightEntries[0].type};
    return {leftEntries[0].type, rightEntries[1].type};
}

}  // namespace ruvo::Def
