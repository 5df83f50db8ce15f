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

constexpr Rect wholePicture{{-1, -1}, {1, 1}};

/// Between the panels. Nobody is shown as large as the screen.
View ViewOfAttack(host::Quaternion turn, std::vector<Extent> seen) {
    constexpr Vector2 least(1.1f, 0.9f);
    constexpr float air = 1.1f;
    for (Extent& one : seen) one.half *= air;
    Extent& last = seen.back();
    last.half = glm::max(last.half, least);
    return NearestView(turn, seen, CameraMotionMgr::Instance().clear, 0.5f);
}

/// What all of them need until the last one is home.
std::vector<Extent> RoomOf(const AttackCast& cast) {
    std::vector<Extent> room;
    for (const auto& attacker : cast.attackers) {
        if (!attacker.body) continue;
        room.push_back(ExtentOf(*attacker.body));
        // It needs room where it is going, too.
        if (attacker.strikesAt) room.push_back(ExtentOf(*attacker.body, *attacker.strikesAt));
    }
    for (const auto& target : cast.targets) {
        if (!target) continue;
        room.push_back(ExtentOf(*target));
        // Whoever has struck as well leaps home faster than the camera follows.
        if (!cast.FindAttacker(*target)) room.push_back(ExtentOf(*target, HomeOf(*target)));
    }
    return room;
}

/// Goes there without a jolt, and comes to rest in about half a second with a haste of 11.
void Glide(Vector3& place, Vector3& speed, Vector3 goal, float haste) {
    const float seconds = Service<host::Clock>().DeltaTime();
    const float left = std::exp(-haste * seconds);
    const Vector3 way = place - goal, push = (speed + way * haste) * seconds;
    speed = (speed - push * haste) * left;
    place = goal + (way + push) * left;
}

}  // namespace

const AttackCast::Attacker* AttackCast::FindAttacker(const CharacterBody& body) const {
    const auto found = std::ranges::find_if(
        attackers, [&](const Attacker& one) { return one.body.Get() == &body; });
    return found == attackers.end() ? nullptr : &*found;
}

bool AttackCast::IsHit(const CharacterBody& body) const {
    return std::ranges::any_of(targets, [&](const auto& one) { return one.Get() == &body; });
}

const CameraSettingData& BattleAttackCamClip::SetCast(AttackCast value,
                                                      const std::vector<int32_t>& views) {
    cast = std::move(value);
    const auto& data = Service<StaticDataContainer>().CameraData();
    const CameraSettingData* const last = std::exchange(setting, &data[0]);
    const Moment start = Foresee(false), blow = Foresee(true);
    if (start.seen.empty()) return *setting;
    float least = 1e9f;
    for (const int32_t id : views) {
        const host::Quaternion turn = TurnOf(data[id]);
        // Nearly as good ones take turns, and only a face is worth a change of sides.
        const bool isAcross = last && last->offset.x * data[id].offset.x < 0;
        const float price = (2 * blow.PriceFrom(turn) + start.PriceFrom(turn)) *
                            Service<host::Random>().Range(1, 1.1f) * (isAcross ? 1.4f : 1);
        if (price >= least) continue;
        least = price;
        setting = &data[id];
    }
    return *setting;
}

BattleAttackCamClip::Moment BattleAttackCamClip::Foresee(bool isBlow) const {
    const auto placeOf = [&](const CharacterBody& body) {
        const auto* const attacker = cast.FindAttacker(body);
        const Vector3 home = HomeOf(body);
        return attacker && isBlow ? attacker->strikesAt.value_or(home) : home;
    };
    Moment moment;
    for (const CharacterBody* const body : BodiesOnField()) {
        const auto* const attacker = cast.FindAttacker(*body);
        const Vector3 place = placeOf(*body);
        const bool faces = attacker && attacker->target;
        const Vector3 way = faces ? placeOf(*attacker->target) - place : Vector3(0);
        // At the blow, whoever has shot needs no room any more.
        const bool acts = attacker && (!isBlow || attacker->strikesAt || cast.isSpell);
        // Who casts something is seen first, and then with those whom it changes.
        const bool isHit = cast.isSpell && !isBlow ? acts : cast.IsHit(*body);
        const Figure figure = FigureOf(*body, place, way);
        (acts || isHit ? moment.seen : moment.others).push_back(figure);
        if (attacker && isBlow) moment.back.push_back(FigureOf(*body, HomeOf(*body)));
        if (isHit) moment.blows[body].push_back(figure.front);
        if (faces && attacker->strikesAt) {
            // One would rather see the face of who is hit.
            moment.blows[attacker->target.Get()].push_back(0.6f * figure.front);
        }
    }
    return moment;
}

