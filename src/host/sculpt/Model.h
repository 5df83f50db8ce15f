#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <vector>

#include "host/sculpt/Joint.h"
#include "host/sculpt/Sculpture.h"

namespace ruvo::host {

struct ModelVertex {
    Vector3 position{0}, normal{0};
    /// The last one is how much daylight gets there.
    std::array<uint8_t, 4> color{};
    /// Glow, outline, clearness and the layer of paint.
    std::array<uint8_t, 4> paint{};
    std::array<uint8_t, 4> joints{}, weights{};
};

struct ModelMesh {
    std::vector<ModelVertex> vertices;
    std::vector<uint32_t> indices;
    /// What follows them is paint, which has no outline.
    std::size_t solidIndices = 0;
    /// And what follows these can be seen through.
    std::size_t paintedIndices = 0;
};

/// A coarse mesh is for machines without a graphics chip.
enum class Detail { Fine, Coarse };

/// Makes a sculpture's skin, pieces and paint. Takes some 20 ms.
ModelMesh Sculpt(const Sculpture& sculpture, Detail detail);

/// A shape that can be drawn and moved: x right, y up, the face towards z.
class Model {
public:
    explicit Model(Sculpture sculpture);
    Model(const Model&) = delete;
    Model& operator=(const Model&) = delete;

    /// A number that no other model of the running program has.
    uint64_t Id() const { return id; }
    const std::string& Element() const { return sculpture.element; }
    /// How large a unit of the model is in the world.
    float Size() const { return sculpture.size; }

    /// Where each joint turns.
    const PerJoint<Vector3>& Joints() const { return joints; }
    Vector3 Low() const { return low; }
    Vector3 High() const { return high; }

    /// The box at rest around what a joint holds.
    struct Part {
        Joint joint;
        Vector3 low, high;
    };
    const std::vector<Part>& Parts() const { return parts; }

    /// Parts of the body that may come to the ground.
    struct Sole {
        Joint joint;
        Vector3 place;
    };
    const std::vector<Sole>& Soles() const { return soles; }

    /// Made at its first use.
    const ModelMesh& Mesh(Detail detail) const;

private:
    Sculpture sculpture;
    uint64_t id;
    PerJoint<Vector3> joints{};
    Vector3 low{0}, high{0};
    std::vector<Part> parts;
    std::vector<Sole> soles;
    mutable std::array<std::unique_ptr<const ModelMesh>, 2> meshes;
};

using ModelPtr = std::shared_ptr<const Model>;

/// Reads the file of a model.
Sculpture ReadSculpture(std::string_view path);

/// The model of an asset, such as "Creatures/Cindle"; read at its first use. Fails with the mistake
/// in its file.
ModelPtr FindModel(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonForm<host::ModelPtr> {
    static void Read(const Json& json, host::ModelPtr& value, const JsonPlace& place);
};

}  // namespace ruvo
