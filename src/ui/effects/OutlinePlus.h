#pragma once

#include "host/ui/Graphic.h"

namespace ruvo::UIExtension {

/// A thick outline: a square grid of copies below the graphic.
class OutlinePlus : public host::Outline {
public:
    void ModifyMesh(host::Mesh& mesh) override;

    /// The copies on each side; below 1 they follow from the distance.
    int32_t Iteration() const { return iteration; }
    void SetIteration(int32_t value);
    int32_t CalculatedIteration() const { return CalculateIteration(-1); }
    /// Limited so that the grid keeps below `maxVerteces`; a negative count has no limit.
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
