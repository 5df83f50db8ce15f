#include "battle/presentation/AttackCamClips.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "definitions/StaticDataContainer.h"
#include "host/Random.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

constexpr Rect fullScreen{{-1, -1}, {1, 1}};

/// Returns the closest view that fits all of `bounds` into the camera's safe area. A minimum size
/// keeps small creatures from filling the screen. `bounds` must not be empty.
View GetAttackView(host::Quaternion rotation, std::vector<ObjectBounds> bounds) {
    constexpr Vector2 minHalfSize(1.1f, 0.9f);
    constexpr float paddingFactor = 1.1f;
    for (ObjectBounds& object : bounds) object.halfSize *= paddingFactor;
    ObjectBounds& last = bounds.back();
    last.halfSize = glm::max(last.halfSize, minHalfSize);
    return FindClosestView(rotation, bounds, CameraMotionMgr::Instance().clear, 0.5f);
}

/// Returns the participants' bounds, at both their current positions and their destinations.
std::vector<ObjectBounds> GetParticipantBounds(const AttackParticipants& participants) {
    std::vector<ObjectBounds> bounds;
    for (const auto& attacker : participants.attackers) {
        if (!attacker.body) continue;
        bounds.push_back(GetBounds(*attacker.body));
        if (attacker.strikePosition)
            bounds.push_back(GetBounds(*attacker.body, *attacker.strikePosition));
    }
    for (const auto& target : participants.targets) {
        if (!target) continue;
        bounds.push_back(GetBounds(*target));
        // Includes the slots of targets that may still be returning from their own attacks, because
        // they jump back faster than the camera can follow.
        if (!participants.FindAttacker(*target))
            bounds.push_back(GetBounds(*target, GetSlotPosition(*target)));
    }
    return bounds;
}

/// Moves `position` towards `target` like a critically damped spring. With a `frequency` of 11,
/// this takes about half a second.
void SmoothDamp(Vector3& position, Vector3& speed, Vector3 target, float frequency) {
    const float seconds = Service<host::Clock>().DeltaTime();
    const float left = std::exp(-frequency * seconds);
    const Vector3 offset = position - target, push = (speed + offset * frequency) * seconds;
    speed = (speed - push * frequency) * left;
    position = target + (offset + push) * left;
}

}  // namespace

const AttackParticipants::Attacker* AttackParticipants::FindAttacker(
    const CharacterBody& body) const {
    const auto foundAttacker = std::ranges::find_if(
        attackers, [&](const Attacker& attacker) { return attacker.body.Get() == &body; });
    return foundAttacker == attackers.end() ? nullptr : &*foundAttacker;
}

bool AttackParticipants::IsHit(const CharacterBody& body) const {
    return std::ranges::any_of(targets, [&](const auto& target) { return target.Get() == &body; });
}

const CameraSettingData& BattleAttackCamClip::SetParticipants(
    AttackParticipants value, const std::vector<int32_t>& settingIds) {
    participants = std::move(value);
    const auto& data = Service<StaticDataContainer>().CameraData();
    const CameraSettingData* const last = std::exchange(setting, &data[0]);
    const Snapshot start = PredictSnapshot(false), hitSnapshot = PredictSnapshot(true);
    if (start.subjects.empty()) return *setting;
    float lowestCost = 1e9f;
    for (const int32_t id : settingIds) {
        const host::Quaternion rotation = GetCameraRotation(data[id]);
        // Adds a random factor for variety, and a penalty for views from the opposite side, so that
        // the camera rarely changes sides.
        const bool switchesSides = last && last->offset.x * data[id].offset.x < 0;
        const float price = (2 * hitSnapshot.GetViewCost(rotation) + start.GetViewCost(rotation)) *
                            Service<host::Random>().Range(1, 1.1f) * (switchesSides ? 1.4f : 1);
        if (price >= lowestCost) continue;
        lowestCost = price;
        setting = &data[id];
    }
    return *setting;
}

