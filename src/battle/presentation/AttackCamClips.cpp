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

/// Returns the closest view that fits all of `seen` between the HUD panels. A minimum size keeps
/// small creatures from filling the screen.
View GetAttackView(host::Quaternion rotation, std::vector<ObjectBounds> bounds) {
    constexpr Vector2 least(1.1f, 0.9f);
    constexpr float air = 1.1f;
    for (ObjectBounds& one : bounds) one.halfSize *= air;
    ObjectBounds& last = bounds.back();
    last.halfSize = glm::max(last.halfSize, least);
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
        // Targets jump back from their own attacks faster than the camera can follow, so their
        // slots must be in view already.
        if (!participants.FindAttacker(*target))
            bounds.push_back(GetBounds(*target, GetSlotPosition(*target)));
    }
    return bounds;
}

/// Moves `place` towards `goal` like a critically damped spring. A `frequency` of 11 takes about
/// half a second.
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
    const auto found = std::ranges::find_if(
        attackers, [&](const Attacker& one) { return one.body.Get() == &body; });
    return found == attackers.end() ? nullptr : &*found;
}

bool AttackParticipants::IsHit(const CharacterBody& body) const {
    return std::ranges::any_of(targets, [&](const auto& one) { return one.Get() == &body; });
}

const CameraSettingData& BattleAttackCamClip::SetParticipants(AttackParticipants value,
                                                              const std::vector<int32_t>& views) {
    participants = std::move(value);
    const auto& data = Service<StaticDataContainer>().CameraData();
    const CameraSettingData* const last = std::exchange(setting, &data[0]);
    const Moment start = PredictMoment(false), hitMoment = PredictMoment(true);
    if (start.subjects.empty()) return *setting;
    float least = 1e9f;
    for (const int32_t id : views) {
        const host::Quaternion rotation = GetCameraRotation(data[id]);
        // Adds a random factor for variety, and a penalty for views from the opposite side. The
        // camera only changes sides to show a face.
        const bool isAcross = last && last->offset.x * data[id].offset.x < 0;
        const float price = (2 * hitMoment.GetCost(rotation) + start.GetCost(rotation)) *
                            Service<host::Random>().Range(1, 1.1f) * (isAcross ? 1.4f : 1);
        if (price >= least) continue;
        least = price;
        setting = &data[id];
    }
    return *setting;
}

BattleAttackCamClip::Moment BattleAttackCamClip::PredictMoment(bool atHit) const {
    const auto placeOf = [&](const CharacterBody& body) {
        const auto* const attacker = participants.FindAttacker(body);
        const Vector3 home = GetSlotPosition(body);
        return attacker && atHit ? attacker->strikePosition.value_or(home) : home;
    };
    Moment moment;
    for (const CharacterBody* const body : GetVisibleBodies()) {
        const auto* const attacker = participants.FindAttacker(*body);
        const Vector3 place = placeOf(*body);
        const bool faces = attacker && attacker->target;
        const Vector3 facing = faces ? placeOf(*attacker->target) - place : Vector3(0);
        // Ranged attackers don't have to be visible at the moment of the hit.
        const bool acts = attacker && (!atHit || attacker->strikePosition || participants.isSpell);
        // A spell initially shows only the casters.
        const bool isHit = participants.isSpell && !atHit ? acts : participants.IsHit(*body);
        const BodyShape bodyShape = GetBodyShape(*body, place, facing);
        (acts || isHit ? moment.subjects : moment.others).push_back(bodyShape);
        if (attacker && atHit) moment.back.push_back(GetBodyShape(*body, GetSlotPosition(*body)));
        if (isHit) moment.facings[body].push_back(bodyShape.forward);
        if (faces && attacker->strikePosition) {
            // The attacker's face counts less than the target's.
            moment.facings[attacker->target.Get()].push_back(0.6f * bodyShape.forward);
        }
    }
    return moment;
}

