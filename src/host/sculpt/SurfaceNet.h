#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "host/sculpt/Solid.h"

namespace ruvo::host {

/// A quad mesh that approximates the surface of smoothly merged solids.
struct SurfaceNet {
    std::vector<Vector3> points;
    std::vector<std::array<uint32_t, 4>> quads;
};

/// Builds a quad mesh with the surface nets algorithm. `cell` is the grid cell size.
SurfaceNet BuildSurfaceNet(std::span<const Solid> solids, float cell);

}  // namespace ruvo::host