BattleAttackCamClip::Snapshot BattleAttackCamClip::PredictSnapshot(bool atHit) const {
    const auto getPosition = [&](const CharacterBody& body) {
        const auto* const attacker = participants.FindAttacker(body);
        const Vector3 slotPosition = GetSlotPosition(body);
        return attacker && atHit ? attacker->strikePosition.value_or(slotPosition) : slotPosition;
    };
    Snapshot snapshot;
    for (const CharacterBody* const body : GetBodies()) {
        const auto* const attacker = participants.FindAttacker(*body);
        const Vector3 position = getPosition(*body);
        const bool hasTarget = attacker && attacker->target;
        const Vector3 facingDirection =
            hasTarget ? getPosition(*attacker->target) - position : Vector3(0);
        // Ranged attackers don't have to be visible at the moment of the hit.
        const bool isActing =
            attacker && (!atHit || attacker->strikePosition || participants.isSpell);
        // A spell initially shows only the casters.
        const bool isHit = participants.isSpell && !atHit ? isActing : participants.IsHit(*body);
        const BodyShape bodyShape = GetBodyShape(*body, position, facingDirection);
        (isActing || isHit ? snapshot.subjects : snapshot.otherFighters).push_back(bodyShape);
        if (attacker && atHit) snapshot.back.push_back(GetBodyShape(*body, GetSlotPosition(*body)));
        if (isHit) snapshot.facingDirections[body].push_back(bodyShape.forward);
        if (hasTarget && attacker->strikePosition) {
            // The attacker's face counts less than the target's.
            snapshot.facingDirections[attacker->target.Get()].push_back(0.6f * bodyShape.forward);
        }
    }
    return snapshot;
}

float BattleAttackCamClip::Snapshot::GetFacingPenalty(host::Quaternion rotation) const {
    constexpr float minFacing = 0.4f;
    const Vector3 forward = rotation * Vector3(0, 0, 1);
    float penalty = 0;
    for (const auto& [target, directions] : facingDirections) {
        float bestFacing = -1;
        for (const Vector3 direction : directions)
            bestFacing = std::max(bestFacing, -glm::dot(direction, forward));
        penalty += std::max(minFacing - bestFacing, 0.0f);
    }
    return penalty;
}

View BattleAttackCamClip::Snapshot::GetView(host::Quaternion rotation) const {
    std::vector<ObjectBounds> bounds;
    for (const BodyShape& subject : subjects) bounds.push_back(subject.bounds);
    return GetAttackView(rotation, bounds);
}

float BattleAttackCamClip::Snapshot::GetViewCost(host::Quaternion rotation) const {
    if (subjects.empty()) return 0;
    const View view = GetView(rotation);
    const Rect& clear = CameraMotionMgr::Instance().clear;
    // Steep views cost more, because they show bare ground and no sky.
    constexpr float maxFreeSteepness = 0.4f;
    const float steepness = std::max(-(rotation * Vector3(0, 0, 1)).y - maxFreeSteepness, 0.0f);
    constexpr float minorWeight = 0.5f, steepnessWeight = 2, facingWeight = 4, occlusionWeight = 20;
    float distance = 0,
          penalty = steepnessWeight * steepness + facingWeight * GetFacingPenalty(rotation);
    for (const BodyShape& subject : subjects) {
        std::vector<BodyShape> otherSubjects;
        for (const BodyShape& other : subjects) {
            if (&other != &subject) otherSubjects.push_back(other);
        }
        distance += glm::distance(view.position, subject.bounds.center);
        // Being hidden by other fighters costs less, because `UnobstructedView` hides them.
        penalty += occlusionWeight * GetHiddenHeadFraction(view, subject, otherSubjects, clear) +
                   minorWeight * GetHiddenHeadFraction(view, subject, otherFighters, clear);
    }
    for (const BodyShape& attacker : back) {
        const float cutOffFraction = GetCutOffFraction(view, attacker, fullScreen);
        penalty += minorWeight * cutOffFraction * (1 - cutOffFraction);
    }
    return distance * (1 + penalty);
}

