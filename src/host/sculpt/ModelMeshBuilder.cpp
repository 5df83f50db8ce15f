#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>
#include <numeric>
#include <optional>
#include <stdexcept>

#include "host/sculpt/Model.h"
#include "host/sculpt/Solid.h"
#include "host/sculpt/SurfaceNet.h"

namespace ruvo::host {

namespace {

constexpr Vector3 ink(0.17f, 0.13f, 0.28f), white(1);

std::array<uint8_t, 4> Bytes(Vector4 components) {
    components = glm::clamp(components, 0.0f, 1.0f) * 255.0f + 0.5f;
    return {static_cast<uint8_t>(components.x), static_cast<uint8_t>(components.y),
            static_cast<uint8_t>(components.z), static_cast<uint8_t>(components.w)};
}

class ModelMeshBuilder {
public:
    ModelMeshBuilder(const ModelDescription& description, Detail detail)
        : description(description),
          coarseness(description.coarseness * (detail == Detail::Coarse ? 1.6f : 1)) {}

    ModelMesh Build() {
        const std::vector<Solid> body = Solids(description.body);
        allSolids = body;
        std::vector<std::vector<Solid>> pieces;
        for (std::size_t i = 0, end = 0; i < description.pieces.size(); i = end) {
            const std::string& name = description.pieces[i].name;
            for (end = i + 1; end < description.pieces.size(); ++end) {
                if (name.empty() || description.pieces[end].name != name) break;
            }
            pieces.push_back(Solids(std::span(description.pieces).subspan(i, end - i)));
            allSolids.insert(allSolids.end(), pieces.back().begin(), pieces.back().end());
        }
        area = EstimateArea(allSolids);
        AddSkin(body);
        const auto addPieces = [&](bool areTransparent) {
            for (const auto& piece : pieces) {
                if ((piece.front().shape->clear > 0) == areTransparent) AddPiece(piece);
            }
        };
        addPieces(false);
        mesh.opaqueIndexEnd = mesh.indices.size();
        const auto skinOf = [&](const std::string& name) -> const std::vector<Solid>& {
            for (const auto& piece : pieces) {
                if (!name.empty() && piece[0].shape->name == name) return piece;
            }
            return body;
        };
        for (const PaintMark& mark : description.paintMarks) AddMark(mark, skinOf(mark.pieceName));
        if (description.eyes.size.x > 0) AddEyes(skinOf(description.eyes.pieceName));
        mesh.paintIndexEnd = mesh.indices.size();
        addPieces(true);
        ComputeAmbientOcclusion();
        Mirror();
        FixWinding();
        if (description.element.empty()) RemoveBuriedTriangles();
        return mesh;
    }

private:
    using Weights = PerJoint<float>;

    void AddPiece(std::span<const Solid> piece) {
        if (piece.front().shape != piece.back().shape) return AddSkin(piece);
        for (const Solid& solid : piece)
            solid.path.empty() ? AddEllipsoidOrBlock(solid) : AddTube(solid);
    }

    /// Returns half the surface area of the solids' approximate bounding box.
    static float EstimateArea(std::span<const Solid> solids) {
        Vector3 low(1e9f), high(-1e9f);
        for (const Solid& solid : solids) {
            low = glm::min(low, solid.center - solid.boundingRadius * 0.7f);
            high = glm::max(high, solid.center + solid.boundingRadius * 0.7f);
        }
        const Vector3 size = high - low;
        return size.x * size.y + size.y * size.z + size.z * size.x;
    }

    std::vector<Solid> Solids(std::span<const Shape> shapes) const {
        return CreateSolids(description, shapes);
    }

    static void Hold(Weights& weights, const Solid& solid, float axisPosition, float fraction) {
        const float hold = solid.Hold(axisPosition);
        weights[solid.joint] += fraction * hold;
        weights[ParentOf(solid.joint)] += fraction * (1 - hold);
    }

