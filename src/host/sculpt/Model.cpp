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

/// Files see things from the front, so that their x points to the left.
constexpr Vector3 mirror(-1, 1, 1);

/// Ears, tails and wings may sink into the ground.
bool MayStand(Joint joint) {
    return joint <= Joint::Body || (joint >= Joint::LeftArm && joint <= Joint::RightLeg);
}

/// Paint needs a colour, and something that it lies on. There is always ink.
void CheckPaint(const Sculpture& sculpture, const std::string& color, const std::string& on) {
    if (color != "ink") ColorNamed(sculpture, color);
    const auto& pieces = sculpture.pieces;
    if (on.empty() ? sculpture.body.empty()
                   : std::ranges::find(pieces, on, &Shape::name) == pieces.end()) {
        throw std::runtime_error("There is no piece \"" + on + "\" to paint on");
    }
}

}  // namespace

Model::Model(Sculpture source) : sculpture(std::move(source)), id(NewPictureId()) {
    for (const Mark& mark : sculpture.marks) {
        CheckPaint(sculpture, mark.color, mark.on);
        if (!mark.tip.empty()) CheckPaint(sculpture, mark.tip, mark.on);
    }
    const Eyes& eyes = sculpture.eyes;
    if (eyes.size.x > 0) CheckPaint(sculpture, eyes.color, eyes.on);
    for (std::size_t i = 0; i < jointCount; ++i) {
        joints[i] = joints[ParentOf(Joint(i))];
        for (const auto& [name, place] : sculpture.joints) {
            if (JointNamed(name, false) == Joint(i)) joints[i] = place * mirror;
            if (JointNamed(name, true) == Joint(i)) joints[i] = place;
        }
    }
    joints[Joint::Eyes] = sculpture.eyes.at * Vector3(0, 1, 1);

    const bool isCreature = !sculpture.element.empty();
    low = Vector3(1e9f);
    high = -low;
    for (const auto* shapes : {&sculpture.body, &sculpture.pieces}) {
        for (const Solid& solid : SolidsOf(sculpture, *shapes)) {
            auto part = std::ranges::find(parts, solid.joint, &Part::joint);
            if (part == parts.end()) {
                part = parts.insert(part, {solid.joint, Vector3(1e9f), Vector3(-1e9f)});
            }
            for (const Vector3 corner : solid.Corners()) {
                const Vector3 place = corner * mirror;
                low = glm::min(low, place);
                high = glm::max(high, place);
                part->low = glm::min(part->low, place);
                part->high = glm::max(part->high, place);
                constexpr float standing = 0.12f;
                if (isCreature && place.y < standing && MayStand(solid.joint)) {
                    soles.push_back({solid.joint, place});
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
    if (!text) throw std::invalid_argument("There is no model \"" + name + "\".");
    Sculpture sculpture;
    ReadJson(ParseJson(*text, name), sculpture, JsonPlace::HandWritten(name));
    return sculpture;
}

ModelPtr FindModel(std::string_view path) {
    struct Known {
        ModelPtr model;
        fs::path file;
        fs::file_time_type written;
    };
    struct Models {
        std::unordered_map<std::string, Known> known;
    };
    // A download may have brought another file.
    const fs::path file = Service<Assets>().Find(std::string(path) + ".json");
    const auto written = WhenWritten(file);
    Known& known = Service<Models>().known[std::string(path)];
    if (!known.model || known.file != file || known.written != written) {
        Sculpture sculpture = ReadSculpture(path);
        try {
            known = {std::make_shared<const Model>(std::move(sculpture)), file, written};
        } catch (const std::runtime_error& problem) {
            JsonPlace(std::string(path) + ".json").Fail(problem.what());
        }
    }
    return known.model;
}

}  // namespace ruvo::host

namespace ruvo {

void JsonForm<host::ModelPtr>::Read(const Json& json, host::ModelPtr& value,
                                    const JsonPlace& place) {
    if (!json.is_string()) place.Expected("the path of a model", json);
    const auto& path = json.get_ref<const std::string&>();
    const std::string file = path + ".json";
    if (!Service<host::Assets>().Exists(file)) place.Fail("there is no model \"" + path + "\"");
    Service<host::Templates>().Follow(file);
    value = host::FindModel(path);
}

}  // namespace ruvo
