#include "host/sculpt/SurfaceNet.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <optional>

namespace ruvo::host {

namespace {

void ForEach(glm::ivec3 from, glm::ivec3 to, const auto& visit) {
    for (int z = from.z; z < to.z; ++z) {
        for (int y = from.y; y < to.y; ++y) {
            for (int x = from.x; x < to.x; ++x) visit(glm::ivec3(x, y, z));
        }
    }
}

/// A grid around the solids that stores the distance from their surface at each cell corner.
class Grid {
public:
    Grid(std::span<const Solid> solids, float cell);

    SurfaceNet ExtractSurface() const;

private:
    void SampleDistances(std::span<const Solid> solids);
    /// Returns the average of the points at which the surface crosses the edges of a cell, or
    /// `std::nullopt` if there are none.
    std::optional<Vector3> FindCrossingCenter(glm::ivec3 i) const;
    Vector3 PointAt(glm::ivec3 i) const { return origin + Vector3(i) * cell; }
    std::size_t IndexOf(glm::ivec3 i) const {
        return static_cast<std::size_t>(i.x + (i.y + i.z * count.y) * count.x);
    }

    const float cell;
    Vector3 origin{1e9f};
    glm::ivec3 count{0};
    std::vector<float> distances;
};

Grid::Grid(std::span<const Solid> solids, float cell) : cell(cell) {
    Vector3 high(-1e9f);
    for (const Solid& solid : solids) {
        origin = glm::min(origin, solid.center - solid.boundingRadius);
        high = glm::max(high, solid.center + solid.boundingRadius);
    }
    origin -= cell * 2;
    count = glm::ivec3(glm::ceil((high - origin) / cell) + 2.0f);
    distances.resize(static_cast<std::size_t>(count.x * count.y * count.z));
    SampleDistances(solids);
}

void Grid::SampleDistances(std::span<const Solid> solids) {
    // Far from the surface, all corners in a block use the distance at the block's centre.
    constexpr int block = 4;
    ForEach(glm::ivec3(0), (count + block - 1) / block, [&](glm::ivec3 i) {
        const glm::ivec3 from = i * block, to = glm::min(from + block, count);
        const float distance = Distance(solids, PointAt(from) + cell * (block - 1) / 2);
        const bool isFar = std::abs(distance) > cell * block * 1.1f;
        ForEach(from, to, [&](glm::ivec3 j) {
            distances[IndexOf(j)] = isFar ? distance : Distance(solids, PointAt(j));
        });
    });
}

std::optional<Vector3> Grid::FindCrossingCenter(glm::ivec3 i) const {
    Vector3 sum(0);
    int crossings = 0;
    for (int corner = 0; corner < 8; ++corner) {
        const glm::ivec3 a(corner & 1, corner >> 1 & 1, corner >> 2);
        const float start = distances[IndexOf(i + a)];
        for (int axis = 0; axis < 3; ++axis) {
            if (a[axis]) continue;
            glm::ivec3 b = a;
            b[axis] = 1;
            const float end = distances[IndexOf(i + b)];
            if ((start < 0) == (end < 0)) continue;
            sum += glm::mix(Vector3(a), Vector3(b), start / (start - end));
            ++crossings;
        }
    }
    if (!crossings) return {};
    return PointAt(i) + sum / static_cast<float>(crossings) * cell;
}

SurfaceNet Grid::ExtractSurface() const {
    SurfaceNet net;
    std::vector<uint32_t> pointIndices(distances.size());
    ForEach(glm::ivec3(0), count - 1, [&](glm::ivec3 i) {
        const auto point = FindCrossingCenter(i);
        if (!point) return;
        pointIndices[IndexOf(i)] = static_cast<uint32_t>(net.points.size());
        net.points.push_back(*point);
    });
    const std::array steps{IndexOf({1, 0, 0}), IndexOf({0, 1, 0}), IndexOf({0, 0, 1})};
    ForEach(glm::ivec3(1), count - 1, [&](glm::ivec3 i) {
        const std::size_t here = IndexOf(i);
        for (std::size_t axis = 0; axis < 3; ++axis) {
            if ((distances[here] < 0) == (distances[here + steps[axis]] < 0)) continue;
            const std::size_t u = steps[(axis + 1) % 3], v = steps[(axis + 2) % 3];
            net.quads.push_back({pointIndices[here - u - v], pointIndices[here - v],
                                 pointIndices[here], pointIndices[here - u]});
        }
    });
    return net;
}

/// Distributes the points evenly over the surface, to hide the steps of the grid.
void Relax(std::span<const Solid> solids, SurfaceNet& net) {
    for (int round = 0; round < 2; ++round) {
        std::vector<Vector4> sums(net.points.size(), Vector4(0));
        for (const auto& quad : net.quads) {
            for (std::size_t i = 0; i < 4; ++i) {
                sums[quad[i]] += Vector4(net.points[quad[(i + 1) % 4]], 1);
                sums[quad[i]] += Vector4(net.points[quad[(i + 3) % 4]], 1);
            }
        }
        for (std::size_t i = 0; i < net.points.size(); ++i) {
            const Vector3 middle = Vector3(sums[i]) / std::max(sums[i].w, 1.0f);
            net.points[i] = ProjectOntoSurface(solids, glm::mix(net.points[i], middle, 0.4f));
        }
    }
}

}  // namespace

SurfaceNet BuildSurfaceNet(std::span<const Solid> solids, float cell) {
    SurfaceNet net = Grid(solids, cell).ExtractSurface();
    Relax(solids, net);
    return net;
}

}  // namespace ruvo::host