float BattleAttackCamClip::Moment::AvertedFrom(host::Quaternion turn) const {
    constexpr float enough = 0.4f;
    const Vector3 way = turn * Vector3(0, 0, 1);
    float averted = 0;
    for (const auto& [target, looks] : blows) {
        float most = -1;
        for (const Vector3 look : looks) most = std::max(most, -glm::dot(look, way));
        averted += std::max(enough - most, 0.0f);
    }
    return averted;
}

View BattleAttackCamClip::Moment::ViewFrom(host::Quaternion turn) const {
    std::vector<Extent> room;
    for (const Figure& one : seen) room.push_back(one.extent);
    return ViewOfAttack(turn, room);
}

float BattleAttackCamClip::Moment::PriceFrom(host::Quaternion turn) const {
    if (seen.empty()) return 0;
    const View view = ViewFrom(turn);
    const Rect& clear = CameraMotionMgr::Instance().clear;
    // From above one sees bare ground and no sky.
    constexpr float gentle = 0.4f;
    const float steepness = std::max(-(turn * Vector3(0, 0, 1)).y - gentle, 0.0f);
    constexpr float some = 0.5f, more = 2, much = 4, most = 20;
    float distance = 0, flaws = more * steepness + much * AvertedFrom(turn);
    for (const Figure& one : seen) {
        std::vector<Figure> before;
        for (const Figure& other : seen) {
            if (&other != &one) before.push_back(other);
        }
        distance += glm::distance(view.eye, one.extent.center);
        // Whoever else is before it must leave the picture.
        flaws += most * Unseen(view, one, before, clear) + some * Unseen(view, one, others, clear);
    }
    for (const Figure& one : back) {
        const float outside = CutOff(view, one, wholePicture);
        flaws += some * outside * (1 - outside);
    }
    return distance * (1 + flaws);
}

host::Quaternion BattleAttackCamClip::TurnOf(const CameraSettingData& data) const {
    const host::Node* const lookAt =
        lookAtGroup->Find(std::to_string(static_cast<int32_t>(data.lookAtLocator)));
    const Vector3 way = (lookAt ? lookAt->transform.Position() : Vector3(0)) - data.offset;
    camPos->transform.LookAlong(GetNode().transform.WorldRotation() * way);
    return camPos->transform.WorldRotation();
}

void BattleAttackCamClip::Play() {
    isPlaying = true;
    if (!setting) return;
    camPos->transform.SetWorldRotation(TurnOf(*setting));
    speed.reset();
    start = Service<host::Clock>().Time();
    Follow();
    CameraMotionMgr::Instance().PlayMainCamAnim(setting->animId, Def::TeamSide::Player);
}

void BattleAttackCamClip::OnUpdate() {
    if (isPlaying) Follow();
}

void BattleAttackCamClip::Follow() {
    std::vector<const CharacterBody*> shown;
    const auto show = [&](const host::Ref<CharacterBody>& body) {
        if (body) shown.push_back(body.Get());
    };
    for (const auto& attacker : cast.attackers) show(attacker.body);
    for (const auto& target : cast.targets) show(target);
    if (shown.empty()) return;
    host::Transform& eye = camPos->transform;
    // Whoever will be in the way has gone when the camera comes past.
    std::vector<View> views{ViewOfAttack(eye.WorldRotation(), PresentRoom())};
    Vector3 place = views.front().eye;
    if (speed) {
        place = eye.WorldPosition();
        const Vector3 goal = cast.isFollowed && MustDrawBack() ? place : views.front().eye;
        Glide(place, *speed, goal, cast.isSpell ? 8 : 11);
    } else {
        speed = Vector3(0);
        // It goes nearer for the blows, and again after them.
        const Moment blow = Foresee(true);
        const std::vector<Extent> hit = RoomOf({{}, cast.targets});
        if (!blow.seen.empty()) views.push_back(blow.ViewFrom(eye.WorldRotation()));
        if (!hit.empty()) views.push_back(ViewOfAttack(eye.WorldRotation(), hit));
    }
    eye.SetWorldPosition(place);
    view.Keep(views, shown, cast.isSpell ? FreeView::Others::Leave : FreeView::Others::Stay);
}

