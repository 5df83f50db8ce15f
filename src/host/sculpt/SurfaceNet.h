#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "host/sculpt/Solid.h"

namespace ruvo::host {

/// A quad mesh of the surface around smoothly merged solids.
struct SurfaceNet {
    std::vector<Vector3> points;
    std::vector<std::array<uint32_t, 4>> quads;
};

/// Creates the mesh with the surface nets algorithm, which places one point in each grid cell that
/// the surface crosses. `cell` is the cell size.
SurfaceNet BuildSurfaceNet(std::span<const Solid> solids, float cell);

}  // namespace ruvo::host
