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

/// Reads the game's static data, with the given settings overridden. The working directory must be
/// the project's root.
inline Json ReadStaticData(const std::vector<std::pair<std::string, float>>& settings = {}) {
    const std::string file = "assets/bundles/staticdata/data.json~";
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error("Can't read " + file);
    Json tables = ParseJson(*text, file);
    // Later rows override earlier ones with the same key.
    for (const auto& [key, value] : settings) {
        tables["gmSettings"].push_back({{"key", key}, {"value", value}});
    }
    return tables;
}

/// Returns static data in which keeping an egg's skills and stats costs gems. In the real data, it
/// is free.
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
