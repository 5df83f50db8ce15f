// Measures the start and the frame times of a battle in which six creatures attack each other with
// all effects.

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "app/Components.h"
#include "host/Application.h"
#include "host/device/Screen.h"
#include "host/render/Cameras.h"
#include "host/render/World.h"
#include "host/ui/Canvases.h"
#include "host/ui/StartUi.h"
#include "host/window/Window.h"
#include "tests/ui/GameData.h"
#include "tools/gallery/BattleShow.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

struct Game {
    Game() {
        StartUi();
        RegisterComponents();
        LoadGameData();
    }
    void StartBattle(int32_t seed) {
        Node& page = CreateNode<Canvas>("Canvas");
        show = &CreateNode("Battle").Add<BattleShow>();
        show->StartBattle(MakeRandomBattle(seed), page);
    }

    Application application;
    BattleShow* show = nullptr;
};

constexpr int width = 540, height = 960;
/// The delay before the first attack and the duration of a frame, in seconds.
constexpr double introDuration = 7, frameDuration = 1.0 / 30;

double MeasureSeconds(const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Measures the time from the start of a battle to its first drawn frame. Each iteration restarts
/// the game.
void Start(benchmark::State& state) {
    int32_t seed = 0;
    for (auto _ : state) {
        Game game;
        const Window window({.width = width, .height = height});
        game.application.AdvanceFrame();
        state.SetIterationTime(MeasureSeconds([&] {
            game.StartBattle(++seed);
            game.application.AdvanceFrame();
        }));
    }
}
BENCHMARK(Start)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);

/// Measures the frame times of a battle. `slowest` is the 99th percentile, in milliseconds.
void MeasureFrames(benchmark::State& state, Game& game) {
    game.StartBattle(7);
    game.application.RunFor(introDuration);
    std::vector<double> frameTimes;
    for (auto _ : state) {
        frameTimes.push_back(MeasureSeconds([&] { game.application.AdvanceFrame(frameDuration); }));
        state.SetIterationTime(frameTimes.back());
    }
    const auto percentile =
        frameTimes.begin() + static_cast<std::ptrdiff_t>(frameTimes.size() * 99 / 100);
    std::ranges::nth_element(frameTimes, percentile);
    state.counters["slowest"] = *percentile * 1000;
}

void FrameWithoutDrawing(benchmark::State& state) {
    Game game;
    Service<Screen>().Resize({width, height});
    // Includes the work that precedes drawing: preparing the UI and finding the visible objects.
    const auto drawingSubscription = game.application.Subscribe(FramePhase::Drawing, [] {
        benchmark::DoNotOptimize(Service<Canvases>().UpdateDrawList());
        Service<Cameras>().Render([](const Camera& camera) {
            benchmark::DoNotOptimize(Service<World>().GetDrawList(camera));
        });
    });
    MeasureFrames(state, game);
}
BENCHMARK(FrameWithoutDrawing)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(900);

void FrameWithDrawing(benchmark::State& state) {
    Game game;
    const Window window({.width = width, .height = height});
    MeasureFrames(state, game);
}
BENCHMARK(FrameWithDrawing)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(450);

}  // namespace
