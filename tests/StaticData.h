#pragma once

#include <stdexcept>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/Files.h"

namespace ruvo {

/// The designers' tables. The program runs in the project's folder.
inline Json ReadStaticData() {
    const std::string file = "assets/bundles/staticdata/data.json~";
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error(file + " cannot be read.");
    return ParseJson(*text, file);
}

inline void LoadStaticData() {
    Service<StaticDataContainer>().Load(ReadStaticData());
}

}  // namespace ruvo
