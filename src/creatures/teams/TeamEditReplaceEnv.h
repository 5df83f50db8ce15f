#pragma once

#include <array>
#include <map>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/NodePool.h"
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
    /// Sets the `rimPower` of the model's materials. Lower values make the rim light wider.
    void ChangeRimValue(float f);

private:
    std::vector<host::Ref<host::ModelRenderer>> meshs;
    host::Ref<ruvo::AnimatControl> animateControl;
};

/// A pool of creature models for a stage.
class CreatureModelPool {
public:
    /// Returns a pooled or new model. Logs a warning and returns null if the model doesn't exist.
    TeamEditChar3D* Take(const std::string& src, host::Node& parent);
    void Put(TeamEditChar3D& model) { pools[model.GetNode().Name()].Put(model); }

private:
    std::unordered_map<std::string, NodePool<TeamEditChar3D>> pools;
};

/// A 3D stage that shows the members of a team side by side, each in an environment that matches
/// its nature. It is rendered at screen size to `ViewCamera().renderTarget`.
class TeamEditReplaceEnv final : public ReplaceableEnvObject {
public:
    void OnCreated() override;

    /// Shows the player's creatures with these UIDs. Empty UIDs clear their position.
    void Init(std::span<const std::string> ruvoUIDs, Vector3 posOffset);
    void Init(const RuvoList& ruvoList, Vector3 posOffset);
    /// `pos` is 0 for the middle, 1 for the left and 2 for the right. Null clears the position.
    void ChangeRuvo(int32_t pos, const Ruvo* ruvo);

    TeamEditChar3D* CurrentChar(int32_t pos) const { return slots.at(std::size_t(pos)).ruvo.Get(); }
    host::Camera& ViewCamera() const { return *camera; }

private:
    struct Slot {
        host::Ref<TeamEditChar3D> ruvo;
        host::Ref<host::Node> env;
        Def::Nature nature{};
    };

    host::Node* TakeEnv(Def::Nature nature, host::Node& parent);
    void Clear(Slot& slot);

    Vector3 offset{0};
    CreatureModelPool modelPool;
    std::map<Def::Nature, NodePool<host::Node>> envPools;
    std::array<Slot, Def::MaxTeamMemberCount> slots;
    host::Part<host::Camera> camera{this, "Main Camera"};
    host::Part<host::Node> charLocatorM{this, "CharLocatorM"}, charLocatorL{this, "CharLocatorL"},
        charLocatorR{this, "CharLocatorR"};
    host::Part<host::Node> envLocatorM{this, "CharLocatorM/EnvLocator"},
        envLocatorL{this, "CharLocatorL/EnvLocator"}, envLocatorR{this, "CharLocatorR/EnvLocator"};
};

}  // namespace ruvo
