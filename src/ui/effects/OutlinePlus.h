#pragma once

#include "host/ui/Graphic.h"

namespace ruvo::UIExtension {

/// Draws a thick outline by placing a square grid of offset copies behind the graphic.
class OutlinePlus : public host::Outline {
public:
    void ModifyMesh(host::Mesh& mesh) override;

    /// The number of copies on each side of the graphic. If 0 or less, derived from the effect
    /// distance.
    int32_t Iteration() const { return iteration; }
    void SetIteration(int32_t value);
    int32_t CalculatedIteration() const { return CalculateIteration(-1); }
    /// Returns the number of copies to draw on each side of the graphic, limited so that a grid of
    /// them has fewer than `maxVerteces` vertices. A negative `vertexCount` disables the limit.
    int32_t CalculateIteration(int32_t vertexCount) const;

    static constexpr int32_t maxVerteces = 65000;

private:
    int32_t iteration = 0;
    std::vector<host::Vertex> verts;

public:
    static constexpr auto fields =
        Fields(Field("iteration", &OutlinePlus::iteration), host::Outline::fields);
};

}  // namespace ruvo::UIExtension
