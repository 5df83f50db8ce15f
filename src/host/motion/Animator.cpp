#include "host/motion/Animator.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Sounds.h"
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
    players.push_back({controller.get(), 0});
    for (const AnimatorLayer& layer : controller->layers) {
        players.push_back({&layer, static_cast<int>(players.size())});
    }
}

void Animator::OnEnabled() {
    for (Player& player : players) {
        if (!player.state) player.jump = Jump{&player.layer->states.front()};
    }
    model = GetNode().GetInChildren<ModelRenderer>();
    auto& application = Application::Current();
    animatorPhase = application.Subscribe(FramePhase::Animators, [this] { Update(); });
    // Another animator may have just enabled this one or changed its state. An extra update shows
    // the result in the same frame.
    isNew = true;
    newAnimatorPhase = application.Subscribe(FramePhase::NewAnimators, [this] {
        const auto isSent = [](const Player& player) { return player.jump.has_value(); };
        if (isNew || std::ranges::any_of(players, isSent)) Update();
        newAnimatorPhase = {};
    });
}

void Animator::OnDisabled() {
    animatorPhase = {};
    newAnimatorPhase = {};
    if (GetNode().IsActiveInHierarchy()) return;
    for (Player& player : players) {
        player.state = nullptr;
        player.moves.clear();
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
    if (layer < 0 || layer >= static_cast<int>(players.size())) return;
    Player& player = players[static_cast<std::size_t>(layer)];
    if (const AnimatorState* const found = player.layer->Find(name))
        player.jump = {found, progress};
}

void Animator::SetLayerWeight(int layer, float weight) {
    if (layer >= 0 && layer < static_cast<int>(players.size())) {
        players[static_cast<std::size_t>(layer)].weight = std::clamp(weight, 0.0f, 1.0f);
    }
}

void Animator::Update() {
    isNew = false;
    const auto& clock = Service<Clock>();
    const float seconds = (realTime ? clock.UnscaledDeltaTime() : clock.DeltaTime()) * speed;
    for (Player& player : players) {
        // Listeners and events may disable the animator.
        if (IsRunning()) Update(player, seconds);
    }
    if (IsRunning()) ApplyPose(seconds);
}

void Animator::Update(Player& player, double seconds) {
    if (player.jump) {
        const bool isFirst = !player.state;
        Enter(player, *std::exchange(player.jump, std::nullopt));
        if (!isFirst || player.jump || !player.state || !IsRunning()) return;
        // If a transition is already possible at the first update, its target state is visible
        // immediately, but only starts to play at the next update.
        const AnimatorTransition* const next = TakeTransition(player);
        if (next && !next->IsUnconditional())
            Enter(player, {player.layer->Find(next->to), 0, beforeStart});
        return;
    }
    if (!player.state) return;
    const AnimatorState& state = *player.state;
    const bool hasFactor = parameters.contains(state.speedBy);
    // Limits the time step to prevent a very fast state from looping endlessly within a frame.
    constexpr double most = 1000;
    const double factor = hasFactor ? GetParameter(state.speedBy) : 1;
    const double step = std::clamp(seconds * state.speed * factor, -most, most);
    player.time = player.time == beforeStart ? 0 : player.time + step;
    ApplyTracks(player);
    const AnimatorTransition* next = TakeTransition(player);
    if (!next) RaiseStateEvent(player, StateEvent::Kind::Update, state, player.time);
    SendEvents(player);
    // Listeners and events may disable the animator.
    while (next && IsRunning() && player.state) {
        const double late = next->IsUnconditional() ? player.time - player.state->length : 0;
        Enter(player, {player.layer->Find(next->to), 0, late});
        // The remaining time may exceed the new state's length. Zero-length states last one frame.
        const bool isOver = player.state && !player.jump && player.state->length > 0 &&
                            player.time >= player.state->length;
        next = isOver ? TakeTransition(player) : nullptr;
    }
}

const AnimatorTransition* Animator::TakeTransition(const Player& player) {
    for (const auto* transitions : {&player.state->next, &player.layer->next}) {
        const auto found = std::ranges::find_if(*transitions, [&](const auto& transition) {
            return AreConditionsMet(player, transition);
        });
        if (found == transitions->end()) continue;
        ResetTrigger(found->on);
        return &*found;
    }
    return nullptr;
}

bool Animator::AreConditionsMet(const Player& player, const AnimatorTransition& transition) const {
    if (!transition.on.empty()) {
        if (!triggers.contains(transition.on)) return false;
    } else if (transition.to == player.state->name) {
        return false;
    } else if (transition.IsUnconditional()) {
        return player.time >= player.state->length;
    }
    return std::ranges::all_of(transition.conditions, [this](const auto& condition) {
        return condition.second.value == GetParameter(condition.first);
    });
}

void Animator::Enter(Player& player, Jump to) {
    const AnimatorState* const exited = player.state;
    const double exitTime = player.time;
    const AnimatorState& entered = *to.to;
    player.state = &entered;
    player.time = to.progress * entered.length;
    player.sentTime = std::nextafter(player.time, -1);
    player.time += to.secondsOverdue;
    player.moves.clear();
    for (const AnimatorTrack& track : entered.moves) {
        Node* const node = track.object.empty() ? &GetNode() : GetNode().Find(track.object);
        const auto now = node ? track.value->get(*node) : std::nullopt;
        if (!now) {
            Log::Warning("The animation \"" + entered.name + "\" of \"" + GetNode().Name() +
                         "\" can't find " + track.name + " of \"" + track.object + "\"");
            continue;
        }
        std::vector<Curve::Key> keys = track.keys;
        if (keys.front().time > 0) keys.insert(keys.begin(), {0, *now});
        player.moves.push_back({node, track.value, Curve(std::move(keys)), *now});
    }
    player.isMoving = true;
    if (model && player.number == 0) {
        previousPose = model->GetJointTransforms();
        left = exited ? 1 : 0;
    }
    ApplyTracks(player);
    const bool isRestart = exited == &entered;
    if (exited) RaiseStateEvent(player, StateEvent::Kind::Exit, *exited, exitTime, isRestart);
    RaiseStateEvent(player, StateEvent::Kind::Entry, entered, player.time, isRestart);
    SendEvents(player);
}

void Animator::RaiseStateEvent(const Player& player, StateEvent::Kind kind,
                               const AnimatorState& about, double at, bool isRestart) {
    if (!IsRunning()) return;
    const double rounds = about.length > 0 ? at / about.length : 1;
    try {
        StateUpdated({kind, about, static_cast<float>(rounds), isRestart, player.number});
    } catch (...) {
        Log::CurrentException("A listener of the animation \"" + about.name + "\" failed");
    }
}

void Animator::SendEvents(Player& player) {
    if (!IsRunning() || !player.state) return;
    const AnimatorState& playing = *player.state;
    const double from = std::exchange(player.sentTime, player.time), to = player.time;
    const double length = playing.length;
    const auto roundOf = [&](double at) { return playing.loop ? std::floor(at / length) : 0; };
    // Starts one loop earlier, because events at the end of a loop are due at the start of the
    // next.
    for (double round = std::max(roundOf(from) - 1, 0.0); round <= roundOf(to); ++round) {
        for (const AnimatorEvent& event : playing.events) {
            const double due = round * length + event.time;
            if (due <= from || due > to) continue;
            if (!IsRunning()) return;
            Perform(event);
        }
    }
}

void Animator::Perform(const AnimatorEvent& event) {
    const auto find = [this](const std::string& path) -> Node* {
        if (path.empty()) return nullptr;
        Node* const found = path == "." ? &GetNode() : GetNode().Find(path);
        if (!found) {
            Log::Warning("An animation event of \"" + GetNode().Name() + "\" can't find \"" + path +
                         "\"");
        }
        return found;
    };
    if (!event.sound.empty()) Service<Sounds>().Play(event.sound);
    if (Node* const shown = find(event.show)) shown->SetActive(true);
    if (Node* const player = find(event.play)) {
        for (Particles* particles : player->GetAllInChildren<Particles>()) particles->Play();
    }
    if (Node* const hidden = find(event.hide)) hidden->SetActive(false);
    if (!event.call.empty()) GetNode().Send(event.call, event.with.value);
}

void Animator::ApplyTracks(Player& player) {
    if (!player.isMoving) return;
    const AnimatorState& state = *player.state;
    const auto at =
        static_cast<float>(state.loop ? std::fmod(player.time, state.length) : player.time);
    for (const Move& move : player.moves) {
        if (!move.node || player.weight == 0) continue;
        const float value = move.curve.Evaluate(at);
        move.value->set(*move.node, std::lerp(move.startValue, value, player.weight));
    }
    player.isMoving = state.loop || player.time < state.length;
}

void Animator::ApplyPose(float seconds) {
    if (!model) return;
    constexpr float glide = 0.12f;
    left = std::max(left - seconds / glide, 0.0f);
    std::optional<JointTransforms> shown;
    for (const Player& player : players) {
        if (!player.state || player.state->clips.empty() || player.weight == 0) continue;
        const AnimatorState& state = *player.state;
        const auto last = static_cast<float>(state.clips.size() - 1);
        const float choice = std::clamp(GetParameter(state.clipBy), 0.0f, last);
        const Clip& clip = *state.clips[static_cast<std::size_t>(choice)];
        const double rounds = player.time / (clip.Loops() ? clip.Duration() : state.length);
        const double progress = clip.Loops() ? rounds - std::floor(rounds) : std::min(rounds, 1.0);
        const JointTransforms own = clip.At(static_cast<float>(progress));
        shown = shown ? Interpolate(*shown, own, player.weight) : own;
    }
    if (!shown) return;
    // Smoothstep.
    const float rest = left * left * (3 - 2 * left);
    model->SetJointTransforms(rest > 0 ? Interpolate(*shown, previousPose, rest) : *shown);
}

}  // namespace ruvo::host
