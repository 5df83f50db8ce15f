#include "host/motion/Animator.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/AudioPlayer.h"
#include "host/motion/Particles.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {

namespace {
/// A sentinel for `Player::time`: the state is already visible, but only starts to play at the next
/// update.
constexpr double beforeStart = -std::numeric_limits<double>::min();
}  // namespace

void Animator::OnCreated() {
    if (!controller) return;
    layerPlayers.push_back({controller.get(), 0});
    for (const AnimatorLayer& layer : controller->layers) {
        layerPlayers.push_back({&layer, static_cast<int>(layerPlayers.size())});
    }
}

void Animator::OnEnabled() {
    for (Player& player : layerPlayers) {
        if (!player.state) player.pendingJump = Jump{&player.layer->states.front()};
    }
    model = GetNode().GetInChildren<ModelRenderer>();
    auto& application = Application::Current();
    updateSubscription = application.Subscribe(FramePhase::Animators, [this] { Update(); });
    // Another animator may have just enabled this one or changed its state. An extra update shows
    // the result in the same frame.
    needsFirstUpdate = true;
    lateUpdateSubscription = application.Subscribe(FramePhase::LateAnimators, [this] {
        const auto hasJump = [](const Player& player) { return player.pendingJump.has_value(); };
        if (needsFirstUpdate || std::ranges::any_of(layerPlayers, hasJump)) Update();
        lateUpdateSubscription = {};
    });
}

void Animator::OnDisabled() {
    updateSubscription = {};
    lateUpdateSubscription = {};
    if (GetNode().IsActiveInHierarchy()) return;
    for (Player& player : layerPlayers) {
        player.state = nullptr;
        player.activeTracks.clear();
    }
}

void Animator::SetParameter(std::string_view parameter, float value) {
    parameters.insert_or_assign(std::string(parameter), AnimatorParameter{value});
}

float Animator::GetParameter(std::string_view parameter) const {
    const auto found = parameters.find(parameter);
    return found == parameters.end() ? 0 : found->second.value;
}

void Animator::ResetTrigger(std::string_view trigger) {
    if (const auto found = triggers.find(trigger); found != triggers.end()) triggers.erase(found);
}

void Animator::Play(std::string_view name, float progress, int layer) {
    if (layer < 0 || layer >= static_cast<int>(layerPlayers.size())) return;
    Player& player = layerPlayers[static_cast<std::size_t>(layer)];
    if (const AnimatorState* const found = player.layer->Find(name))
        player.pendingJump = {found, progress};
}

void Animator::SetLayerWeight(int layer, float weight) {
    if (layer >= 0 && layer < static_cast<int>(layerPlayers.size())) {
        layerPlayers[static_cast<std::size_t>(layer)].weight = std::clamp(weight, 0.0f, 1.0f);
    }
}

void Animator::Update() {
    needsFirstUpdate = false;
    const auto& clock = Service<Clock>();
    const float seconds = (isRealTime ? clock.UnscaledDeltaTime() : clock.DeltaTime()) * speed;
    for (Player& player : layerPlayers) {
        // Listeners and events may disable the animator.
        if (IsRunning()) Update(player, seconds);
    }
    if (IsRunning()) ApplyPose(seconds);
}

