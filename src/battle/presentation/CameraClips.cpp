#include "battle/presentation/CameraClips.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/gtc/quaternion.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/Framing.h"
#include "battle/presentation/ScreenTap.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/model/Team.h"
#include "host/Random.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

std::vector<const CharacterBody*> GetTeamBodies(Def::TeamSide side) {
    std::vector<const CharacterBody*> bodies;
    for (const CharacterBody* const body : GetVisibleBodies()) {
        if (body->CharacterModelData()->TeamSide() == side) bodies.push_back(body);
    }
    return bodies;
}

std::vector<ObjectBounds> GetSlotBounds(const std::vector<const CharacterBody*>& bodies) {
    std::vector<ObjectBounds> homes;
    for (const CharacterBody* const body : bodies) {
        homes.push_back(GetBounds(*body, GetSlotPosition(*body)));
    }
    return homes;
}

/// Moves the camera as close to `shown` as possible without rotating it, and hides obstacles.
void Show(host::Node& eye, UnobstructedView& view, const std::vector<const CharacterBody*>& shown) {
    if (shown.empty()) return;
    constexpr Rect area{{-0.86f, -0.6f}, {0.86f, 0.5f}};
    host::Transform& place = eye.transform;
    const View best = FindClosestView(place.WorldRotation(), GetSlotBounds(shown), area, 0.4f);
    place.SetWorldPosition(best.eye);
    view.HideObstacles({best}, shown, UnobstructedView::OtherFighters::Visible);
}

}  // namespace

void BaseCameraClip::Stop() {
    isPlaying = false;
    OnStop();
}

void BaseCameraClip::OnStop() {
    const OnCameraAnimEnd callback = std::exchange(endCallback, nullptr);
    if (callback) callback(*this);
    Clear();
}

void BaseCameraClip::Clear() {
    isPlaying = false;
    camPosition = camLookAt = nullptr;
    endCallback = nullptr;
}

// Between attacks

void NormalCamClip::OnAwake() {
    originalRotation = GetNode().transform.Rotation();
    maxPitch = defaultPos->transform.EulerAngles().x;
}

void NormalCamClip::Play() {
    camPosition = defaultPos;
    isPlaying = true;
    MoveTowardsBestView(1);
}

void NormalCamClip::Clear() {
    GetNode().transform.SetRotation(originalRotation);
}

void NormalCamClip::UpdatePitch() {
    visibleBounds.clear();
    std::vector<BodyShape> own, rivals;
    for (const CharacterBody* const body : GetVisibleBodies()) {
        const bool isOwn = body->CharacterModelData()->TeamSide() == Def::TeamSide::Player;
        (isOwn ? own : rivals).push_back(GetBodyShape(*body, GetSlotPosition(*body)));
        visibleBounds.push_back((isOwn ? own : rivals).back().bounds);
        // Includes the current position, since the fighter may still be on its way back.
        Vector3 place = body->GetNode().transform.WorldPosition();
        place.y = GetSlotPosition(*body).y;
        visibleBounds.push_back(GetBounds(*body, place));
    }
    if (extraBounds) visibleBounds.push_back(*extraBounds);

    // Aligns the fighters with the lower edge, so that the scenery fills the space above them.
    const Rect& clear = CameraMotionMgr::Instance().clear;
    constexpr float minPitch = 18, step = 2, maxHidden = 0.1f;
    for (height = minPitch; height < maxPitch; height += step) {
        const host::Quaternion rotation = originalRotation * host::FromEuler({height, 0, 0});
        const View from = FindClosestView(rotation, visibleBounds, clear, 0);
        const auto isSeen = [&](const BodyShape& one) {
            return HiddenFraction(from, one, own, clear) < maxHidden;
        };
        if (std::ranges::all_of(rivals, isSeen)) break;
    }
}

void NormalCamClip::MoveTowardsBestView(float fraction) {
    if (fraction == 1) visibilityCheck.Reset();
    if (visibilityCheck.IsDue(0.2)) UpdatePitch();
    if (visibleBounds.empty()) return;
    host::Transform& eye = defaultPos->transform;
    const Vector3 angles(std::min(height, maxPitch), 0, 0);
    const host::Quaternion rotation = GetNode().transform.WorldRotation() * host::FromEuler(angles);
    const Vector3 goal =
        FindClosestView(rotation, visibleBounds, CameraMotionMgr::Instance().clear, 0).eye;
    eye.SetEulerAngles(glm::mix(eye.EulerAngles(), angles, fraction));
    eye.SetWorldPosition(glm::mix(eye.WorldPosition(), goal, fraction));
}

