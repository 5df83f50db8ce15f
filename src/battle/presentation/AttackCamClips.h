#pragma once

#include <optional>

#include "base/OrderedMap.h"
#include "battle/presentation/CameraClips.h"

/// Camera clips for attacks.
namespace ruvo {

/// The participants in an attack, used to frame the shot.
struct AttackParticipants {
    struct Attacker {
        host::Ref<CharacterBody> body;
        /// The position from which the attacker strikes, or `std::nullopt` if it stays in place.
        std::optional<Vector3> strikePosition;
        host::Ref<CharacterBody> target = nullptr;
        bool hasStruck = false;
    };
    std::vector<Attacker> attackers;
    std::vector<host::Ref<CharacterBody>> targets;
    /// True if the attackers are casting buffs or debuffs instead of striking.
    bool isSpell = false;
    /// True if more skills follow immediately, in a shot of their own.
    bool hasFollowUp = false;

    /// Returns null if `body` isn't an attacker.
    const Attacker* FindAttacker(const CharacterBody& body) const;
    bool IsHit(const CharacterBody& body) const;
};

/// The camera clip for attacks. It shows the attackers and targets from a fixed angle, and moves in
/// for the hit.
class BattleAttackCamClip final : public BaseCameraClip {
public:
    void OnAwake() override { camPosition = camPos.Get(); }
    void Clear() override;
    void OnStop() override;
    void Play() override;
    void OnUpdate() override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Attack; }

    /// Sets the participants, then selects and returns the best camera setting. `views` contains
    /// the IDs to choose from.
    const CameraSettingData& SetParticipants(AttackParticipants value,
                                             const std::vector<int32_t>& views);
    /// Removes an attacker from the shot after its strike. A ranged attacker stays if it would
    /// otherwise be partly off-screen, unless removing it brings the camera much closer to the
    /// target.
    void Dismiss(const CharacterBody& attacker);
    /// True if all attackers have struck and the camera would have to move far back to keep the
    /// targets in view.
    bool MustMoveFarBack() const;
    bool HasFollowUp() const { return participants.hasFollowUp; }

private:
    /// A predicted snapshot of all fighters. Those in `subjects` must be visible; those in `others`
    /// may block the view.
    struct Moment {
        std::vector<BodyShape> subjects, others;
        /// The attackers after returning to their original positions.
        std::vector<BodyShape> back;
        /// The facing directions of the participants in each hit, keyed by target.
        OrderedMap<const CharacterBody*, std::vector<Vector3>> facings;
        View GetView(host::Quaternion rotation) const;
        /// Returns the cost of the view with this rotation. Lower is better.
        float GetCost(host::Quaternion rotation) const;
        /// Returns a penalty for participants that face away from the camera. It is 0 if at least
        /// one face is visible in each hit.
        float FacingPenalty(host::Quaternion rotation) const;
    };

    /// Predicts the fighters' positions at the start of the attack or, if `atHit` is true, at the
    /// moment of the hit.
    Moment PredictMoment(bool atHit) const;
    host::Quaternion GetCameraRotation(const CameraSettingData& data) const;
    /// Returns the bounds to keep in view. A spell initially shows only the casters.
    std::vector<ObjectBounds> CurrentBounds() const;
    /// True if the camera would be much closer to the target in a shot of `next`.
    bool WouldBeMuchCloser(const AttackParticipants& next) const;
    /// True if a shot of `next` would cut off part of `body`.
    bool WouldBeCutOff(const CharacterBody& body, const AttackParticipants& next) const;
    /// Moves the camera towards the best position for the remaining participants.
    void MoveCamera();

    AttackParticipants participants;
    const CameraSettingData* setting = nullptr;
    /// The camera's velocity, or `std::nullopt` before the first frame of the shot.
    std::optional<Vector3> speed;
    /// The game time at which the shot started.
    double start = 0;
    UnobstructedView view;
    host::Part<host::Node> camPos{this, "CamPos"};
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

    void SetAttacker(const CharacterBody& body, const CharacterBody& rival) {
        attacker = &body;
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
