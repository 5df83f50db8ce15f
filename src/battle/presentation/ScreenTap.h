#pragma once

#include <algorithm>

#include "base/Services.h"
#include "host/device/Input.h"

namespace ruvo {

/// Returns true if a touch began in this frame.
inline bool WasScreenTapped() {
    const auto& touches = Service<host::Input>().Touches();
    return std::ranges::find(touches, host::Touch::Phase::Began, &host::Touch::phase) !=
           touches.end();
}

}  // namespace ruvo