host::Quaternion BattleAttackCamClip::GetCameraRotation(const CameraSettingData& data) const {
    const host::Node* const lookAt =
        lookAtGroup->Find(std::to_string(static_cast<int32_t>(data.lookAtLocator)));
    const Vector3 direction = (lookAt ? lookAt->transform.Position() : Vector3(0)) - data.offset;
    cameraAnchor->transform.LookAlong(GetNode().transform.WorldRotation() * direction);
    return cameraAnchor->transform.WorldRotation();
}

void BattleAttackCamClip::Play() {
    isPlaying = true;
    if (!setting) return;
    cameraAnchor->transform.SetWorldRotation(GetCameraRotation(*setting));
    speed.reset();
    start = Service<host::Clock>().Time();
    UpdateCamera();
    CameraMotionMgr::Instance().PlayMainCamAnim(setting->animId, Def::TeamSide::Player);
}

void BattleAttackCamClip::OnUpdate() {
    if (isPlaying) UpdateCamera();
}

void BattleAttackCamClip::UpdateCamera() {
    std::vector<const CharacterBody*> subjects;
    const auto show = [&](const host::Ref<CharacterBody>& body) {
        if (body) subjects.push_back(body.Get());
    };
    for (const auto& attacker : participants.attackers) show(attacker.body);
    for (const auto& target : participants.targets) show(target);
    if (subjects.empty()) return;
    host::Transform& cameraTransform = cameraAnchor->transform;
    // The first frame also considers later views, to hide obstacles before the camera gets there.
    std::vector<View> views{GetAttackView(cameraTransform.WorldRotation(), GetBoundsToFrame())};
    Vector3 position = views.front().position;
    if (speed) {
        position = cameraTransform.WorldPosition();
        const Vector3 targetPosition =
            participants.hasFollowUp && MustPullBackFar() ? position : views.front().position;
        SmoothDamp(position, *speed, targetPosition, participants.isSpell ? 8 : 11);
    } else {
        speed = Vector3(0);
        // The camera moves closer for the hit, and again after it.
        const Snapshot hitSnapshot = PredictSnapshot(true);
        const std::vector<ObjectBounds> targetBounds =
            GetParticipantBounds({{}, participants.targets});
        if (!hitSnapshot.subjects.empty())
            views.push_back(hitSnapshot.GetView(cameraTransform.WorldRotation()));
        if (!targetBounds.empty())
            views.push_back(GetAttackView(cameraTransform.WorldRotation(), targetBounds));
    }
    cameraTransform.SetWorldPosition(position);
    view.HideObstacles(views, subjects,
                       participants.isSpell ? UnobstructedView::OtherFighterVisibility::Hidden
                                            : UnobstructedView::OtherFighterVisibility::Visible);
}

std::vector<ObjectBounds> BattleAttackCamClip::GetBoundsToFrame() const {
    constexpr double castersOnlySeconds = 0.25;
    std::vector<ObjectBounds> casters;
    if (participants.isSpell && Service<host::Clock>().Time() - start < castersOnlySeconds) {
        casters = GetParticipantBounds({participants.attackers, {}});
    }
    return casters.empty() ? GetParticipantBounds(participants) : casters;
}

void BattleAttackCamClip::Dismiss(const CharacterBody& attacker) {
    const auto isDismissed = [&](const AttackParticipants::Attacker& candidate) {
        return candidate.body.Get() == &attacker;
    };
    const auto dismissed = std::ranges::find_if(participants.attackers, isDismissed);
    // Without targets, there is nothing else to show.
    if (dismissed == participants.attackers.end() || participants.targets.empty()) return;
    dismissed->hasStruck = true;
    AttackParticipants remaining = participants;
    std::erase_if(remaining.attackers, isDismissed);
    const bool shouldStay = !dismissed->strikePosition && !WouldMoveMuchCloser(remaining) &&
                            (WouldBeHalfCutOff(attacker, remaining) ||
                             WouldBeHalfCutOff(attacker, {{}, participants.targets}));
    if (!shouldStay) participants = std::move(remaining);
}