    uint32_t Add(Vector3 position, Vector3 normal, Vector3 color, Vector3 material,
                 Weights weights) {
        ModelVertex vertex{position, normal, Bytes({color, 1}), Bytes({material, 0}), {}, {}};
        vertex.material[3] = layer;
        const float sum = std::accumulate(weights.begin(), weights.end(), 0.0f);
        for (std::size_t i = 0; i < 4; ++i) {
            const auto most = std::max_element(weights.begin(), weights.end());
            vertex.jointIndices[i] = static_cast<uint8_t>(most - weights.begin());
            vertex.jointWeights[i] = static_cast<uint8_t>(*most / sum * 255 + 0.5f);
            *most = 0;
        }
        mesh.vertices.push_back(vertex);
        return static_cast<uint32_t>(mesh.vertices.size() - 1);
    }

    void AddTriangle(uint32_t a, uint32_t b, uint32_t c) {
        mesh.indices.insert(mesh.indices.end(), {a, b, c});
    }
    void AddQuad(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        AddTriangle(a, b, c);
        AddTriangle(a, c, d);
    }

    /// Returns the colour and the joint weights at a point on the skin, blended from the nearest
    /// solids.
    std::pair<Vector3, Weights> SkinAt(std::span<const Solid> solids, Vector3 point) const {
        constexpr float colorEdge = 0.012f, jointEdge = 0.04f;
        std::vector<std::pair<float, float>> places(solids.size());
        float least = 1e9f;
        for (std::size_t i = 0; i < solids.size(); ++i) {
            places[i].first = solids[i].Distance(point, &places[i].second);
            least = std::min(least, places[i].first);
        }
        Vector4 color(0);
        Weights weights{};
        for (std::size_t i = 0; i < solids.size(); ++i) {
            const auto [distance, along] = places[i];
            color +=
                Vector4(solids[i].ColorAt(along), 1) * std::exp((least - distance) / colorEdge);
            Hold(weights, solids[i], along, std::exp((least - distance) / jointEdge));
        }
        return {Vector3(color) / color.w, weights};
    }

    void AddSkin(std::span<const Solid> solids) {
        if (solids.empty()) return;
        // Smaller skins get smaller cells, but also fewer of them.
        const float cell =
            0.0252f * coarseness * std::sqrt(area) * std::pow(EstimateArea(solids) / area, 0.16f);
        const auto [points, quads] = BuildSurfaceNet(solids, cell);
        const auto first = static_cast<uint32_t>(mesh.vertices.size());
        for (const Vector3 point : points) {
            const auto [color, weights] = SkinAt(solids, point);
            Add(point, glm::normalize(Gradient(solids, point)), color, {0, 1, 0}, weights);
        }
        for (auto [a, b, c, d] : quads) {
            // Splits the quad along its shorter diagonal, which bends less.
            if (glm::distance(points[a], points[c]) > glm::distance(points[b], points[d])) {
                AddQuad(first + b, first + c, first + d, first + a);
            } else {
                AddQuad(first + a, first + b, first + c, first + d);
            }
        }
    }

    Vector3 MaterialOf(const Solid& solid) const {
        return {solid.shape->glow, solid.shape->glow + solid.shape->clear > 0 ? 0 : 1,
                solid.shape->clear};
    }

    /// Adds an ellipsoid or a block by projecting a subdivided cube onto its surface.
    void AddEllipsoidOrBlock(const Solid& solid) {
        const Vector3 size = solid.shape->size;
        const float most = std::max({size.x, size.y, size.z});
        const int steps =
            Coarsen(most > 2 ? 14 : glm::clamp(static_cast<int>(most / 0.03f), 4, 9), 3);
        for (int face = 0; face < 6; ++face) {
            const auto first = static_cast<uint32_t>(mesh.vertices.size());
            for (int i = 0; i <= steps; ++i) {
                for (int j = 0; j <= steps; ++j) {
                    const auto spread = [&](int k) {
                        const float fraction = static_cast<float>(k) / static_cast<float>(steps);
                        return std::tan((fraction * 2 - 1) * glm::quarter_pi<float>());
                    };
                    Vector3 direction;
                    direction[face % 3] = face < 3 ? 1.0f : -1.0f;
                    direction[(face + 1) % 3] = spread(i) * (face < 3 ? 1.0f : -1.0f);
                    direction[(face + 2) % 3] = spread(j);
                    direction = glm::normalize(direction) * size * solid.ModelToLocal();
                    float inside = 0, outside = 2;
                    for (int halving = 0; halving < 16; ++halving) {
                        const float middle = (inside + outside) / 2;
                        (solid.Distance(solid.center + direction * middle) < 0 ? inside : outside) =
                            middle;
                    }
                    const Vector3 point = solid.center + direction * inside;
                    float axisPosition = 0;
                    solid.Distance(point, &axisPosition);
                    Weights weights{};
                    Hold(weights, solid, axisPosition, 1);
                    Add(point, glm::normalize(Gradient({&solid, 1}, point)),
                        solid.ColorAt(axisPosition), MaterialOf(solid), weights);
                }
            }
            AddGrid(first, steps, steps);
        }
    }

