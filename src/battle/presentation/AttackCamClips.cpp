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

/// Between the bars of both sides.
Vector3 ViewOfAttack(host::Quaternion turn, std::vector<Extent> seen) {
    // Who stands alone is not shown as large as the screen.
    constexpr Vector2 least(1.1f, 0.9f);
    Extent& last = seen.back();
    last.half = glm::max(last.half, least);
    return NearestView(turn, seen, {{{-0.86f, -0.66f}, {0.86f, 0.6f}}, 0.5f});
}

/// The share of its way that something goes in this frame, if it comes to rest softly.
float Share(float speed) {
    return 1 - std::exp(-speed * Service<host::Clock>().DeltaTime());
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

bool AttackCast::ShowsTargets() const {
    const auto strikes = [](const Attacker& one) { return one.strikesAt.has_value(); };
    return attackers.empty() || std::ranges::any_of(attackers, strikes);
}

const CameraSettingData& BattleAttackCamClip::SetCast(AttackCast value,
                                                      const std::vector<int32_t>& views) {
    cast = std::move(value);
    bystanders.clear();
    for (CharacterBody* const body : BodiesOnField()) {
        if (!cast.FindAttacker(*body) && !cast.IsHit(*body)) bystanders.push_back(body);
    }
    first = Choose(views, Start(), nullptr);
    last = Choose(views, Blow(), &first);
    return *first.data;
}

BattleAttackCamClip::Moment BattleAttackCamClip::Start() const {
    Moment moment;
    for (const CharacterBody* const body : BodiesOnField()) {
        const bool isSeen = cast.FindAttacker(*body) || (cast.ShowsTargets() && cast.IsHit(*body));
        (isSeen ? moment.seen : moment.others).push_back(HomeOf(*body));
    }
    return moment;
}

BattleAttackCamClip::Moment BattleAttackCamClip::Blow() const {
    Moment moment;
    for (const CharacterBody* const body : BodiesOnField()) {
        const bool isHit = cast.IsHit(*body);
        // Whoever strikes goes home soon, and must not come before the picture on its way.
        (isHit ? moment.seen : moment.others).push_back(HomeOf(*body));
        const auto* const attacker = cast.FindAttacker(*body);
        if (!isHit && attacker && attacker->strikesAt) {
            moment.seen.push_back(ExtentOf(*body, *attacker->strikesAt));
        }
    }
    return moment;
}

BattleAttackCamClip::View BattleAttackCamClip::Choose(const std::vector<int32_t>& views,
                                                      const Moment& moment,
                                                      const View* before) const {
    const auto& data = Service<StaticDataContainer>().CameraData();
    View best{&data[0], TurnOf(data[0])};
    if (moment.seen.empty()) return best;
    std::vector<Extent> all = moment.others;
    std::ranges::copy(moment.seen, std::back_inserter(all));
    float least = 1e9f;
    for (const int32_t id : views) {
        const View other{&data[id], TurnOf(data[id])};
        const Vector3 eye = ViewOfAttack(other.turn, moment.seen);
        float price = 0;
        for (const Extent& one : moment.seen) price += glm::distance(eye, one.center);
        // Nearly as good ones take turns.
        price *= Service<host::Random>().Range(1, 1.2f);
        price *= 1 + 2 * HiddenFrom(eye, other.turn, moment.seen, all);
        if (before) price *= 1 + glm::angle(glm::inverse(before->turn) * other.turn) / 3;
        if (price >= least) continue;
        least = price;
        best = other;
    }
    return best;
}

host::Quaternion BattleAttackCamClip::TurnOf(const CameraSettingData& view) const {
    const host::Node* const lookAt =
        lookAtGroup->Find(std::to_string(static_cast<int32_t>(view.lookAtLocator)));
    const Vector3 way = (lookAt ? lookAt->transform.Position() : Vector3(0)) - view.offset;
    camPos->transform.LookAlong(GetNode().transform.WorldRotation() * way);
    return camPos->transform.WorldRotation();
}

void BattleAttackCamClip::Play() {
    isPlaying = true;
    if (!first.data) return;
    camPos->transform.SetWorldRotation(first.turn);
    Approach(0, 1);
    CameraMotionMgr::Instance().PlayMainCamAnim(first.data->animId, Def::TeamSide::Player);
}

void BattleAttackCamClip::OnUpdate() {
    if (!isPlaying) return;
    constexpr float quick = 10, slow = 6;
    Approach(cast.ShowsTargets() ? Share(slow) : 0, Share(quick));
}

void BattleAttackCamClip::Approach(float turnShare, float share) {
    std::vector<const CharacterBody*> shown;
    for (const auto& attacker : cast.attackers) {
        if (attacker.body) shown.push_back(attacker.body.Get());
    }
    for (const auto& target : cast.targets) {
        if (target && cast.ShowsTargets()) shown.push_back(target.Get());
    }
    if (shown.empty()) return;
    std::vector<Extent> seen;
    for (const CharacterBody* const body : shown) seen.push_back(ExtentOf(*body));
    host::Transform& eye = camPos->transform;
    const host::Quaternion before = eye.WorldRotation();
    const host::Quaternion turn = glm::slerp(before, last.turn, turnShare);
    // What is left of the way turns along, so that nobody leaves the picture meanwhile.
    const Vector3 left =
        glm::inverse(before) * (eye.WorldPosition() - ViewOfAttack(before, seen)) * (1 - share);
    eye.SetWorldRotation(turn);
    eye.SetWorldPosition(ViewOfAttack(turn, seen) + turn * left);
    view.Keep(eye, shown, FreeView::Others::Stay);
    view.Trim(eye, shown, bystanders);
}

void BattleAttackCamClip::Dismiss(const CharacterBody& attacker) {
    // The last one stays when it is the only one to be seen.
    if (cast.targets.empty()) return;
    std::erase_if(cast.attackers, [&](const auto& one) { return one.body.Get() == &attacker; });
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
        view.Keep(defaultPos->transform, {hero.Get()}, FreeView::Others::Leave);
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
