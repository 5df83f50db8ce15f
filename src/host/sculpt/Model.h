#pragma once

#include <array>
#include <memory>
#include <string_view>
#include <vector>

#include "host/sculpt/Joint.h"
#include "host/sculpt/ModelDescription.h"

namespace ruvo::host {

struct ModelVertex {
    Vector3 position{0}, normal{0};
    /// Red, green, blue and ambient occlusion. An occlusion value of 255 means unoccluded.
    std::array<uint8_t, 4> color{};
    /// Glow, outline width, transparency and paint layer.
    std::array<uint8_t, 4> material{};
    std::array<uint8_t, 4> jointIndices{}, jointWeights{};
};

struct ModelMesh {
    std::vector<ModelVertex> vertices;
    /// The triangle indices, in this order: opaque parts, paint on the opaque parts, transparent
    /// parts.
    std::vector<uint32_t> indices;
    /// One past the last index of the opaque parts in `indices`.
    std::size_t opaqueIndexEnd = 0;
    /// One past the last index of the paint in `indices`.
    std::size_t paintIndexEnd = 0;
};

/// The mesh's level of detail. Coarse meshes are for software rendering.
enum class Detail { Fine, Coarse };

/// Builds the mesh for a model description. This takes about 20 ms.
ModelMesh BuildModelMesh(const ModelDescription& description, Detail detail);

/// A 3D model that can be rendered and animated. x points to the model's right, y up and z forward.
class Model {
public:
    explicit Model(ModelDescription description);
    Model(const Model&) = delete;
    Model& operator=(const Model&) = delete;

    /// Returns the unique ID that identifies the model to the renderer.
    uint64_t Id() const { return id; }
    /// Returns the creature's element, or an empty string for scenery.
    const std::string& Element() const { return description.element; }
    /// Returns the scale factor from model units to world units.
    float Scale() const { return description.size; }

    /// Returns the joints' pivots in the rest pose.
    const PerJoint<Vector3>& JointPivots() const { return jointPivots; }
    Vector3 BoundsMin() const { return boundsMin; }
    Vector3 BoundsMax() const { return boundsMax; }

    /// A part of the model that is moved by a single joint, with its bounding box in the rest pose.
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

    /// Returns the mesh at a level of detail, building it on first use.
    const ModelMesh& Mesh(Detail detail) const;

private:
    ModelDescription description;
    uint64_t id;
    PerJoint<Vector3> jointPivots{};
    Vector3 boundsMin{0}, boundsMax{0};
    std::vector<Part> parts;
    std::vector<GroundContact> groundContacts;
    mutable std::array<std::unique_ptr<const ModelMesh>, 2> meshes;
};

using ModelPtr = std::shared_ptr<const Model>;

/// Reads a model description from an asset such as "Creatures/Cindle". Throws if the file is
/// missing or invalid.
ModelDescription ReadModelDescription(std::string_view path);

/// Returns the model at an asset path such as "Creatures/Cindle", loading it on first use. Throws
/// if the file is missing or invalid.
ModelPtr LoadModel(std::string_view path);

}  // namespace ruvo::host

namespace ruvo {

template <>
struct JsonSerializer<host::ModelPtr> {
    static void Read(const Json& json, host::ModelPtr& value, const JsonPath& jsonPath);
};

}  // namespace ruvo
