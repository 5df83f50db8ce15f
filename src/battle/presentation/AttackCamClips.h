#pragma once

#include <optional>

#include "base/OrderedMap.h"
#include "battle/presentation/CameraClips.h"

/// The cameras of attacks.
namespace ruvo {

/// Who is in the picture of an attack.
struct AttackCast {
    struct Attacker {
        host::Ref<CharacterBody> body;
        /// None when it stays on its place.
        std::optional<Vector3> strikesAt;
        host::Ref<CharacterBody> target = nullptr;
        bool hasStruck = false;
    };
    std::vector<Attacker> attackers;
    std::vector<host::Ref<CharacterBody>> targets;
    /// Nobody strikes: the attackers cast what changes the targets.
    bool isSpell = false;
    /// More skills follow at once, in another picture.
    bool isFollowed = false;

    /// None when it doesn't attack.
    const Attacker* FindAttacker(const CharacterBody& body) const;
    bool IsHit(const CharacterBody& body) const;
};

/// Shows who attacks and who is hit from one side, and goes nearer when they meet.
class BattleAttackCamClip final : public BaseCameraClip {
public:
    void OnAwake() override { camPosition = camPos.Get(); }
    void Clear() override;
    void OnStop() override;
    void Play() override;
    void OnUpdate() override;
    Def::CameraMotionType ClipType() const override { return Def::CameraMotionType::Attack; }

    /// Chooses the one among the views in which the blows are seen best.
    const CameraSettingData& SetCast(AttackCast value, const std::vector<int32_t>& views);
    /// An attacker has struck, and is no longer followed. Whoever has shot stays in the picture if
    /// the next one would have half of it, unless that shows who is hit much larger.
    void Dismiss(const CharacterBody& attacker);
    /// Whether all have struck, and those who were hit leap home so far that it would show them
    /// small.
    bool MustDrawBack() const;
    bool IsFollowed() const { return cast.isFollowed; }

private:
    /// Who belongs into the picture, and who could come before it.
    struct Moment {
        std::vector<Figure> seen, others;
        /// Who has struck, at home again.
        std::vector<Figure> back;
        /// Where all look who meet in a blow, by whom it hits.
        OrderedMap<const CharacterBody*, std::vector<Vector3>> blows;
        View ViewFrom(host::Quaternion turn) const;
        /// The less, the better they are seen in that direction.
        float PriceFrom(host::Quaternion turn) const;
        /// 0 when somebody of each blow looks to the player's side.
        float AvertedFrom(host::Quaternion turn) const;
    };

    /// How all stand when the attack begins, or when the blows fall.
    Moment Foresee(bool isBlow) const;
    host::Quaternion TurnOf(const CameraSettingData& data) const;
    /// What the camera has to show now. Who casts something is alone at first.
    std::vector<Extent> PresentRoom() const;
    /// Whether a picture of these would show who is hit from much nearer.
    bool IsMuchNearer(const AttackCast& next) const;
    /// Whether a picture of these would have somebody half.
    bool WouldBeCut(const CharacterBody& body, const AttackCast& next) const;
    /// Stays near those whom it shows.
    void Follow();

    AttackCast cast;
    const CameraSettingData* setting = nullptr;
    /// None before the first picture.
    std::optional<Vector3> speed;
    /// When the picture began.
    double start = 0;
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
