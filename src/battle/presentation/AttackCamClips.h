#pragma once

#include <optional>

#include "base/OrderedMap.h"
#include "battle/presentation/CameraClips.h"

/// Camera clips for attacks.
namespace ruvo {

/// The participants in an attack, used to frame the camera shot.
struct AttackParticipants {
    struct Attacker {
        host::Ref<CharacterBody> body;
        /// The attacker's position when it strikes, or `std::nullopt` if it attacks from where it
        /// stands.
        std::optional<Vector3> strikePosition;
        host::Ref<CharacterBody> target = nullptr;
        bool hasStruck = false;
    };
    std::vector<Attacker> attackers;
    std::vector<host::Ref<CharacterBody>> targets;
    /// True if the attackers are casting buffs or debuffs instead of striking.
    bool isSpell = false;
    /// True if another skill with its own camera shot follows immediately.
    bool hasFollowUp = false;

    /// Returns the attacker represented by `body`, or null if `body` isn't an attacker.
    const Attacker* FindAttacker(const CharacterBody& body) const;
    bool IsHit(const CharacterBody& body) const;
};

/// The camera clip for attacks. Frames the attackers and their targets.
class BattleAttackCamClip final : public BaseCameraClip {
public:
    void OnAwake() override { camPosition = cameraAnchor.Get(); }
    void Clear() override;
    void OnStop() override;
    void Play() override;
    void OnUpdate() override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Attack; }

    /// Sets the participants. Returns the camera setting from `settingIds` that frames them best,
    /// or the default setting if there is none.
    const CameraSettingData& SetParticipants(AttackParticipants value,
                                             const std::vector<int32_t>& settingIds);
    /// Stops framing an attacker after its strike. A ranged attacker may stay in frame if it would
    /// otherwise be cut off.
    void Dismiss(const CharacterBody& attacker);
    /// Returns true if all attackers have struck and the camera would have to pull back a long way
    /// to frame the remaining participants.
    bool MustPullBackFar() const;
    bool HasFollowUp() const { return participants.hasFollowUp; }

private:
    /// The predicted shapes of all fighters at a given moment. `subjects` must stay in frame.
    /// `otherFighters` may hide them.
    struct Snapshot {
        std::vector<BodyShape> subjects, otherFighters;
        /// The attackers' shapes after they have returned to their original positions.
        std::vector<BodyShape> back;
        /// The facing directions of each target and its melee attackers, keyed by target. Each
        /// vector's length is its weight.
        OrderedMap<const CharacterBody*, std::vector<Vector3>> facingDirections;
        View GetView(host::Quaternion rotation) const;
        /// Returns the cost of a view with this camera rotation. Lower is better.
        float GetViewCost(host::Quaternion rotation) const;
        /// Returns the total penalty for hits in which neither the target nor an attacker
        /// faces the camera.
        float GetFacingPenalty(host::Quaternion rotation) const;
    };

    /// Predicts the fighters' shapes at the start of the attack or, if `atHit` is true, at the
    /// moment of impact.
    Snapshot PredictSnapshot(bool atHit) const;
    host::Quaternion GetCameraRotation(const CameraSettingData& data) const;
    /// Returns the bounds that the camera must frame. At the start of a spell, these include only
    /// the casters.
    std::vector<ObjectBounds> GetBoundsToFrame() const;
    /// Returns true if framing `next` instead of the current participants would bring the camera
    /// much closer to the target.
    bool WouldMoveMuchCloser(const AttackParticipants& next) const;
    /// Returns true if framing `next` would cut off about half of `body`.
    bool WouldBeHalfCutOff(const CharacterBody& body, const AttackParticipants& next) const;
    /// Moves the camera towards the best position for the remaining participants.
    void UpdateCamera();

    AttackParticipants participants;
    const CameraSettingData* setting = nullptr;
    /// The camera's velocity, or `std::nullopt` before the first frame of the shot.
    std::optional<Vector3> speed;
    /// The game time at the start of the shot.
    double start = 0;
    UnobstructedView view;
    host::Part<host::Node> cameraAnchor{this, "CamPos"};
    host::Part<host::Node> lookAtGroup{this, "LookAtGroup"};
};

/// The camera clip for ultra skills: a close-up of the attacker.
class UltraCamClip final : public BaseCameraClip {
public:
    void Play() override;
    void OnUpdate() override;
    void OnStop() override;
    void OnMessage(std::string_view message, const std::any& argument) override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Attack; }

    void SetParticipants(const CharacterBody& attackerBody, const CharacterBody& rival) {
        attacker = &attackerBody;
        target = &rival;
    }

private:
    host::Ref<const CharacterBody> attacker, target;
    UnobstructedView view;
    host::Ref<host::Node> defaultPos;
    host::Part<host::Animator> animator{this, ""};

public:
    static constexpr auto fields = Fields(Field("defaultPos", &UltraCamClip::defaultPos));
};

}  // namespace ruvo