std::vector<Extent> BattleAttackCamClip::PresentRoom() const {
    constexpr double alone = 0.25;
    std::vector<Extent> casters;
    if (cast.isSpell && Service<host::Clock>().Time() - start < alone) {
        casters = RoomOf({cast.attackers, {}});
    }
    return casters.empty() ? RoomOf(cast) : casters;
}

void BattleAttackCamClip::Dismiss(const CharacterBody& attacker) {
    const auto isIt = [&](const AttackCast::Attacker& one) { return one.body.Get() == &attacker; };
    const auto one = std::ranges::find_if(cast.attackers, isIt);
    // The last one stays when it is the only one to be seen.
    if (one == cast.attackers.end() || cast.targets.empty()) return;
    one->hasStruck = true;
    AttackCast others = cast;
    std::erase_if(others.attackers, isIt);
    const bool stays = !one->strikesAt && !IsMuchNearer(others) &&
                       (WouldBeCut(attacker, others) || WouldBeCut(attacker, {{}, cast.targets}));
    if (!stays) cast = std::move(others);
}

bool BattleAttackCamClip::IsMuchNearer(const AttackCast& next) const {
    const CharacterBody* const target = cast.targets.front().Get();
    if (!target) return false;
    const auto distanceTo = [&](const AttackCast& shown) {
        const View view = ViewOfAttack(camPos->transform.WorldRotation(), RoomOf(shown));
        return glm::distance(view.eye, ExtentOf(*target).center);
    };
    constexpr float much = 0.75f;
    return distanceTo(next) < much * distanceTo(cast);
}

bool BattleAttackCamClip::WouldBeCut(const CharacterBody& body, const AttackCast& next) const {
    const std::vector<Extent> room = RoomOf(next);
    if (room.empty()) return false;
    const View view = ViewOfAttack(camPos->transform.WorldRotation(), room);
    const float outside = CutOff(view, FigureOf(body), wholePicture);
    return outside > 0.25f && outside < 0.75f;
}

bool BattleAttackCamClip::MustDrawBack() const {
    const std::vector<Extent> room = RoomOf(cast);
    const bool isOver = std::ranges::all_of(cast.attackers, &AttackCast::Attacker::hasStruck);
    if (!isPlaying || !isOver || room.empty()) return false;
    const host::Transform& eye = camPos->transform;
    const Vector3 goal = ViewOfAttack(eye.WorldRotation(), room).eye;
    constexpr float far = 3;
    return glm::dot(eye.WorldPosition() - goal, eye.Forward()) > far;
}

void BattleAttackCamClip::OnStop() {
    BaseCameraClip::OnStop();
    CameraMotionMgr::Instance().PlayMainCamAnim({}, Def::TeamSide::Player);
    view.End();
}

void BattleAttackCamClip::Clear() {
    isPlaying = false;
    endCallback = nullptr;
}

// Into another world

void UltraCamClip::Play() {
    isPlaying = true;
    camPosition = defaultPos;
    if (!hero || !target) return;
    const Extent extent = ExtentOf(*hero);
    const Vector3 stand = hero->GetNode().transform.WorldPosition();
    host::Transform& place = GetNode().transform;
    place.SetWorldPosition(stand);
    place.LookAlong(target->GetNode().transform.WorldPosition() - stand);
    place.SetScale(Vector3(std::max(extent.half.x, extent.half.y)));
    animator->Play("Rise");
}

void UltraCamClip::OnUpdate() {
    if (isPlaying && hero) {
        const host::Transform& eye = defaultPos->transform;
        view.Keep({View{eye.WorldPosition(), eye.WorldRotation()}}, {hero.Get()},
                  FreeView::Others::Leave);
    }
}

void UltraCamClip::OnStop() {
    view.End();
    BaseCameraClip::OnStop();
}

void UltraCamClip::OnMessage(std::string_view message, const std::any&) {
    if (message == "OnAnimationEvent" && isPlaying) CameraMotionMgr::Instance().OnUltraClipEnd();
}

}  // namespace ruvo
