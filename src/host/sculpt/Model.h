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
    /// Red, green, blue and ambient occlusion. An occlusion value of 255 is fully lit.
    std::array<uint8_t, 4> color{};
    /// Glow, outline, transparency and paint layer.
    std::array<uint8_t, 4> paint{};
    std::array<uint8_t, 4> joints{}, weights{};
};

struct ModelMesh {
    std::vector<ModelVertex> vertices;
    /// The solid parts, then the paint on them, then the transparent parts.
    std::vector<uint32_t> indices;
    /// The end of the solid parts in `indices`.
    std::size_t solidIndexEnd = 0;
    /// The end of the paint in `indices`.
    std::size_t paintIndexEnd = 0;
};

/// The mesh resolution. Coarse meshes are for software rendering.
enum class Detail { Fine, Coarse };

/// Builds the mesh of a sculpture. This takes about 20 ms.
ModelMesh Sculpt(const Sculpture& sculpture, Detail detail);

/// A 3D model that can be drawn and animated. x points to the model's right, y up and z forward.
class Model {
public:
    explicit Model(Sculpture sculpture);
    Model(const Model&) = delete;
    Model& operator=(const Model&) = delete;

    /// A unique ID for the renderer.
    uint64_t Id() const { return id; }
    const std::string& Element() const { return sculpture.element; }
    /// The scale factor from model units to world units.
    float Size() const { return sculpture.size; }

    /// The pivots of the joints in the rest pose.
    const PerJoint<Vector3>& Joints() const { return joints; }
    Vector3 BoundsMin() const { return boundsMin; }
    Vector3 BoundsMax() const { return boundsMax; }

    /// The part of the model that is attached to a joint, with its bounding box in the rest pose.
    struct Part {
        Joint joint;
        Vector3 boundsMin, boundsMax;
    };
    const std::vector<Part>& Parts() const { return parts; }

    /// A point on the model that may touch the ground.
    struct GroundContact {
        Joint joint;
        Vector3 position;
    };
    const std::vector<GroundContact>& GroundContacts() const { return groundContacts; }

    /// Returns the mesh, and builds it on first use.
    const ModelMesh& Mesh(Detail detail) const;

private:
    Sculpture sculpture;
    uint64_t id;
    PerJoint<Vector3> joints{};
    Vector3 boundsMin{0}, boundsMax{0};
    std::vector<Part> parts;
    std::vector<GroundContact> groundContacts;
    mutable std::array<std::unique_ptr<const ModelMesh>, 2> meshes;
};

using ModelPtr = std::shared_ptr<const Model>;

/// Reads a model's description from its file.
Sculpture ReadSculpture(std::string_view path);

/// Returns the model of an asset such as "Creatures/Cindle", and loads it on first use. Throws if
/// the file is missing or invalid.
ModelPtr FindModel(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::ModelPtr> {
    static void Read(const Json& json, host::ModelPtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