    void AddGrid(uint32_t first, int rows, int columns) {
        const auto width = static_cast<uint32_t>(columns) + 1;
        for (uint32_t i = 0; i < static_cast<uint32_t>(rows); ++i) {
            for (uint32_t j = 0; j < static_cast<uint32_t>(columns); ++j) {
                const uint32_t here = first + i * width + j;
                AddQuad(here, here + width, here + width + 1, here + 1);
            }
        }
    }

    /// Adds a tube along the path, with rounded ends.
    void AddTube(const Solid& solid) {
        const int around = Coarsen(solid.boundingRadius > 0.22f ? 12 : 8, 6);
        const std::vector<Ring> rings = RingsOf(solid.path);
        const auto first = static_cast<uint32_t>(mesh.vertices.size());
        for (std::size_t i = 0; i < rings.size(); ++i) {
            const Vector3 direction = glm::normalize(
                rings[std::min(i + 1, rings.size() - 1)].center - rings[i ? i - 1 : 0].center);
            AddRing(solid, rings[i], direction, around);
        }
        if (IsConical(solid)) cones.push_back({first, mesh.vertices.size(), solid.center});
        const std::size_t firstIndex = mesh.indices.size();
        AddGrid(first, static_cast<int>(rings.size()) - 1, around);
        ComputeNormals(first, firstIndex, static_cast<uint32_t>(around));
    }

    struct Ring {
        Vector3 center;
        float radius, axisPosition;
    };

    static std::vector<Ring> RingsOf(const std::vector<Vector4>& path) {
        std::vector<Ring> rings = RoundEnd(path.front(), path[1], 0);
        for (std::size_t i = 0; i < path.size(); ++i) {
            rings.push_back({path[i], std::max(path[i].w, 1e-4f),
                             static_cast<float>(i) / static_cast<float>(path.size() - 1)});
        }
        const std::vector<Ring> last = RoundEnd(path.back(), path[path.size() - 2], 1);
        rings.insert(rings.end(), last.rbegin(), last.rend());
        return rings;
    }

    /// Returns the rings that round off an end of a tube, from the outermost inwards. Returns an
    /// empty list for pointed ends.
    static std::vector<Ring> RoundEnd(Vector4 end, Vector4 beforeIt, float axisPosition) {
        if (end.w < 0.01f) return {};
        const Vector3 center(end), out = glm::normalize(center - Vector3(beforeIt));
        std::vector<Ring> rings;
        for (int i = 0; i < 3; ++i) {
            const float angle = static_cast<float>(3 - i) * glm::pi<float>() / 6;
            rings.push_back({center + out * (std::sin(angle) * end.w),
                             std::max(std::cos(angle) * end.w, 1e-4f), axisPosition});
        }
        return rings;
    }

