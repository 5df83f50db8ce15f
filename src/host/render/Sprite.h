#pragma once

#include <string>

#include "base/Vectors.h"

namespace ruvo::host {

/// A picture of the interface.
struct Sprite {
    std::string name;
    Vector2 size{0};
    /// The point that stands at the place of the picture, as a fraction of its size.
    Vector2 pivot{0.5f};

    bool operator==(const Sprite&) const = default;
};

}  // namespace ruvo::host
