#pragma once

#include <algorithm>

#include "base/Services.h"
#include "host/device/Input.h"

namespace ruvo {

/// Whether a finger has just come down, wherever that is: it skips what only celebrates.
inline bool IsPlayerImpatient() {
    const auto& touches = Service<host::Input>().Touches();
    return std::ranges::find(touches, host::Touch::Phase::Began, &host::Touch::phase) !=
           touches.end();
}

}  // namespace ruvo