void Animator::Update(Player& player, double seconds) {
    if (player.pendingJump) {
        const bool isFirst = !player.state;
        EnterState(player, *std::exchange(player.pendingJump, std::nullopt));
        if (!isFirst || player.pendingJump || !player.state || !IsRunning()) return;
        // If a conditional transition is already possible at the first update, its target state is
        // visible immediately, but only starts to play at the next update.
        const AnimatorTransition* const next = SelectTransition(player);
        if (next && !next->IsUnconditional())
            EnterState(player, {player.layer->Find(next->targetState), 0, beforeStart});
        return;
    }
    if (!player.state) return;
    const AnimatorState& state = *player.state;
    const bool hasSpeedFactor = parameters.contains(state.speedParameter);
    // Limits the time step to prevent a very fast state from looping endlessly within a frame.
    constexpr double maxStep = 1000;
    const double factor = hasSpeedFactor ? GetParameter(state.speedParameter) : 1;
    const double step = std::clamp(seconds * state.speed * factor, -maxStep, maxStep);
    player.time = player.time == beforeStart ? 0 : player.time + step;
    ApplyTracks(player);
    const AnimatorTransition* next = SelectTransition(player);
    if (!next) RaiseStateEvent(player, StateEvent::Kind::Update, state, player.time);
    PerformDueEvents(player);
    // Listeners and events may disable the animator.
    while (next && IsRunning() && player.state) {
        const double secondsOverdue =
            next->IsUnconditional() ? player.time - player.state->length : 0;
        EnterState(player, {player.layer->Find(next->targetState), 0, secondsOverdue});
        // The remaining time may exceed the new state's length. Zero-length states last one frame.
        const bool hasEnded = player.state && !player.pendingJump && player.state->length > 0 &&
                              player.time >= player.state->length;
        next = hasEnded ? SelectTransition(player) : nullptr;
    }
}

const AnimatorTransition* Animator::SelectTransition(const Player& player) {
    for (const auto* transitions : {&player.state->next, &player.layer->next}) {
        const auto found = std::ranges::find_if(*transitions, [&](const auto& transition) {
            return AreConditionsMet(player, transition);
        });
        if (found == transitions->end()) continue;
        ResetTrigger(found->trigger);
        return &*found;
    }
    return nullptr;
}

bool Animator::AreConditionsMet(const Player& player, const AnimatorTransition& transition) const {
    if (!transition.trigger.empty()) {
        if (!triggers.contains(transition.trigger)) return false;
    } else if (transition.targetState == player.state->name) {
        return false;
    } else if (transition.IsUnconditional()) {
        return player.time >= player.state->length;
    }
    return std::ranges::all_of(transition.conditions, [this](const auto& condition) {
        return condition.second.value == GetParameter(condition.first);
    });
}

void Animator::EnterState(Player& player, Jump jump) {
    const AnimatorState* const exitedState = player.state;
    const double exitTime = player.time;
    const AnimatorState& enteredState = *jump.targetState;
    player.state = &enteredState;
    player.time = jump.progress * enteredState.length;
    player.lastEventTime = std::nextafter(player.time, -1);
    player.time += jump.secondsOverdue;
    player.activeTracks.clear();
    for (const AnimatorTrack& track : enteredState.tracks) {
        Node* const node = track.object.empty() ? &GetNode() : GetNode().Find(track.object);
        const auto currentValue = node ? track.value->get(*node) : std::nullopt;
        if (!currentValue) {
            Log::Warning("The animation \"" + enteredState.name + "\" of \"" + GetNode().Name() +
                         "\" can't find " + track.name + " of \"" + track.object + "\"");
            continue;
        }
        std::vector<Curve::Keyframe> keys = track.keys;
        if (keys.front().time > 0) keys.insert(keys.begin(), {0, *currentValue});
        player.activeTracks.push_back({node, track.value, Curve(std::move(keys)), *currentValue});
    }
    player.isMoving = true;
    if (model && player.number == 0) {
        previousPose = model->GetJointTransforms();
        left = exitedState ? 1 : 0;
    }
    ApplyTracks(player);
    const bool isRestart = exitedState == &enteredState;
    if (exitedState)
        RaiseStateEvent(player, StateEvent::Kind::Exit, *exitedState, exitTime, isRestart);
    RaiseStateEvent(player, StateEvent::Kind::Entry, enteredState, player.time, isRestart);
    PerformDueEvents(player);
}

