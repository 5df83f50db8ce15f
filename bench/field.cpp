// What players wait for, and what their device does, while a battle is shown: six creatures on
// their stage that attack each other with all their effects.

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
#include "host/ui/Interface.h"
#include "host/window/Window.h"
#include "tests/ui/GameData.h"
#include "tools/gallery/BattleShow.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

struct Game {
    Game() {
        StartInterface();
        RegisterComponents();
        LoadGameData();
    }
    void Begin(int32_t seed) {
        Node& page = CreateNode<Canvas>("Canvas");
        show = &CreateNode("Battle").Add<BattleShow>();
        show->Begin(RandomBattle(seed), page);
    }

    Application application;
    BattleShow* show = nullptr;
};

constexpr int width = 540, height = 960;
/// After the opening the attacks follow each other.
constexpr double opening = 7, frame = 1.0 / 30;

double SecondsOf(const auto& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// The first battle since the game has begun, up to its first picture.
void Start(benchmark::State& state) {
    int32_t seed = 0;
    for (auto _ : state) {
        Game game;
        const Window window({.width = width, .height = height});
        game.application.Frame();
        state.SetIterationTime(SecondsOf([&] {
            game.Begin(++seed);
            game.application.Frame();
        }));
    }
}
BENCHMARK(Start)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);

/// Frames of a battle; `slowest` is one of a hundred.
void PlayFrames(benchmark::State& state, Game& game) {
    game.Begin(7);
    game.application.PlayFor(opening);
    std::vector<double> times;
    for (auto _ : state) {
        times.push_back(SecondsOf([&] { game.application.Frame(frame); }));
        state.SetIterationTime(times.back());
    }
    const auto slow = times.begin() + static_cast<std::ptrdiff_t>(times.size() * 99 / 100);
    std::ranges::nth_element(times, slow);
    state.counters["slowest"] = *slow * 1000;
}

void FrameWithoutDrawing(benchmark::State& state) {
    Game game;
    Service<Screen>().Resize({width, height});
    // What is seen is found out, too.
    const auto looking = game.application.During(FramePhase::Drawing, [] {
        benchmark::DoNotOptimize(Service<Canvases>().Paint());
        Service<Cameras>().Render([](const Camera& camera) {
            benchmark::DoNotOptimize(Service<World>().SeenBy(camera));
        });
    });
    PlayFrames(state, game);
}
BENCHMARK(FrameWithoutDrawing)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(900);

void DrawnFrame(benchmark::State& state) {
    Game game;
    const Window window({.width = width, .height = height});
    PlayFrames(state, game);
}
BENCHMARK(DrawnFrame)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(450);

}  // namespace
