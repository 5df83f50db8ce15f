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

inline void LoadStaticData() {
    Service<StaticDataContainer>().Load(ReadStaticData());
}

}  // namespace ruvo
