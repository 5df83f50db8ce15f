#pragma once

#include <stdexcept>

#include "base/Json.h"
#include "base/Services.h"
#include "definitions/StaticDataContainer.h"
#include "host/device/Files.h"

namespace ruvo {

/// Loads the designers' tables. The program runs in the project's folder.
inline void LoadStaticData() {
    const std::string file = "assets/bundles/staticdata/data.json~";
    const auto text = host::ReadFile(file);
    if (!text) throw std::runtime_error(file + " cannot be read.");
    Service<StaticDataContainer>().Load(ParseJson(*text, file), file);
}

}  // namespace ruvo