void NormalCamClip::OnUpdate() {
    if (!isPlaying) return;
    constexpr float middle = 90, swing = 6, most = 5;
    const float seconds = Service<host::Clock>().DeltaTime();
    time += speed * seconds;
    Vector3 angles = GetNode().transform.EulerAngles();
    // `time` is the interpolation factor per 1/60 s. Converts it to the actual frame time, to make
    // the speed independent of the frame rate.
    const float fraction = 1 - std::pow(1 - std::min(time, 1.0f), seconds * 60);
    angles.y = glm::mix(angles.y, direction * swing + middle, fraction);
    if (std::abs(angles.y - middle) > most) {
        direction = -direction;
        time = 0;
        angles.y = std::clamp(angles.y, middle - most, middle + most);
    }
    GetNode().transform.SetEulerAngles(angles);
    // The fighters or the visible area may have changed.
    MoveTowardsBestView(std::min(12 * seconds, 1.0f));
}

// Start of the battle

void GameStartCamClip::OnAwake() {
    Listen(animator->StateUpdated, [this](const host::Animator::StateEvent& report) {
        if (report.kind != host::Animator::StateEvent::Kind::Entry || !isPlaying) return;
        if (report.state.name == "Still") return CameraMotionMgr::Instance().OnOpeningEnd();
        side = report.state.name == "Fly" ? Def::TeamSide::Enemy : Def::TeamSide::Player;
        // The next shot may need fighters that were hidden in this one.
        view.ShowAll();
        CameraMotionMgr::Instance().SnapToClip();
    });
}

void GameStartCamClip::Play() {
    camPosition = defaultPos;
    isPlaying = true;
    animator->Play("Fly");
}

void GameStartCamClip::OnUpdate() {
    if (!isPlaying) return;
    if (WasScreenTapped()) animator->Play("Still");
}

void GameStartCamClip::FrameSubjects() {
    if (isPlaying) Show(*defaultPos, view, GetTeamBodies(side));
}

void GameStartCamClip::Clear() {
    view.ShowAll();
    animator->Play("Still");
}

void GameStartCamClip::OnMessage(std::string_view message, const std::any& argument) {
    if (message == "OnAnimationEvent") OnAnimationEvent(std::any_cast<int32_t>(argument));
}

void GameStartCamClip::OnAnimationEvent(int32_t side) {
    CameraMotionMgr::Instance().OnGameInReadyStatus(Def::TeamSide(side));
}

// End of the battle

void GameEndCamClip::OnAwake() {
    // Sets the position only once the animation has started. Before that, the camera would look
    // past the team.
    Listen(animator->StateUpdated, [this](const host::Animator::StateEvent& report) {
        const bool isEntry = report.kind == host::Animator::StateEvent::Kind::Entry;
        if (isEntry && isPlaying) camPosition = defaultPos;
    });
}

void GameEndCamClip::Play() {
    enum Mode { Survivor = 0, WholeTeam = 1, Beaten = 2 };

    const Battle& battle = MainGameMgr::Instance().GetBattle();
    const IBattleBodies* const bodies = CameraMotionMgr::Instance().Bodies();
    Mode mode = Beaten;
    survivor = nullptr;
    if (battle.Result() == Battle::ResultState::Victory) {
        const FieldCharacters living = battle.selfTeam.GetNotDeadCharacters();
        const auto count = static_cast<int32_t>(living.size());
        mode = count == 3 || count == 0 ? WholeTeam : Survivor;
        if (mode == Survivor && bodies) {
            survivor = bodies->GetBody(*living[std::size_t(Service<host::Random>().Index(count))]);
        }
    }
    animator->SetParameter("CamMode", static_cast<float>(mode));
    animator->SetTrigger("Play");
    isPlaying = true;
}

void GameEndCamClip::OnUpdate() {
    if (isPlaying && WasScreenTapped()) Stop();
}

void GameEndCamClip::FrameSubjects() {
    using Bodies = std::vector<const CharacterBody*>;
    if (!isPlaying) return;
    Show(*defaultPos, view,
         survivor ? Bodies{survivor.Get()} : GetTeamBodies(Def::TeamSide::Player));
}

void GameEndCamClip::OnMessage(std::string_view message, const std::any&) {
    if (message == "OnAnimationEvent") Stop();
}

}  // namespace ruvo
