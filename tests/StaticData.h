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

/// The designers' tables, with these values of some settings. The program runs in the project's
/// folder.
inline Json ReadStaticData(const std::vector<std::pair<std::string, float>>& settings = {}) {
    const std::string file = "assets/bundles/staticdata/data.json~";
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error(file + " cannot be read.");
    Json tables = ParseJson(*text, file);
    // The last one of a key counts.
    for (const auto& [key, value] : settings) {
        tables["gmSettings"].push_back({{"key", key}, {"value", value}});
    }
    return tables;
}

/// Today nothing that an egg keeps costs gems.
inline Json WithGemsForLocks() {
    return ReadStaticData({{"CoupleGemFee_skillkeep_sum1", 5},
                           {"CoupleGemFee_skillkeep_each", 3},
                           {"CoupleGemFee_statkeep1", 5},
                           {"CoupleGemFee_statkeep_each", 3}});
}

inline void LoadStaticData() {
    Service<StaticDataContainer>().Load(ReadStaticData());
}

}  // namespace ruvo
