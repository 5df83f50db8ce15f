#include "battle/presentation/CameraClips.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/gtc/quaternion.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "battle/presentation/Impatience.h"
#include "battle/rules/flow/MainGameMgr.h"
#include "creatures/model/Team.h"
#include "host/Random.h"
#include "host/render/ModelRenderer.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

std::vector<const CharacterBody*> BodiesOnField() {
    std::vector<const CharacterBody*> found;
    const MainGameMgr* const game = MainGameMgr::InstanceIfAny();
    const IBattleBodies* const bodies = CameraMotionMgr::Instance().Bodies();
    if (!game || !bodies) return found;
    for (const auto* team : game->GetBattle().Teams()) {
        for (const ZeqCharacter* character : team->AllCharacters()) {
            if (const auto* const body = bodies->GetBody(*character)) found.push_back(body);
        }
    }
    return found;
}

struct Shape {
    Vector3 center;
    /// Half of its width and height.
    Vector2 half;
};

/// Where a creature belongs, since it may be away on an attack.
Shape HomeOf(const CharacterBody& body) {
    const host::Node& node = body.GetNode();
    const host::Transform& place = (node.Parent() ? *node.Parent() : node).transform;
    const auto* const shape = node.Get<host::ModelRenderer>();
    if (!shape || !shape->HasModel()) return {place.WorldPosition(), Vector2(1)};
    const host::Model& model = shape->GetModel();
    const Vector3 middle = (model.High() + model.Low()) * model.Size() / 2.0f;
    const Vector3 half = (model.High() - model.Low()) * model.Size() / 2.0f;
    return {place.WorldPosition() + place.WorldRotation() * middle,
            {std::max(half.x, half.z), half.y}};
}

/// Where a camera that is turned like `eye` sees all fighters from as near as the narrowness of the
/// screen and what covers it allow. They stand at the lower edge, and the world has what is left
/// above them.
Vector3 NearestView(const host::Transform& eye) {
    const std::vector<const CharacterBody*> bodies = BodiesOnField();
    if (bodies.empty()) return eye.WorldPosition();
    const CameraMotionMgr& cameras = CameraMotionMgr::Instance();
    const Vector2 screen = cameras.MainCam().ScreenPart().Size();
    const Vector2 half = Vector2(screen.x / screen.y, 1) * cameras.MainCam().HeightAt(1) / 2.0f;
    // What may be used of the screen, at a distance of 1.
    const Vector2 low = half * Vector2(-0.94f, std::clamp(2 * cameras.covered - 1, -0.72f, 0.3f));
    const Vector2 high = half * Vector2(0.94f, 0.62f);
    // How far it may go to each side, along its own axes, if it stood at depth 0.
    Vector2 least(-1e9f), most(1e9f);
    const host::Quaternion turn = eye.WorldRotation();
    for (const CharacterBody* const body : bodies) {
        const Shape shape = HomeOf(*body);
        const Vector3 seen = glm::inverse(turn) * shape.center;
        least = glm::max(least, Vector2(seen) + shape.half - high * seen.z);
        most = glm::min(most, Vector2(seen) - shape.half - low * seen.z);
    }
    const Vector2 depths = (most - least) / (high - low);
    const float depth = std::min(depths.x, depths.y);
    return turn * Vector3((least.x + most.x + (low.x + high.x) * depth) / 2, most.y + low.y * depth,
                          depth);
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

// Between the attacks

void NormalCamClip::Play() {
    camPosition = defaultPos;
    isPlaying = true;
    defaultPos->transform.SetWorldPosition(NearestView(defaultPos->transform));
}

void NormalCamClip::Clear() {
    GetNode().transform.SetRotation(originalRotation);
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
    host::Transform& eye = defaultPos->transform;
    const float share = std::min(12 * Service<host::Clock>().DeltaTime(), 1.0f);
    eye.SetWorldPosition(glm::mix(eye.WorldPosition(), NearestView(eye), share));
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

// The attacks

void BattleAttackCamClip::SetData(const CameraSettingData& data) {
    staticData = &data;
    camLookAt = lookAtGroup->Find(std::to_string(static_cast<int32_t>(data.lookAtLocator)));
}

void BattleAttackCamClip::Play() {
    isPlaying = true;
    if (!staticData) return;
    host::Transform &place = GetNode().transform, &eye = camPos->transform;
    eye.SetPosition(staticData->offset);
    if (camLookAt) eye.LookAlong(camLookAt->transform.WorldPosition() - eye.WorldPosition());
    // What it looks at goes with it.
    place.SetWorldPosition(place.WorldPosition() + NearestView(eye) - eye.WorldPosition());
    CameraMotionMgr::Instance().PlayMainCamAnim(staticData->animId, Def::TeamSide::Player);
}

void BattleAttackCamClip::OnStop() {
    BaseCameraClip::OnStop();
    CameraMotionMgr::Instance().PlayMainCamAnim({}, Def::TeamSide::Player);
}

void BattleAttackCamClip::Clear() {
    isPlaying = false;
    endCallback = nullptr;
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
