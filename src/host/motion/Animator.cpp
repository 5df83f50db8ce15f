#include "host/motion/Animator.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "base/Services.h"
#include "host/Application.h"
#include "host/objects/Node.h"
#include "host/time/Clock.h"

namespace ruvo::host {

void Animator::OnEnabled() {
    if (controller && !state) jump = Jump{&controller->states.front()};
    turn = Application::Current().During(FramePhase::Animators, [this] { TakeTurn(); });
}

void Animator::OnDisabled() {
    turn = {};
    if (GetNode().IsActiveInHierarchy()) return;
    state = nullptr;
    moves.clear();
}

void Animator::Set(std::string_view parameter, float value) {
    parameters.insert_or_assign(std::string(parameter), value);
}

void Animator::ResetTrigger(std::string_view trigger) {
    if (const auto found = triggers.find(trigger); found != triggers.end()) triggers.erase(found);
}

void Animator::Play(std::string_view name, float share) {
    const AnimatorState* const found = controller ? controller->Find(name) : nullptr;
    if (found) jump = Jump{found, share};
}

void Animator::TakeTurn() {
    if (jump) return Enter(*std::exchange(jump, std::nullopt));
    if (!state) return;
    const auto& clock = Service<Clock>();
    time += realTime ? clock.UnscaledDeltaTime() : clock.DeltaTime();
    ShowMoves();
    const AnimatorTransition* const next = TakeTransition();
    if (!next) Tell(Report::Kind::Update, *state, time);
    SendEvents();
    if (next && IsRunning()) Enter({controller->Find(next->to)});
}

const AnimatorTransition* Animator::TakeTransition() {
    for (const auto* transitions : {&state->next, &controller->next}) {
        const auto found = std::ranges::find_if(
            *transitions, [this](const auto& transition) { return IsOpen(transition); });
        if (found == transitions->end()) continue;
        ResetTrigger(found->on);
        return &*found;
    }
    return nullptr;
}

bool Animator::IsOpen(const AnimatorTransition& transition) const {
    if (!transition.on.empty()) {
        if (!triggers.contains(transition.on)) return false;
    } else if (transition.to == state->name) {
        return false;
    } else if (transition.conditions.empty()) {
        return time >= state->length;
    }
    return std::ranges::all_of(transition.conditions, [this](const auto& condition) {
        const auto found = parameters.find(condition.first);
        return condition.second.value == (found == parameters.end() ? 0 : found->second);
    });
}

void Animator::Enter(Jump to) {
    const AnimatorState* const left = state;
    const double leftTime = time;
    state = to.to;
    time = to.share * state->length;
    sentTime = std::nextafter(time, -1);
    moves.clear();
    for (const AnimatorTrack& track : state->moves) {
        Node* const node = track.object.empty() ? &GetNode() : GetNode().Find(track.object);
        const auto now = node ? track.value->get(*node) : std::nullopt;
        if (!now) {
            Log::Warning("The animation \"" + state->name + "\" of \"" + GetNode().Name() +
                         "\" finds no " + track.name + " at \"" + track.object + "\"");
            continue;
        }
        std::vector<Curve::Key> keys = track.keys;
        if (keys.front().time > 0) keys.insert(keys.begin(), {0, *now});
        moves.push_back({node, track.value, Curve(std::move(keys))});
    }
    isMoving = true;
    ShowMoves();
    const bool isRestart = left == state;
    const AnimatorState& entered = *state;
    if (left) Tell(Report::Kind::Exit, *left, leftTime, isRestart);
    Tell(Report::Kind::Entry, entered, time, isRestart);
    SendEvents();
}

void Animator::Tell(Report::Kind kind, const AnimatorState& about, double at, bool isRestart) {
    if (!IsRunning()) return;
    const double rounds = about.length > 0 ? at / about.length : 1;
    try {
        Reported({kind, about, static_cast<float>(rounds), isRestart});
    } catch (...) {
        Log::CurrentException("A listener failed at the animation \"" + about.name + "\"");
    }
}

void Animator::SendEvents() {
    // Whoever hears a report or an event may make the animator inactive.
    if (!IsRunning() || !state) return;
    const AnimatorState& playing = *state;
    const double from = std::exchange(sentTime, time), to = time;
    const double length = playing.length;
    const auto roundOf = [&](double at) { return playing.loop ? std::floor(at / length) : 0; };
    // The end of one round is also the start of the next.
    for (double round = std::max(roundOf(from) - 1, 0.0); round <= roundOf(to); ++round) {
        for (const AnimatorEvent& event : playing.events) {
            const double due = round * length + event.time;
            if (due <= from || due > to) continue;
            if (!IsRunning()) return;
            GetNode().Send(event.call, event.with);
        }
    }
}

void Animator::ShowMoves() {
    if (!isMoving) return;
    const double at = state->loop ? std::fmod(time, state->length) : time;
    for (const Move& move : moves) {
        if (move.node) move.value->set(*move.node, move.curve.Evaluate(static_cast<float>(at)));
    }
    isMoving = state->loop || time < state->length;
}

}  // namespace ruvo::host