float BattleAttackCamClip::Moment::FacingPenalty(host::Quaternion rotation) const {
    constexpr float enough = 0.4f;
    const Vector3 forward = rotation * Vector3(0, 0, 1);
    float averted = 0;
    for (const auto& [target, looks] : facings) {
        float most = -1;
        for (const Vector3 look : looks) most = std::max(most, -glm::dot(look, forward));
        averted += std::max(enough - most, 0.0f);
    }
    return averted;
}

View BattleAttackCamClip::Moment::GetView(host::Quaternion rotation) const {
    std::vector<ObjectBounds> bounds;
    for (const BodyShape& one : subjects) bounds.push_back(one.bounds);
    return GetAttackView(rotation, bounds);
}

float BattleAttackCamClip::Moment::GetCost(host::Quaternion rotation) const {
    if (subjects.empty()) return 0;
    const View view = GetView(rotation);
    const Rect& clear = CameraMotionMgr::Instance().clear;
    // Steep views cost more, because they show bare ground and no sky.
    constexpr float gentle = 0.4f;
    const float steepness = std::max(-(rotation * Vector3(0, 0, 1)).y - gentle, 0.0f);
    constexpr float some = 0.5f, more = 2, much = 4, most = 20;
    float distance = 0, flaws = more * steepness + much * FacingPenalty(rotation);
    for (const BodyShape& one : subjects) {
        std::vector<BodyShape> before;
        for (const BodyShape& other : subjects) {
            if (&other != &one) before.push_back(other);
        }
        distance += glm::distance(view.eye, one.bounds.center);
        // Being hidden by other fighters costs less, because `UnobstructedView` hides them.
        flaws += most * HiddenFraction(view, one, before, clear) +
                 some * HiddenFraction(view, one, others, clear);
    }
    for (const BodyShape& one : back) {
        const float outside = CutOffFraction(view, one, fullScreen);
        flaws += some * outside * (1 - outside);
    }
    return distance * (1 + flaws);
}

host::Quaternion BattleAttackCamClip::GetCameraRotation(const CameraSettingData& data) const {
    const host::Node* const lookAt =
        lookAtGroup->Find(std::to_string(static_cast<int32_t>(data.lookAtLocator)));
    const Vector3 direction = (lookAt ? lookAt->transform.Position() : Vector3(0)) - data.offset;
    camPos->transform.LookAlong(GetNode().transform.WorldRotation() * direction);
    return camPos->transform.WorldRotation();
}

void BattleAttackCamClip::Play() {
    isPlaying = true;
    if (!setting) return;
    camPos->transform.SetWorldRotation(GetCameraRotation(*setting));
    speed.reset();
    start = Service<host::Clock>().Time();
    MoveCamera();
    CameraMotionMgr::Instance().PlayMainCamAnim(setting->animId, Def::TeamSide::Player);
}

void BattleAttackCamClip::OnUpdate() {
    if (isPlaying) MoveCamera();
}

void BattleAttackCamClip::MoveCamera() {
    std::vector<const CharacterBody*> shown;
    const auto show = [&](const host::Ref<CharacterBody>& body) {
        if (body) shown.push_back(body.Get());
    };
    for (const auto& attacker : participants.attackers) show(attacker.body);
    for (const auto& target : participants.targets) show(target);
    if (shown.empty()) return;
    host::Transform& eye = camPos->transform;
    // The first frame also considers later views, to hide obstacles before the camera gets there.
    std::vector<View> views{GetAttackView(eye.WorldRotation(), CurrentBounds())};
    Vector3 place = views.front().eye;
    if (speed) {
        place = eye.WorldPosition();
        const Vector3 goal =
            participants.hasFollowUp && MustMoveFarBack() ? place : views.front().eye;
        SmoothDamp(place, *speed, goal, participants.isSpell ? 8 : 11);
    } else {
        speed = Vector3(0);
        // The camera moves closer for the hit, and again after it.
        const Moment hitMoment = PredictMoment(true);
        const std::vector<ObjectBounds> hit = GetParticipantBounds({{}, participants.targets});
        if (!hitMoment.subjects.empty()) views.push_back(hitMoment.GetView(eye.WorldRotation()));
        if (!hit.empty()) views.push_back(GetAttackView(eye.WorldRotation(), hit));
    }
    eye.SetWorldPosition(place);
    view.HideObstacles(views, shown,
                       participants.isSpell ? UnobstructedView::OtherFighters::Hidden
                                            : UnobstructedView::OtherFighters::Visible);
}

