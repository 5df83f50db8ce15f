#pragma once

#include <optional>

#include "battle/presentation/CameraClips.h"

/// The cameras of attacks.
namespace ruvo {

/// Who is in the picture of an attack.
struct AttackCast {
    struct Attacker {
        host::Ref<CharacterBody> body;
        /// None when it stays on its place.
        std::optional<Vector3> strikesAt;
    };
    std::vector<Attacker> attackers;
    std::vector<host::Ref<CharacterBody>> targets;

    /// None when it doesn't attack.
    const Attacker* FindAttacker(const CharacterBody& body) const;
    bool IsHit(const CharacterBody& body) const;
    /// Whoever only shoots has the picture alone until that is done.
    bool ShowsTargets() const;
};

/// Goes as near as it can to those who attack, and with their blows to those who are hit.
class BattleAttackCamClip final : public BaseCameraClip {
public:
    void OnAwake() override { camPosition = camPos.Get(); }
    void Clear() override;
    void OnStop() override;
    void Play() override;
    void OnUpdate() override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Attack; }

    /// Chooses among the views those in which the attack is seen best: one in which it begins, and
    /// one to which the camera turns. Gives the first.
    const CameraSettingData& SetCast(AttackCast value, const std::vector<int32_t>& views);
    /// An attacker has struck, and is no longer followed.
    void Dismiss(const CharacterBody& attacker);

private:
    /// What belongs into a picture, and what could come before it.
    struct Moment {
        std::vector<Extent> seen, others;
    };
    struct View {
        const CameraSettingData* data = nullptr;
        host::Quaternion turn{1, 0, 0, 0};
    };

    Moment Start() const;
    Moment Blow() const;
    /// The camera should not have to turn far from the one before.
    View Choose(const std::vector<int32_t>& views, const Moment& moment, const View* before) const;
    host::Quaternion TurnOf(const CameraSettingData& view) const;
    /// By a share of the turn and of the way.
    void Approach(float turnShare, float share);

    AttackCast cast;
    /// Who has no part in the attack.
    std::vector<host::Ref<CharacterBody>> bystanders;
    View first, last;
    FreeView view;
    host::Part<host::Node> camPos{this, "CamPos"};
    host::Part<host::Node> lookAtGroup{this, "LookAtGroup"};
};

/// Stands before a creature that leads into another world.
class UltraCamClip final : public BaseCameraClip {
public:
    void Play() override;
    void OnUpdate() override;
    void OnStop() override;
    void OnMessage(std::string_view message, const std::any& argument) override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Attack; }

    void SetHero(const CharacterBody& body, const CharacterBody& rival) {
        hero = &body;
        target = &rival;
    }

private:
    host::Ref<const CharacterBody> hero, target;
    FreeView view;
    host::Ref<host::Node> defaultPos;
    host::Part<host::Animator> animator{this, ""};

public:
    static constexpr auto fields = Fields(Field("defaultPos", &UltraCamClip::defaultPos));
};

}  // namespace ruvo
