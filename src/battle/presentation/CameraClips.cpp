#include "battle/presentation/CameraClips.h"

#include <algorithm>
#include <cmath>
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

namespace {

std::vector<const CharacterBody*> BodiesOf(Def::TeamSide side) {
    std::vector<const CharacterBody*> bodies;
    for (const CharacterBody* const body : BodiesOnField()) {
        if (body->CharacterModelData()->TeamSide() == side) bodies.push_back(body);
    }
    return bodies;
}

std::vector<Extent> HomesOf(const std::vector<const CharacterBody*>& bodies) {
    std::vector<Extent> homes;
    for (const CharacterBody* const body : bodies) {
        homes.push_back(ExtentOf(*body, HomeOf(*body)));
    }
    return homes;
}

/// Goes as near to them as it can, in the direction in which it looks.
void Show(host::Node& eye, FreeView& view, const std::vector<const CharacterBody*>& shown) {
    if (shown.empty()) return;
    constexpr Rect room{{-0.86f, -0.6f}, {0.86f, 0.5f}};
    host::Transform& place = eye.transform;
    const View best = NearestView(place.WorldRotation(), HomesOf(shown), room, 0.4f);
    place.SetWorldPosition(best.eye);
    view.Keep({best}, shown, FreeView::Others::Stay);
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

void NormalCamClip::FindHeight() {
    all.clear();
    std::vector<Figure> own, rivals;
    for (const CharacterBody* const body : BodiesOnField()) {
        const bool isOwn = body->CharacterModelData()->TeamSide() == Def::TeamSide::Player;
        (isOwn ? own : rivals).push_back(FigureOf(*body, HomeOf(*body)));
        all.push_back((isOwn ? own : rivals).back().extent);
        // It may still be on its way home.
        Vector3 place = body->GetNode().transform.WorldPosition();
        place.y = HomeOf(*body).y;
        all.push_back(ExtentOf(*body, place));
    }
    if (thing) all.push_back(*thing);

    // The fighters stand at the lower edge, and the world has what is left above them.
    const Rect& clear = CameraMotionMgr::Instance().clear;
    constexpr float lowest = 18, step = 2, little = 0.1f;
    for (height = lowest; height < highest; height += step) {
        const host::Quaternion turn = originalRotation * host::FromEuler({height, 0, 0});
        const View from = NearestView(turn, all, clear, 0);
        const auto isSeen = [&](const Figure& one) {
            return Unseen(from, one, own, clear) < little;
        };
        if (std::ranges::all_of(rivals, isSeen)) break;
    }
}

void NormalCamClip::LookAtAll(float share) {
    if (share == 1) glance.Reset();
    if (glance.IsDue(0.2)) FindHeight();
    if (all.empty()) return;
    host::Transform& eye = defaultPos->transform;
    const Vector3 angles(std::min(height, highest), 0, 0);
    const host::Quaternion turn = GetNode().transform.WorldRotation() * host::FromEuler(angles);
    const Vector3 goal = NearestView(turn, all, CameraMotionMgr::Instance().clear, 0).eye;
    eye.SetEulerAngles(glm::mix(eye.EulerAngles(), angles, share));
    eye.SetWorldPosition(glm::mix(eye.WorldPosition(), goal, share));
}

void NormalCamClip::OnUpdate() {
    if (!isPlaying) return;
    constexpr float middle = 90, swing = 6, most = 5;
    const float seconds = Service<host::Clock>().DeltaTime();
    time += speed * seconds;
    Vector3 angles = GetNode().transform.EulerAngles();
    // `time` is the share of a sixtieth of a second, so that it is as calm on a fast display.
    const float share = 1 - std::pow(1 - std::min(time, 1.0f), seconds * 60);
    angles.y = glm::mix(angles.y, direction * swing + middle, share);
    if (std::abs(angles.y - middle) > most) {
        direction = -direction;
        time = 0;
        angles.y = std::clamp(angles.y, middle - most, middle + most);
    }
    GetNode().transform.SetEulerAngles(angles);
    // Fighters and panels come and go.
    LookAtAll(std::min(12 * seconds, 1.0f));
}

// The opening

void GameStartCamClip::OnAwake() {
    Listen(animator->Reported, [this](const host::Animator::Report& report) {
        if (report.kind != host::Animator::Report::Kind::Entry || !isPlaying) return;
        if (report.state.name == "Still") return CameraMotionMgr::Instance().OnOpeningEnd();
        side = report.state.name == "Fly" ? Def::TeamSide::Enemy : Def::TeamSide::Player;
        // Whom one picture leaves out may belong into the next.
        view.End();
        CameraMotionMgr::Instance().GoToClip();
    });
}

void GameStartCamClip::Play() {
    camPosition = defaultPos;
    isPlaying = true;
    animator->Play("Fly");
}

void GameStartCamClip::OnUpdate() {
    if (!isPlaying) return;
    if (IsPlayerImpatient()) animator->Play("Still");
}

void GameStartCamClip::Aim() {
    if (isPlaying) Show(*defaultPos, view, BodiesOf(side));
}

void GameStartCamClip::Clear() {
    view.End();
    animator->Play("Still");
}

void GameStartCamClip::OnMessage(std::string_view message, const std::any& argument) {
    if (message == "OnAnimationEvent") OnAnimationEvent(std::any_cast<int32_t>(argument));
}

void GameStartCamClip::OnAnimationEvent(int32_t side) {
    CameraMotionMgr::Instance().OnGameInReadyStatus(Def::TeamSide(side));
}

// The end

void GameEndCamClip::OnAwake() {
    // Before its animator has turned it, it looks past them.
    Listen(animator->Reported, [this](const host::Animator::Report& report) {
        const bool isEntry = report.kind == host::Animator::Report::Kind::Entry;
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
        const Fielded living = battle.selfTeam.GetNotDeadCharacters();
        const auto count = static_cast<int32_t>(living.size());
        mode = count == 3 || count == 0 ? WholeTeam : Survivor;
        if (mode == Survivor && bodies) {
            survivor = bodies->GetBody(*living[std::size_t(Service<host::Random>().Index(count))]);
        }
    }
    animator->Set("CamMode", static_cast<float>(mode));
    animator->SetTrigger("Play");
    isPlaying = true;
}

void GameEndCamClip::OnUpdate() {
    if (isPlaying && IsPlayerImpatient()) Stop();
}

void GameEndCamClip::Aim() {
    using Bodies = std::vector<const CharacterBody*>;
    if (!isPlaying) return;
    Show(*defaultPos, view, survivor ? Bodies{survivor.Get()} : BodiesOf(Def::TeamSide::Player));
}

void GameEndCamClip::OnMessage(std::string_view message, const std::any&) {
    if (message == "OnAnimationEvent") Stop();
}

}  // namespace ruvo
