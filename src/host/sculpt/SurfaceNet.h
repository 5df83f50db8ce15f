#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "host/sculpt/Solid.h"

namespace ruvo::host {

/// The skin over solids that flow into each other: points on it, and the quads between them.
struct SurfaceNet {
    std::vector<Vector3> points;
    std::vector<std::array<uint32_t, 4>> quads;
};

/// With one point in each cell of this size that the surface crosses.
SurfaceNet FindSurface(std::span<const Solid> solids, float cell);

}  // namespace ruvo::host
