#pragma once

#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/Files.h"

namespace ruvo {

/// Returns the game's static data. The working directory must be the project's root. The file is
/// read only once, because parsing it takes longer than most tests.
inline const Json& GetStaticData() {
    static const Json tables = [] {
        const std::string file = "assets/bundles/staticdata/data.json~";
        const auto text = host::ReadFile(file);
        if (!text) throw std::runtime_error("Can't read " + file);
        return ParseJson(*text, file);
    }();
    return tables;
}

/// Returns a copy of the game's static data with the given settings.
inline Json ReadStaticData(
    const std::vector<std::pair<std::string, float>>& settingOverrides = {}) {
    Json tables = GetStaticData();
    // Later rows override earlier ones with the same key.
    for (const auto& [key, value] : settingOverrides) {
        tables["gmSettings"].push_back({{"key", key}, {"value", value}});
    }
    return tables;
}

/// Returns the static data, modified so that locking skills or attributes when breeding costs gems.
/// By default, this is free.
inline Json ReadStaticDataWithLockCosts() {
    return ReadStaticData({{"CoupleGemFee_skillkeep_sum1", 5},
                           {"CoupleGemFee_skillkeep_each", 3},
                           {"CoupleGemFee_statkeep1", 5},
                           {"CoupleGemFee_statkeep_each", 3}});
}

inline void LoadStaticData() {
    Service<StaticDataContainer>().Load(GetStaticData());
}

}  // namespace ruvo
