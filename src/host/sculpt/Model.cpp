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
void CheckPaint(const Sculpture& sculpture, const std::string& color, const std::string& on) {
    if (color != "ink") GetNamedColor(sculpture, color);
    const auto& pieces = sculpture.pieces;
    if (on.empty() ? sculpture.body.empty()
                   : std::ranges::find(pieces, on, &Shape::name) == pieces.end()) {
        throw std::runtime_error("Can't paint on the unknown piece \"" + on + "\"");
    }
}

}  // namespace

Model::Model(Sculpture source) : sculpture(std::move(source)), id(NewResourceId()) {
    for (const Mark& mark : sculpture.marks) {
        CheckPaint(sculpture, mark.color, mark.on);
        if (!mark.tip.empty()) CheckPaint(sculpture, mark.tip, mark.on);
    }
    const Eyes& eyes = sculpture.eyes;
    if (eyes.size.x > 0) CheckPaint(sculpture, eyes.color, eyes.on);
    for (std::size_t i = 0; i < jointCount; ++i) {
        joints[i] = joints[ParentOf(Joint(i))];
        for (const auto& [name, place] : sculpture.joints) {
            if (FindJoint(name, false) == Joint(i)) joints[i] = place * mirror;
            if (FindJoint(name, true) == Joint(i)) joints[i] = place;
        }
    }
    joints[Joint::Eyes] = sculpture.eyes.at * Vector3(0, 1, 1);

    const bool isCreature = !sculpture.element.empty();
    boundsMin = Vector3(1e9f);
    boundsMax = -boundsMin;
    for (const auto* shapes : {&sculpture.body, &sculpture.pieces}) {
        for (const Solid& solid : CreateSolids(sculpture, *shapes)) {
            auto part = std::ranges::find(parts, solid.joint, &Part::joint);
            if (part == parts.end()) {
                part = parts.insert(part, {solid.joint, Vector3(1e9f), Vector3(-1e9f)});
            }
            for (const Vector3 corner : solid.ExtremePoints()) {
                const Vector3 place = corner * mirror;
                boundsMin = glm::min(boundsMin, place);
                boundsMax = glm::max(boundsMax, place);
                part->boundsMin = glm::min(part->boundsMin, place);
                part->boundsMax = glm::max(part->boundsMax, place);
                constexpr float standing = 0.12f;
                if (isCreature && place.y < standing && CanTouchGround(solid.joint)) {
                    groundContacts.push_back({solid.joint, place});
                }
            }
        }
    }
}

const ModelMesh& Model::Mesh(Detail detail) const {
    auto& mesh = meshes[static_cast<std::size_t>(detail)];
    if (!mesh) mesh = std::make_unique<const ModelMesh>(Sculpt(sculpture, detail));
    return *mesh;
}

Sculpture ReadSculpture(std::string_view path) {
    const std::string name = std::string(path) + ".json";
    const auto text = ReadFile(Service<Assets>().Find(name));
    if (!text) throw std::invalid_argument("Can't find the model \"" + name + "\"");
    Sculpture sculpture;
    ReadJson(ParseJson(*text, name), sculpture, JsonPath::HandWritten(name));
    return sculpture;
}

ModelPtr FindModel(std::string_view path) {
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
        Sculpture sculpture = ReadSculpture(path);
        try {
            known = {std::make_shared<const Model>(std::move(sculpture)), file, written};
        } catch (const std::runtime_error& problem) {
            JsonPath(std::string(path) + ".json").Fail(problem.what());
        }
    }
    return known.model;
}

}  // namespace ruvo::host

namespace ruvo {

void JsonSerializer<host::ModelPtr>::Read(const Json& json, host::ModelPtr& value,
                                          const JsonPath& jsonPath) {
    if (!json.is_string()) jsonPath.FailExpecting("the path of a model", json);
    const auto& path = json.get_ref<const std::string&>();
    const std::string file = path + ".json";
    if (!Service<host::Assets>().Exists(file))
        jsonPath.Fail("can't find the model \"" + path + "\"");
    Service<host::Templates>().AddDependency(file);
    value = host::FindModel(path);
}

}  // namespace ruvo
