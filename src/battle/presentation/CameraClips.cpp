#include "battle/presentation/CameraClips.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/gtc/quaternion.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/Framing.h"
#include "battle/presentation/Impatience.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/model/Team.h"
#include "host/Random.h"
#include "host/time/Clock.h"

namespace ruvo {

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

// Between the attacks

void NormalCamClip::OnAwake() {
    originalRotation = GetNode().transform.Rotation();
    highest = defaultPos->transform.EulerAngles().x;
}

void NormalCamClip::Play() {
    camPosition = defaultPos;
    isPlaying = true;
    LookAtAll(1);
}

void NormalCamClip::Clear() {
    GetNode().transform.SetRotation(originalRotation);
}

void NormalCamClip::LookAtAll(float share) {
    std::vector<Extent> own, rivals;
    for (const CharacterBody* const body : BodiesOnField()) {
        const bool isRival = body->CharacterModelData()->TeamSide() == Def::TeamSide::Enemy;
        (isRival ? rivals : own).push_back(HomeOf(*body));
    }
    std::vector<Extent> all = own;
    std::ranges::copy(rivals, std::back_inserter(all));
    if (all.empty()) return;

    // The fighters stand at the lower edge, and the world has what is left above them.
    const float covered = CameraMotionMgr::Instance().covered;
    const Room room{{{-0.94f, std::clamp(2 * covered - 1, -0.72f, 0.3f)}, {0.94f, 0.66f}}, 0};
    constexpr float lowest = 18, step = 2, little = 0.03f;
    float height = lowest;
    for (; height < highest; height += step) {
        const host::Quaternion turn = originalRotation * host::FromEuler({height, 0, 0});
        if (HiddenFrom(NearestView(turn, all, room), turn, rivals, own) < little) break;
    }
    host::Transform& eye = defaultPos->transform;
    const float now = eye.EulerAngles().x;
    eye.SetEulerAngles({glm::mix(now, std::min(height, highest), share), 0, 0});
    const Vector3 goal = NearestView(eye.WorldRotation(), all, room);
    eye.SetWorldPosition(glm::mix(eye.WorldPosition(), goal, share));
}

void NormalCamClip::OnUpdate() {
    if (!isPlaying) return;
    constexpr float middle = 90, swing = 6, most = 5;
    time += speed * Service<host::Clock>().DeltaTime();
    Vector3 angles = GetNode().transform.EulerAngles();
    angles.y = glm::mix(angles.y, direction * swing + middle, std::min(time, 1.0f));
    if (std::abs(angles.y - middle) > most) {
        direction = -direction;
        time = 0;
        angles.y = std::clamp(angles.y, middle - most, middle + most);
    }
    GetNode().transform.SetEulerAngles(angles);
    // Fighters and panels come and go.
    LookAtAll(std::min(12 * Service<host::Clock>().DeltaTime(), 1.0f));
}

// The opening

void GameStartCamClip::OnAwake() {
    Listen(animator->Reported, [this](const host::Animator::Report& report) {
        const bool isEnd =
            report.kind == host::Animator::Report::Kind::Entry && report.state.name == "Still";
        if (isEnd && isPlaying) CameraMotionMgr::Instance().OnOpeningEnd();
    });
}

void GameStartCamClip::Play() {
    camPosition = defaultPos;
    isPlaying = true;
    animator->Play("Fly");
}

void GameStartCamClip::OnUpdate() {
    if (isPlaying && IsPlayerImpatient()) animator->Play("Still");
}

void GameStartCamClip::Clear() {
    animator->Play("Still");
}

void GameStartCamClip::OnMessage(std::string_view message, const std::any& argument) {
    if (message == "OnAnimationEvent") OnAnimationEvent(std::any_cast<int32_t>(argument));
}

void GameStartCamClip::OnAnimationEvent(int32_t side) {
    CameraMotionMgr::Instance().OnGameInReadyStatus(Def::TeamSide(side));
}

// The end

void GameEndCamClip::Play() {
    enum Mode { Survivor = 0, WholeTeam = 1, Beaten = 2 };

    const Battle& battle = MainGameMgr::Instance().GetBattle();
    const IBattleBodies* const bodies = CameraMotionMgr::Instance().Bodies();
    const auto placeOf = [&](const ZeqCharacter& character) -> std::optional<Vector3> {
        const CharacterBody* const body = bodies ? bodies->GetBody(character) : nullptr;
        if (!body) return std::nullopt;
        return body->GetNode().transform.WorldPosition();
    };

    Mode mode = Beaten;
    std::optional<Vector3> place;
    if (battle.Result() == Battle::ResultState::Victory) {
        const Fielded living = battle.selfTeam.GetNotDeadCharacters();
        const auto count = static_cast<int32_t>(living.size());
        mode = count == 3 || count == 0 ? WholeTeam : Survivor;
        if (mode == Survivor) {
            place = placeOf(*living[std::size_t(Service<host::Random>().Index(count))]);
        }
    } else if (battle.selfTeam.AllCharacters().size() == 1) {
        place = placeOf(*battle.selfTeam.AllCharacters()[0]);
        if (place) place->z -= 0.49f;
    }
    host::Transform& transform = GetNode().transform;
    transform.SetPosition(Vector3(0));
    if (place) transform.SetWorldPosition(*place);

    animator->Set("CamMode", static_cast<float>(mode));
    animator->SetTrigger("Play");
    camPosition = defaultPos;
    isPlaying = true;
}

void GameEndCamClip::OnUpdate() {
    if (isPlaying && IsPlayerImpatient()) Stop();
}

void GameEndCamClip::OnMessage(std::string_view message, const std::any&) {
    if (message == "OnAnimationEvent") Stop();
}

void CameraLookAt::OnFrame() {
    time += Service<host::Clock>().DeltaTime();
    const auto angle = static_cast<float>(time) * vel;
    host::Transform& transform = GetNode().transform;
    transform.SetPosition({radius * std::cos(angle), radius * std::sin(angle), -10});
    if (target) transform.LookAlong(target->transform.WorldPosition() - transform.WorldPosition());
}

}  // namespace ruvo
