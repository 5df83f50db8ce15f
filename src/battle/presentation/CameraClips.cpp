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
    for (const CharacterBody* const body : GetBodies()) {
        if (body->CharacterModelData()->TeamSide() == side) bodies.push_back(body);
    }
    return bodies;
}

std::vector<ObjectBounds> GetSlotBounds(const std::vector<const CharacterBody*>& bodies) {
    std::vector<ObjectBounds> slotBounds;
    for (const CharacterBody* const body : bodies) {
        slotBounds.push_back(GetBounds(*body, GetSlotPosition(*body)));
    }
    return slotBounds;
}

/// Moves the camera as close to `subjects` as possible without rotating it, and hides obstacles.
void Show(host::Node& cameraNode, UnobstructedView& view,
          const std::vector<const CharacterBody*>& subjects) {
    if (subjects.empty()) return;
    constexpr Rect area{{-0.86f, -0.6f}, {0.86f, 0.5f}};
    host::Transform& cameraTransform = cameraNode.transform;
    const View best =
        FindClosestView(cameraTransform.WorldRotation(), GetSlotBounds(subjects), area, 0.4f);
    cameraTransform.SetWorldPosition(best.position);
    view.HideObstacles({best}, subjects, UnobstructedView::OtherFighterVisibility::Visible);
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
    requiredBounds.clear();
    std::vector<BodyShape> playerShapes, enemyShapes;
    for (const CharacterBody* const body : GetBodies()) {
        const bool isPlayer = body->CharacterModelData()->TeamSide() == Def::TeamSide::Player;
        (isPlayer ? playerShapes : enemyShapes)
            .push_back(GetBodyShape(*body, GetSlotPosition(*body)));
        requiredBounds.push_back((isPlayer ? playerShapes : enemyShapes).back().bounds);
        // Includes the current position, since the fighter may still be on its way back.
        Vector3 position = body->GetNode().transform.WorldPosition();
        position.y = GetSlotPosition(*body).y;
        requiredBounds.push_back(GetBounds(*body, position));
    }
    if (extraBounds) requiredBounds.push_back(*extraBounds);

    // Aligns the fighters with the lower edge, so that the scenery fills the space above them.
    const Rect& clear = CameraMotionMgr::Instance().clear;
    constexpr float minPitch = 18, step = 2, maxHidden = 0.1f;
    for (height = minPitch; height < maxPitch; height += step) {
        const host::Quaternion rotation = originalRotation * host::FromEuler({height, 0, 0});
        const View from = FindClosestView(rotation, requiredBounds, clear, 0);
        const auto isVisible = [&](const BodyShape& shape) {
            return GetHiddenHeadFraction(from, shape, playerShapes, clear) < maxHidden;
        };
        if (std::ranges::all_of(enemyShapes, isVisible)) break;
    }
}

void NormalCamClip::MoveTowardsBestView(float fraction) {
    if (fraction == 1) pitchUpdateLimiter.Reset();
    if (pitchUpdateLimiter.TryAcquire(0.2)) UpdatePitch();
    if (requiredBounds.empty()) return;
    host::Transform& cameraTransform = defaultPos->transform;
    const Vector3 angles(std::min(height, maxPitch), 0, 0);
    const host::Quaternion rotation = GetNode().transform.WorldRotation() * host::FromEuler(angles);
    const Vector3 targetPosition =
        FindClosestView(rotation, requiredBounds, CameraMotionMgr::Instance().clear, 0).position;
    cameraTransform.SetEulerAngles(glm::mix(cameraTransform.EulerAngles(), angles, fraction));
    cameraTransform.SetWorldPosition(
        glm::mix(cameraTransform.WorldPosition(), targetPosition, fraction));
}

void NormalCamClip::OnUpdate() {
    if (!isPlaying) return;
    constexpr float centerAngle = 90, swingAngle = 6, maxDeviation = 5;
    const float seconds = Service<host::Clock>().DeltaTime();
    time += speed * seconds;
    Vector3 angles = GetNode().transform.EulerAngles();
    // `time` is the interpolation factor for a frame of 1/60 s. Converts it to the actual frame
    // time, so that the speed is independent of the frame rate.
    const float fraction = 1 - std::pow(1 - std::min(time, 1.0f), seconds * 60);
    angles.y = glm::mix(angles.y, direction * swingAngle + centerAngle, fraction);
    if (std::abs(angles.y - centerAngle) > maxDeviation) {
        direction = -direction;
        time = 0;
        angles.y = std::clamp(angles.y, centerAngle - maxDeviation, centerAngle + maxDeviation);
    }
    GetNode().transform.SetEulerAngles(angles);
    // The fighters or the visible area may have changed.
    MoveTowardsBestView(std::min(12 * seconds, 1.0f));
}

// Start of the battle

void GameStartCamClip::OnAwake() {
    Listen(animator->StateUpdated, [this](const host::Animator::StateEvent& event) {
        if (event.kind != host::Animator::StateEvent::Kind::Entry || !isPlaying) return;
        if (event.state.name == "Still") return CameraMotionMgr::Instance().OnOpeningEnd();
        side = event.state.name == "Fly" ? Def::TeamSide::Enemy : Def::TeamSide::Player;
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
    Listen(animator->StateUpdated, [this](const host::Animator::StateEvent& event) {
        const bool isEntry = event.kind == host::Animator::StateEvent::Kind::Entry;
        if (isEntry && isPlaying) camPosition = defaultPos;
    });
}

void GameEndCamClip::Play() {
    enum Mode { Survivor = 0, WholeTeam = 1, Defeat = 2 };

    const Battle& battle = MainGameMgr::Instance().GetBattle();
    const IBodyRegistry* const registry = CameraMotionMgr::Instance().BodyRegistry();
    Mode mode = Defeat;
    survivor = nullptr;
    if (battle.Result() == Battle::ResultState::Victory) {
        const FieldCharacters survivors = battle.selfTeam.GetNotDeadCharacters();
        const auto count = static_cast<int32_t>(survivors.size());
        mode = count == 3 || count == 0 ? WholeTeam : Survivor;
        if (mode == Survivor && registry) {
            survivor =
                registry->GetBody(*survivors[std::size_t(Service<host::Random>().Index(count))]);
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
