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
    /// Sets the `rimPower` of the model's materials. Lower values widen the rim light.
    void ChangeRimValue(float rimPower);

private:
    std::vector<host::Ref<host::ModelRenderer>> meshs;
    host::Ref<ruvo::AnimatControl> animateControl;
};

/// A pool of creature models for a 3D stage.
class CreatureModelPool {
public:
    /// Returns a pooled model, instantiating one if necessary. If the model doesn't exist, logs a
    /// warning and returns null.
    TeamEditChar3D* Acquire(const std::string& modelName, host::Node& parent);
    void Release(TeamEditChar3D& model) { pools[model.GetNode().Name()].Release(model); }

private:
    std::unordered_map<std::string, NodePool<TeamEditChar3D>> pools;
};

/// A 3D stage that shows the members of a team side by side. It is rendered to
/// `ViewCamera().renderTarget`.
class TeamEditReplaceEnv final : public ReplaceableEnvObject {
public:
    void OnCreated() override;

    /// Shows the player's creatures with the given UIDs. Empty and unknown UIDs clear their slots.
    void Init(std::span<const std::string> ruvoUids, Vector3 posOffset);
    void Init(const RuvoList& ruvoList, Vector3 posOffset);
    /// Replaces the creature in the middle (0), left (1) or right (2) slot. Pass null to clear the
    /// slot.
    void ChangeRuvo(int32_t pos, const Ruvo* ruvo);

    TeamEditChar3D* GetCreatureModel(int32_t pos) const {
        return slots.at(std::size_t(pos)).ruvo.Get();
    }
    host::Camera& ViewCamera() const { return *camera; }

private:
    struct Slot {
        host::Ref<TeamEditChar3D> ruvo;
        host::Ref<host::Node> environment;
        Def::Nature nature{};
    };

    host::Node* AcquireEnvironment(Def::Nature nature, host::Node& parent);
    void Clear(Slot& slot);

    Vector3 offset{0};
    CreatureModelPool modelPool;
    std::map<Def::Nature, NodePool<host::Node>> environmentPools;
    std::array<Slot, Def::MaxTeamMemberCount> slots;
    host::Part<host::Camera> camera{this, "Main Camera"};
    host::Part<host::Node> middleRuvoAnchor{this, "CharLocatorM"},
        leftRuvoAnchor{this, "CharLocatorL"}, rightRuvoAnchor{this, "CharLocatorR"};
    host::Part<host::Node> middleEnvironmentAnchor{this, "CharLocatorM/EnvLocator"},
        leftEnvironmentAnchor{this, "CharLocatorL/EnvLocator"},
        rightEnvironmentAnchor{this, "CharLocatorR/EnvLocator"};
};

}  // namespace ruvo
