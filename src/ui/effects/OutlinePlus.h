#pragma once

#include "host/ui/Graphic.h"

namespace ruvo::UIExtension {

/// A thick outline, drawn as a square grid of copies behind the graphic.
class OutlinePlus : public host::Outline {
public:
    void ModifyMesh(host::Mesh& mesh) override;

    /// The number of copies on each side. If 0 or less, it is derived from the effect distance.
    int32_t Iteration() const { return iteration; }
    void SetIteration(int32_t value);
    int32_t CalculatedIteration() const { return CalculateIteration(-1); }
    /// Returns the number of copies to draw on each side, limited to keep the mesh below
    /// `maxVerteces`. A negative `vertexCount` disables the limit.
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