std::vector<ObjectBounds> BattleAttackCamClip::CurrentBounds() const {
    constexpr double alone = 0.25;
    std::vector<ObjectBounds> casters;
    if (participants.isSpell && Service<host::Clock>().Time() - start < alone) {
        casters = GetParticipantBounds({participants.attackers, {}});
    }
    return casters.empty() ? GetParticipantBounds(participants) : casters;
}

void BattleAttackCamClip::Dismiss(const CharacterBody& attacker) {
    const auto isIt = [&](const AttackParticipants::Attacker& one) {
        return one.body.Get() == &attacker;
    };
    const auto one = std::ranges::find_if(participants.attackers, isIt);
    // Without targets, there is nothing else to show.
    if (one == participants.attackers.end() || participants.targets.empty()) return;
    one->hasStruck = true;
    AttackParticipants others = participants;
    std::erase_if(others.attackers, isIt);
    const bool stays =
        !one->strikePosition && !WouldBeMuchCloser(others) &&
        (WouldBeCutOff(attacker, others) || WouldBeCutOff(attacker, {{}, participants.targets}));
    if (!stays) participants = std::move(others);
}

bool BattleAttackCamClip::WouldBeMuchCloser(const AttackParticipants& next) const {
    const CharacterBody* const target = participants.targets.front().Get();
    if (!target) return false;
    const auto distanceTo = [&](const AttackParticipants& shown) {
        const View view =
            GetAttackView(camPos->transform.WorldRotation(), GetParticipantBounds(shown));
        return glm::distance(view.eye, GetBounds(*target).center);
    };
    constexpr float much = 0.75f;
    return distanceTo(next) < much * distanceTo(participants);
}

bool BattleAttackCamClip::WouldBeCutOff(const CharacterBody& body,
                                        const AttackParticipants& next) const {
    const std::vector<ObjectBounds> bounds = GetParticipantBounds(next);
    if (bounds.empty()) return false;
    const View view = GetAttackView(camPos->transform.WorldRotation(), bounds);
    const float outside = CutOffFraction(view, GetBodyShape(body), fullScreen);
    return outside > 0.25f && outside < 0.75f;
}

bool BattleAttackCamClip::MustMoveFarBack() const {
    const std::vector<ObjectBounds> bounds = GetParticipantBounds(participants);
    const bool isOver =
        std::ranges::all_of(participants.attackers, &AttackParticipants::Attacker::hasStruck);
    if (!isPlaying || !isOver || bounds.empty()) return false;
    const host::Transform& eye = camPos->transform;
    const Vector3 goal = GetAttackView(eye.WorldRotation(), bounds).eye;
    constexpr float far = 3;
    return glm::dot(eye.WorldPosition() - goal, eye.Forward()) > far;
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
    const ObjectBounds extent = GetBounds(*attacker);
    const Vector3 stand = attacker->GetNode().transform.WorldPosition();
    host::Transform& place = GetNode().transform;
    place.SetWorldPosition(stand);
    place.LookAlong(target->GetNode().transform.WorldPosition() - stand);
    place.SetScale(Vector3(std::max(extent.halfSize.x, extent.halfSize.y)));
    animator->Play("Rise");
}

void UltraCamClip::OnUpdate() {
    if (isPlaying && attacker) {
        const host::Transform& eye = defaultPos->transform;
        view.HideObstacles({View{eye.WorldPosition(), eye.WorldRotation()}}, {attacker.Get()},
                           UnobstructedView::OtherFighters::Hidden);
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