bool BattleAttackCamClip::WouldMoveMuchCloser(const AttackParticipants& next) const {
    const CharacterBody* const target = participants.targets.front().Get();
    if (!target) return false;
    const auto distanceTo = [&](const AttackParticipants& framed) {
        const View view =
            GetAttackView(cameraAnchor->transform.WorldRotation(), GetParticipantBounds(framed));
        return glm::distance(view.position, GetBounds(*target).center);
    };
    constexpr float maxDistanceRatio = 0.75f;
    return distanceTo(next) < maxDistanceRatio * distanceTo(participants);
}

bool BattleAttackCamClip::WouldBeHalfCutOff(const CharacterBody& body,
                                            const AttackParticipants& next) const {
    const std::vector<ObjectBounds> bounds = GetParticipantBounds(next);
    if (bounds.empty()) return false;
    const View view = GetAttackView(cameraAnchor->transform.WorldRotation(), bounds);
    const float cutOffFraction = GetCutOffFraction(view, GetBodyShape(body), fullScreen);
    return cutOffFraction > 0.25f && cutOffFraction < 0.75f;
}

bool BattleAttackCamClip::MustPullBackFar() const {
    const std::vector<ObjectBounds> bounds = GetParticipantBounds(participants);
    const bool haveAllStruck =
        std::ranges::all_of(participants.attackers, &AttackParticipants::Attacker::hasStruck);
    if (!isPlaying || !haveAllStruck || bounds.empty()) return false;
    const host::Transform& cameraTransform = cameraAnchor->transform;
    const Vector3 targetPosition = GetAttackView(cameraTransform.WorldRotation(), bounds).position;
    constexpr float maxRetreat = 3;
    return glm::dot(cameraTransform.WorldPosition() - targetPosition, cameraTransform.Forward()) >
           maxRetreat;
}

void BattleAttackCamClip::OnStop() {
    BaseCameraClip::OnStop();
    CameraMotionMgr::Instance().PlayMainCamAnim({}, Def::TeamSide::Player);
    view.ShowAll();
}

void BattleAttackCamClip::Clear() {
    isPlaying = false;
    endCallback = nullptr;
}

// Ultra skills

void UltraCamClip::Play() {
    isPlaying = true;
    camPosition = defaultPos;
    if (!attacker || !target) return;
    const ObjectBounds bounds = GetBounds(*attacker);
    const Vector3 attackerPosition = attacker->GetNode().transform.WorldPosition();
    host::Transform& transform = GetNode().transform;
    transform.SetWorldPosition(attackerPosition);
    transform.LookAlong(target->GetNode().transform.WorldPosition() - attackerPosition);
    transform.SetScale(Vector3(std::max(bounds.halfSize.x, bounds.halfSize.y)));
    animator->Play("Rise");
}

void UltraCamClip::OnUpdate() {
    if (isPlaying && attacker) {
        const host::Transform& cameraTransform = defaultPos->transform;
        view.HideObstacles({View{cameraTransform.WorldPosition(), cameraTransform.WorldRotation()}},
                           {attacker.Get()}, UnobstructedView::OtherFighterVisibility::Hidden);
    }
}

void UltraCamClip::OnStop() {
    view.ShowAll();
    BaseCameraClip::OnStop();
}

void UltraCamClip::OnMessage(std::string_view message, const std::any&) {
    if (message == "OnAnimationEvent" && isPlaying) CameraMotionMgr::Instance().OnUltraClipEnd();
}

}  // namespace ruvo
