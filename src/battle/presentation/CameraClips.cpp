#include "battle/presentation/CameraClips.h"

#include <algorithm>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "battle/presentation/CameraMotionMgr.h"
#include "battle/rules/flow/MainGameMgr.h"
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

struct Ball {
    Vector3 center;
    float radius;
};

/// Where a creature belongs, since it may be away on an attack.
Ball HomeOf(const CharacterBody& body) {
    const host::Node& node = body.GetNode();
    const Vector3 home = (node.Parent() ? *node.Parent() : node).transform.WorldPosition();
    const auto* const shape = node.Get<host::ModelRenderer>();
    if (!shape || !shape->HasModel()) return {home, 1};
    const host::Model& model = shape->GetModel();
    const Vector3 size = (model.High() - model.Low()) * model.Size();
    return {home + Vector3(0, size.y / 2, 0), std::max({size.x, size.y, size.z}) / 2};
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

void BattleAttackCamClip::KeepAllInView() {
    std::vector<Ball> balls;
    for (const CharacterBody* const body : BodiesOnField()) balls.push_back(HomeOf(*body));
    if (balls.empty()) return;
    const host::Camera& camera = CameraMotionMgr::Instance().MainCam();
    const Vector2 screen = camera.ScreenPart().Size();
    // In halves of the screen. The bars cover more above than below.
    constexpr Vector2 least(-0.86f, -0.74f), most(0.86f, 0.58f);
    host::Transform& transform = GetNode().transform;
    transform.SetPosition(Vector3(0));
    float distance = 1;
    for (int32_t i = 0; i < 6; ++i) {
        transform.SetScale(Vector3(distance));
        const Vector3 eye = camPos->transform.WorldPosition();
        const Vector3 aim = camLookAt->transform.WorldPosition() - eye;
        const Vector3 forward = glm::normalize(aim);
        const Vector3 right = glm::normalize(glm::cross({0, 1, 0}, forward));
        const Vector3 up = glm::cross(forward, right);
        const auto halfAt = [&](float depth) {
            return Vector2(screen.x / screen.y, 1) * camera.HeightAt(depth) / 2.0f;
        };
        Vector2 low(1e9f), high(-1e9f);
        for (const Ball& ball : balls) {
            const Vector3 way = ball.center - eye;
            const Vector2 at(glm::dot(way, right), glm::dot(way, up));
            const Vector2 half = halfAt(glm::dot(way, forward));
            low = glm::min(low, (at - ball.radius) / half);
            high = glm::max(high, (at + ball.radius) / half);
        }
        const Vector2 aside = (low + high - least - most) / 2.0f * halfAt(glm::length(aim));
        transform.SetPosition(transform.Position() + right * aside.x + up * aside.y);
        const Vector2 share = (high - low) / (most - least);
        distance = std::clamp(distance * std::max(share.x, share.y), 0.6f, 2.5f);
    }
}

void BattleAttackCamClip::Play() {
    isPlaying = true;
    if (!staticData) return;
    camPos->transform.SetPosition(staticData->offset);
    KeepAllInView();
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
