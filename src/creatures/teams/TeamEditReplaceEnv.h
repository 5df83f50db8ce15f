#pragma once

#include <array>
#include <map>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/Spares.h"
#include "creatures/body/AnimatControl.h"
#include "creatures/model/Ruvo.h"
#include "definitions/Character.h"
#include "host/objects/Part.h"
#include "host/render/Camera.h"
#include "host/render/ModelRenderer.h"
#include "ui/env/ReplaceableEnvObject.h"

namespace ruvo {

/// A creature's model on the team stage.
class TeamEditChar3D final : public host::Component {
public:
    void OnCreated() override;

    ruvo::AnimatControl* AnimateControl() const { return animateControl.Get(); }
    /// How wide the light at its edges is: the smaller the value, the wider.
    void ChangeRimValue(float f);

private:
    std::vector<host::Ref<host::ModelRenderer>> meshs;
    host::Ref<ruvo::AnimatControl> animateControl;
};

/// The models of a stage. One that has left is shown again when its species comes back.
class StageModels {
public:
    /// None, with a log entry, when there is no such model.
    TeamEditChar3D* Take(const std::string& src, host::Node& parent);
    void Put(TeamEditChar3D& model) { spares[model.GetNode().Name()].Put(model); }

private:
    std::unordered_map<std::string, Spares<TeamEditChar3D>> spares;
};

/// The stage of a team: its members side by side, each in the scenery of its nature. It shows
/// itself in a picture, `ViewCamera().picture`, which is as large as the screen.
class TeamEditReplaceEnv final : public ReplaceableEnvObject {
public:
    void OnCreated() override;

    /// The player's creatures by their uids. A free slot stays empty.
    void Init(std::span<const std::string> ruvoUIDs, Vector3 posOffset);
    void Init(const RuvoList& ruvoList, Vector3 posOffset);
    /// 0 is the middle, 1 the left, 2 the right. None makes the position empty.
    void ChangeRuvo(int32_t pos, const Ruvo* ruvo);

    TeamEditChar3D* CurrentChar(int32_t pos) const {
        return places.at(std::size_t(pos)).ruvo.Get();
    }
    host::Camera& ViewCamera() const { return *camera; }

private:
    struct Place {
        host::Ref<TeamEditChar3D> ruvo;
        host::Ref<host::Node> env;
        Def::Nature nature{};
    };

    host::Node* TakeEnv(Def::Nature nature, host::Node& parent);
    void Clear(Place& place);

    Vector3 offset{0};
    StageModels models;
    std::map<Def::Nature, Spares<host::Node>> sceneries;
    std::array<Place, Def::MaxTeamMemberCount> places;
    host::Part<host::Camera> camera{this, "Main Camera"};
    host::Part<host::Node> charLocatorM{this, "CharLocatorM"}, charLocatorL{this, "CharLocatorL"},
        charLocatorR{this, "CharLocatorR"};
    host::Part<host::Node> envLocatorM{this, "CharLocatorM/EnvLocator"},
        envLocatorL{this, "CharLocatorL/EnvLocator"}, envLocatorR{this, "CharLocatorR/EnvLocator"};
};

}  // namespace ruvo
