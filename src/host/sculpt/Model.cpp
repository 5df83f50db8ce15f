#include "host/sculpt/Model.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <unordered_map>

#include "base/Services.h"
#include "host/device/Assets.h"
#include "host/device/Files.h"
#include "host/objects/Templates.h"
#include "host/render/Texture.h"
#include "host/sculpt/Solid.h"

namespace ruvo::host {

namespace {

namespace fs = std::filesystem;

/// Flips the x axis, which points to the model's left in files, but to its right in a `Model`.
constexpr Vector3 mirror(-1, 1, 1);

/// True if the parts of a joint may stand on the ground. Ears, tails and wings may sink into it.
bool CanTouchGround(Joint joint) {
    return joint <= Joint::Body || (joint >= Joint::LeftArm && joint <= Joint::RightLeg);
}

/// Throws if the colour or the piece to paint on doesn't exist. The colour "ink" is built in.
void CheckPaint(const ModelDescription& description, const std::string& color,
                const std::string& pieceName) {
    if (color != "ink") GetNamedColor(description, color);
    const auto& pieces = description.pieces;
    if (pieceName.empty() ? description.body.empty()
                          : std::ranges::find(pieces, pieceName, &Shape::name) == pieces.end()) {
        throw std::runtime_error("Can't paint on the unknown piece \"" + pieceName + "\"");
    }
}

}  // namespace

Model::Model(ModelDescription source) : description(std::move(source)), id(GenerateResourceId()) {
    for (const PaintMark& mark : description.paintMarks) {
        CheckPaint(description, mark.color, mark.pieceName);
        if (!mark.tipColor.empty()) CheckPaint(description, mark.tipColor, mark.pieceName);
    }
    const Eyes& eyes = description.eyes;
    if (eyes.size.x > 0) CheckPaint(description, eyes.color, eyes.pieceName);
    for (std::size_t i = 0; i < jointCount; ++i) {
        jointPivots[i] = jointPivots[ParentOf(Joint(i))];
        for (const auto& [name, place] : description.jointPivots) {
            if (FindJoint(name, false) == Joint(i)) jointPivots[i] = place * mirror;
            if (FindJoint(name, true) == Joint(i)) jointPivots[i] = place;
        }
    }
    jointPivots[Joint::Eyes] = description.eyes.position * Vector3(0, 1, 1);

    const bool isCreature = !description.element.empty();
    boundsMin = Vector3(1e9f);
    boundsMax = -boundsMin;
    for (const auto* shapes : {&description.body, &description.pieces}) {
        for (const Solid& solid : CreateSolids(description, *shapes)) {
            auto part = std::ranges::find(parts, solid.joint, &Part::joint);
            if (part == parts.end()) {
                part = parts.insert(part, {solid.joint, Vector3(1e9f), Vector3(-1e9f)});
            }
            for (const Vector3 corner : solid.ExtremePoints()) {
                const Vector3 position = corner * mirror;
                boundsMin = glm::min(boundsMin, position);
                boundsMax = glm::max(boundsMax, position);
                part->boundsMin = glm::min(part->boundsMin, position);
                part->boundsMax = glm::max(part->boundsMax, position);
                constexpr float standing = 0.12f;
                if (isCreature && position.y < standing && CanTouchGround(solid.joint)) {
                    groundContacts.push_back({solid.joint, position});
                }
            }
        }
    }
}

const ModelMesh& Model::Mesh(Detail detail) const {
    auto& mesh = meshes[static_cast<std::size_t>(detail)];
    if (!mesh) mesh = std::make_unique<const ModelMesh>(BuildModelMesh(description, detail));
    return *mesh;
}

ModelDescription ReadModelDescription(std::string_view path) {
    const std::string name = std::string(path) + ".json";
    const auto text = ReadFile(Service<Assets>().Find(name));
    if (!text) throw std::invalid_argument("Can't find the model \"" + name + "\"");
    ModelDescription description;
    ReadJson(ParseJson(*text, name), description, JsonPath::HandWritten(name));
    return description;
}

ModelPtr LoadModel(std::string_view path) {
    struct CachedModel {
        ModelPtr model;
        fs::path file;
        fs::file_time_type written;
    };
    struct ModelCache {
        std::unordered_map<std::string, CachedModel> known;
    };
    // A download may have replaced the file.
    const fs::path file = Service<Assets>().Find(std::string(path) + ".json");
    const auto written = ModificationTime(file);
    CachedModel& known = Service<ModelCache>().known[std::string(path)];
    if (!known.model || known.file != file || known.written != written) {
        ModelDescription description = ReadModelDescription(path);
        try {
            known = {std::make_shared<const Model>(std::move(description)), file, written};
        } catch (const std::runtime_error& problem) {
            JsonPath(std::string(path) + ".json").ThrowError(problem.what());
        }
    }
    return known.model;
}

}  // namespace ruvo::host

namespace ruvo {

void JsonSerializer<host::ModelPtr>::Read(const Json& json, host::ModelPtr& value,
                                          const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.ThrowMismatch("the path of a model", json);
    const auto& path = json.get_ref<const std::string&>();
    const std::string file = path + ".json";
    if (!Service<host::Assets>().Exists(file))
        jsonPath.ThrowError("can't find the model \"" + path + "\"");
    Service<host::Templates>().AddDependency(file);
    value = host::LoadModel(path);
}

}  // namespace ruvo