void Animator::RaiseStateEvent(const Player& player, StateEvent::Kind kind,
                               const AnimatorState& state, double time, bool isRestart) {
    if (!IsRunning()) return;
    const double rounds = state.length > 0 ? time / state.length : 1;
    try {
        StateUpdated({kind, state, static_cast<float>(rounds), isRestart, player.number});
    } catch (...) {
        Log::CurrentException("A listener of the animation \"" + state.name + "\" failed");
    }
}

void Animator::PerformDueEvents(Player& player) {
    if (!IsRunning() || !player.state) return;
    const AnimatorState& playing = *player.state;
    const double from = std::exchange(player.lastEventTime, player.time), to = player.time;
    const double length = playing.length;
    const auto getLoopIndex = [&](double at) {
        return playing.isLooping ? std::floor(at / length) : 0;
    };
    // Starts one loop earlier, because events at the end of a loop are due at the start of the
    // next.
    for (double loopIndex = std::max(getLoopIndex(from) - 1, 0.0); loopIndex <= getLoopIndex(to);
         ++loopIndex) {
        for (const AnimatorEvent& event : playing.events) {
            const double dueTime = loopIndex * length + event.time;
            if (dueTime <= from || dueTime > to) continue;
            if (!IsRunning()) return;
            PerformEvent(event);
        }
    }
}

void Animator::PerformEvent(const AnimatorEvent& event) {
    const auto findNode = [this](const std::string& path) -> Node* {
        if (path.empty()) return nullptr;
        Node* const found = path == "." ? &GetNode() : GetNode().Find(path);
        if (!found) {
            Log::Warning("An animation event of \"" + GetNode().Name() + "\" can't find \"" + path +
                         "\"");
        }
        return found;
    };
    if (!event.soundPath.empty()) Service<AudioPlayer>().Play(event.soundPath);
    if (Node* const shown = findNode(event.show)) shown->SetActive(true);
    if (Node* const player = findNode(event.play)) {
        for (Particles* particles : player->GetAllInChildren<Particles>()) particles->Play();
    }
    if (Node* const hidden = findNode(event.hide)) hidden->SetActive(false);
    if (!event.message.empty()) GetNode().Send(event.message, event.argument.value);
}

void Animator::ApplyTracks(Player& player) {
    if (!player.isMoving) return;
    const AnimatorState& state = *player.state;
    const auto trackTime =
        static_cast<float>(state.isLooping ? std::fmod(player.time, state.length) : player.time);
    for (const Move& move : player.activeTracks) {
        if (!move.node || player.weight == 0) continue;
        const float value = move.curve.Evaluate(trackTime);
        move.value->set(*move.node, std::lerp(move.startValue, value, player.weight));
    }
    player.isMoving = state.isLooping || player.time < state.length;
}

void Animator::ApplyPose(float seconds) {
    if (!model) return;
    constexpr float blendSeconds = 0.12f;
    left = std::max(left - seconds / blendSeconds, 0.0f);
    std::optional<JointTransforms> pose;
    for (const Player& player : layerPlayers) {
        if (!player.state || player.state->clips.empty() || player.weight == 0) continue;
        const AnimatorState& state = *player.state;
        const auto last = static_cast<float>(state.clips.size() - 1);
        const float clipIndex = std::clamp(GetParameter(state.clipParameter), 0.0f, last);
        const Clip& clip = *state.clips[static_cast<std::size_t>(clipIndex)];
        const double rounds = player.time / (clip.IsLooping() ? clip.Duration() : state.length);
        const double progress =
            clip.IsLooping() ? rounds - std::floor(rounds) : std::min(rounds, 1.0);
        const JointTransforms clipPose = clip.Sample(static_cast<float>(progress));
        pose = pose ? Interpolate(*pose, clipPose, player.weight) : clipPose;
    }
    if (!pose) return;
    // Smoothstep.
    const float previousWeight = left * left * (3 - 2 * left);
    model->SetJointTransforms(previousWeight > 0 ? Interpolate(*pose, previousPose, previousWeight)
                                                 : *pose);
}

}  // namespace ruvo::host