    /// Adds the vertices of a ring, without normals. The last vertex duplicates the first.
    void AddRing(const Solid& solid, const Ring& ring, Vector3 direction, int around) {
        Vector3 wide = glm::cross(direction, solid.thicknessAxis);
        wide = glm::length(wide) > 0.05f ? glm::normalize(wide)
                                         : glm::normalize(glm::cross(direction, {0.3f, 1, 0.2f}));
        const Vector3 thick = glm::cross(wide, direction);
        Weights weights{};
        Hold(weights, solid, ring.axisPosition, 1);
        for (int i = 0; i <= around; ++i) {
            const float angle =
                static_cast<float>(i) * glm::two_pi<float>() / static_cast<float>(around);
            const Vector3 out =
                wide * std::cos(angle) + thick * (std::sin(angle) * solid.shape->thicknessRatio);
            Add(ring.center + out * ring.radius, Vector3(0), solid.ColorAt(ring.axisPosition),
                MaterialOf(solid), weights);
        }
    }

    /// Calculates the vertex normals of all rings, starting at `first`, by averaging the normals of
    /// adjacent triangles.
    void ComputeNormals(uint32_t first, std::size_t firstIndex, uint32_t around) {
        for (std::size_t i = firstIndex; i < mesh.indices.size(); i += 3) {
            auto& a = mesh.vertices[mesh.indices[i]];
            auto& b = mesh.vertices[mesh.indices[i + 1]];
            auto& c = mesh.vertices[mesh.indices[i + 2]];
            const Vector3 normal = glm::cross(b.position - a.position, c.position - a.position);
            for (ModelVertex* vertex : {&a, &b, &c}) vertex->normal += normal;
        }
        for (uint32_t ring = first; ring < mesh.vertices.size(); ring += around + 1) {
            ModelVertex &start = mesh.vertices[ring], &end = mesh.vertices[ring + around];
            start.normal = end.normal = start.normal + end.normal;
            for (uint32_t i = 0; i <= around; ++i) {
                Vector3& normal = mesh.vertices[ring + i].normal;
                normal = glm::normalize(normal + 1e-12f);
            }
        }
    }

    static bool IsConical(const Solid& tube) {
        for (std::size_t i = 1; i < tube.path.size(); ++i) {
            const Vector4 direction = tube.path[i] - tube.path[i - 1];
            if (std::abs(direction.w) > 0.7f * glm::length(Vector3(direction))) return true;
        }
        return false;
    }

    /// A point on the surface, with the axes for painting around it.
    struct Spot {
        Vector3 center, right, up;
        std::vector<Solid> on;
        std::optional<Joint> joint;
    };

    /// Returns the spot on the surface nearest to `point`. Ignores limbs that grow out of the
    /// painted part, because they cover the paint.
    static Spot SpotAt(Vector3 point, float degrees, std::vector<Solid> on) {
        const auto under = std::min_element(
            on.begin(), on.end(),
            [&](const auto& a, const auto& b) { return a.Distance(point) < b.Distance(point); });
        const auto isLimb = [](Joint joint) { return joint > Joint::Crest; };
        std::erase_if(on, [&, joint = under->joint](const Solid& solid) {
            return solid.joint != joint && (isLimb(joint) || isLimb(solid.joint));
        });
        const Vector3 center = ProjectOntoSurface(on, point);
        const Vector3 out = glm::normalize(Gradient(on, center));
        const Vector3 above = std::abs(out.y) > 0.9f ? Vector3(0, 0, -out.y) : Vector3(0, 1, 0);
        const Vector3 right = glm::normalize(glm::cross(above, out)), up = glm::cross(out, right);
        const float angle = glm::radians(degrees);
        return {center,
                right * std::cos(angle) + up * std::sin(angle),
                up * std::cos(angle) - right * std::sin(angle),
                on,
                {}};
    }

    uint32_t AddPaint(const Spot& spot, Vector2 place, Vector3 color, float soft, float glow) {
        const Vector3 point =
            ProjectOntoSurface(spot.on, spot.center + spot.right * place.x + spot.up * place.y);
        auto [under, weights] = SkinAt(spot.on, point);
        if (spot.joint) {
            weights = {};
            weights[*spot.joint] = 1;
        }
        const Vector3 normal = glm::normalize(Gradient(spot.on, point));
        return Add(point + normal * paintOffset, normal, glm::mix(color, under, soft), {glow, 0, 0},
                   weights);
    }

