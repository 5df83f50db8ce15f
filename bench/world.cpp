// Measures a frame with six creatures and their effects, and the creation of a creature's mesh.
// Nothing is drawn.

#include "host/render/World.h"

#include <benchmark/benchmark.h>

#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Assets.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "host/objects/Templates.h"
#include "host/ui/StartUi.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

struct Battle {
    Battle() {
        StartUi();
        Service<Assets>().Add("tools/gallery/assets");
        CreateFromTemplate("Prefab/BattleENV/battleenv_1");
        Node& fighters = CreateFromTemplate("World/Stage");
        camera = fighters.GetInChildren<Camera>();
        for (Animator* fighter : fighters.GetAllInChildren<Animator>()) {
            for (const char* effect : {"bolt_fire", "buff_up"}) {
                Node& node =
                    CreateFromTemplate("Prefab/effect/" + std::string(effect), &fighter->GetNode());
                node.GetInChildren<Particles>()->Play();
            }
        }
        application.RunFor(1);
    }

    Application application;
    Camera* camera = nullptr;
};

void Frame(benchmark::State& state) {
    Battle battle;
    std::size_t particleCount = 0;
    for (auto _ : state) {
        battle.application.AdvanceFrame();
        particleCount = Service<World>().GetDrawList(*battle.camera).quads.size();
    }
    state.counters["particles"] = static_cast<double>(particleCount);
}
BENCHMARK(Frame)->Unit(benchmark::kMicrosecond);

void Sculpting(benchmark::State& state) {
    Application application;
    StartUi();
    for (auto _ : state) {
        const Model model(ReadModelDescription("Creatures/Willowump"));
        benchmark::DoNotOptimize(model.Mesh(Detail::Fine));
    }
}
BENCHMARK(Sculpting)->Unit(benchmark::kMillisecond);

}  // namespace