    void AddOval(const Spot& spot, Vector2 middle, Vector2 size, Vector3 low, Vector3 high,
                 float soft, float glow) {
        const int around = Coarsen(size.x + size.y > 0.08f ? 24 : 12, 9);
        const int rings =
            Coarsen(glm::clamp(static_cast<int>(std::max(size.x, size.y) / 0.024f), 2, 7), 2);
        ++layer;
        paintOffset = 0.001f + std::min(std::max(size.x, size.y) * 0.004f, 0.003f);
        const auto first = static_cast<uint32_t>(mesh.vertices.size());
        for (int i = 0; i <= rings; ++i) {
            const float fraction = static_cast<float>(i) / static_cast<float>(rings);
            for (int j = 0; j <= around; ++j) {
                const float angle =
                    static_cast<float>(j) * glm::two_pi<float>() / static_cast<float>(around);
                const Vector2 out = Vector2(std::cos(angle), std::sin(angle)) * fraction;
                AddPaint(spot, middle + out * size,
                         glm::mix(low, high, glm::smoothstep(-0.9f, 0.9f, out.y)),
                         soft * fraction * fraction, glow);
            }
        }
        AddGrid(first, rings, around);
    }

    void AddLine(const Spot& spot, const PaintMark& mark, bool isRight, Vector3 color) {
        ++layer;
        paintOffset = 0.001f;
        std::vector<Vector2> curve = SampleSpline(mark.linePoints, 6);
        for (Vector2& point : curve) point.x *= isRight ? -1 : 1;
        const auto first = static_cast<uint32_t>(mesh.vertices.size());
        for (std::size_t i = 0; i < curve.size(); ++i) {
            const Vector2 direction =
                glm::normalize(curve[std::min(i + 1, curve.size() - 1)] - curve[i ? i - 1 : 0]);
            const float fraction = static_cast<float>(i) / static_cast<float>(curve.size() - 1);
            const float width = mark.halfLineWidth *
                                std::sqrt(std::max(1 - std::pow(fraction * 2 - 1, 4.0f), 0.0f));
            const Vector2 side = Vector2(-direction.y, direction.x) * width;
            AddPaint(spot, curve[i] + side, color, 0, mark.glow);
            AddPaint(spot, curve[i] - side, color, 0, mark.glow);
        }
        AddGrid(first, static_cast<int>(curve.size()) - 1, 1);
    }

    Vector3 GetPaintColor(const std::string& name) const {
        return name == "ink" ? ink : GetNamedColor(description, name);
    }

    void AddMark(const PaintMark& mark, const std::vector<Solid>& on) {
        const Vector3 low = GetPaintColor(mark.color),
                      high = mark.tipColor.empty() ? low : GetPaintColor(mark.tipColor);
        for (const bool isRight : {false, true}) {
            if (isRight && (mark.position.x == 0 || mark.isOneSided)) continue;
            const float side = isRight ? -1 : 1;
            const Spot spot = SpotAt(mark.position * Vector3(side, 1, 1), mark.rotation * side, on);
            if (mark.linePoints.empty()) {
                AddOval(spot, Vector2(0), mark.size, low, high, mark.softness, mark.glow);
            } else {
                AddLine(spot, mark, isRight, low);
            }
        }
    }

    void AddEyes(const std::vector<Solid>& on) {
        const Eyes& eyes = description.eyes;
        const Vector3 iris = GetPaintColor(eyes.color);
        const Vector2 size = eyes.size;
        const uint8_t under = layer;
        for (const float side : {1.0f, -1.0f}) {
            layer = under;
            Spot spot = SpotAt(eyes.position * Vector3(side, 1, 1), eyes.rotation * side, on);
            spot.joint = Joint::Eyes;
            AddOval(spot, {0, 0}, size, ink, ink, 0, 1);
            AddOval(spot, size * Vector2(0, -0.1f), size * Vector2(0.8f, 0.82f), iris,
                    glm::mix(ink, iris, 0.12f), 0, 1);
            AddOval(spot, size * Vector2(0, 0.02f), size * Vector2(0.46f, 0.5f), ink, ink, 0, 1);
            AddOval(spot, size * Vector2(-0.28f, 0.42f), size * Vector2(0.34f, 0.34f), white, white,
                    0, 1);
            AddOval(spot, size * Vector2(0.34f, -0.42f), size * Vector2(0.16f, 0.15f), white, white,
                    0, 1);
        }
    }

    int Coarsen(int count, int minCount) const {
        return std::max(static_cast<int>(static_cast<float>(count) / coarseness + 0.5f), minCount);
    }

    /// Flips the x axis, which points to the model's left in files, but to its right in a `Model`.
    void Mirror() {
        for (ModelVertex& vertex : mesh.vertices) {
            vertex.position.x *= -1;
            vertex.normal.x *= -1;
        }
    }

    /// Removes triangles far below the ground.
    void RemoveBuriedTriangles() {
        constexpr float depth = -1;
        std::vector<uint32_t> remainingIndices;
        const auto keep = [&](std::size_t from, std::size_t to) {
            for (std::size_t i = from; i < to; i += 3) {
                const auto corners = std::span(mesh.indices).subspan(i, 3);
                if (std::ranges::all_of(corners, [&](uint32_t corner) {
                        return mesh.vertices[corner].position.y < depth;
                    })) {
                    continue;
                }
                remainingIndices.insert(remainingIndices.end(), corners.begin(), corners.end());
            }
            return remainingIndices.size();
        };
        const std::size_t solid = mesh.opaqueIndexEnd, painted = mesh.paintIndexEnd;
        mesh.opaqueIndexEnd = keep(0, solid);
        mesh.paintIndexEnd = keep(solid, painted);
        keep(painted, mesh.indices.size());
        mesh.indices = std::move(remainingIndices);
    }

    /// Corrects the winding order of all triangles, so that they face outwards.
    void FixWinding() {
        for (std::size_t i = 0; i < mesh.indices.size(); i += 3) {
            const ModelVertex &a = mesh.vertices[mesh.indices[i]],
                              &b = mesh.vertices[mesh.indices[i + 1]],
                              &c = mesh.vertices[mesh.indices[i + 2]];
            if (glm::dot(glm::cross(b.position - a.position, c.position - a.position),
                         a.normal + b.normal + c.normal) < 0) {
                std::swap(mesh.indices[i + 1], mesh.indices[i + 2]);
            }
        }
    }

    /// Calculates the ambient occlusion, which darkens vertices near other parts.
    void ComputeAmbientOcclusion() {
        auto cone = cones.begin();
        for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
            ModelVertex& vertex = mesh.vertices[i];
            if (cone != cones.end() && i == cone->end) ++cone;
            const bool isCone = cone != cones.end() && i >= cone->first;
            float shade = 0;
            for (const float step : {0.03f, 0.08f, 0.16f}) {
                const Vector3 point = vertex.position + vertex.normal * step;
                float distance = step;
                for (const Solid& solid : allSolids) {
                    if (solid.shape->clear > 0 || solid.shape->glow > 0) continue;
                    if (isCone && solid.center == cone->center) continue;
                    if (glm::distance(point, solid.center) - solid.boundingRadius > distance)
                        continue;
                    distance = std::min(distance, solid.Distance(point));
                }
                shade += (step - distance) / step / 3;
            }
            vertex.color[3] = Bytes(Vector4(1 - shade))[0];
        }
    }

    const ModelDescription& description;
    const float coarseness;
    ModelMesh mesh;
    std::vector<Solid> allSolids;
    /// The vertices of a steep tube. The tube's solid is thicker than its mesh, so it is ignored
    /// when calculating the ambient occlusion of these vertices.
    struct Cone {
        std::size_t first, end;
        Vector3 center;
    };
    std::vector<Cone> cones;
    uint8_t layer = 0;  // Paint on higher layers covers paint on lower ones.
    float paintOffset = 0.001f;
    float area = 0;
};

}  // namespace

ModelMesh BuildModelMesh(const ModelDescription& description, Detail detail) {
    return ModelMeshBuilder(description, detail).Build();
}

}  // namespace ruvo::host
