// Six creatures on their stage, with effects: what a frame costs without its drawing.

#include "host/render/World.h"

#include <benchmark/benchmark.h>

#include "base/Services.h"
#include "host/Application.h"
#include "host/motion/Particles.h"
#include "host/objects/Templates.h"
#include "host/ui/Interface.h"
#include "ui/Components.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

struct Battle {
    Battle() {
        StartInterface();
        RegisterUiComponents();
        CreateFromTemplate("Prefab/BattleENV/battleenv_1");
        for (const char* name :
             {"cindle", "rumblox", "mantleaf", "willowump", "glacierge", "bubbadour"}) {
            Node& creature =
                CreateFromTemplate("Prefab/character/" + std::string(name) + "/" + name);
            for (const char* effect : {"bolt_fire", "buff_up"}) {
                Node& node = CreateFromTemplate("Prefab/effect/" + std::string(effect), &creature);
                node.Get<Particles>()->Play();
            }
        }
        eye.Add<Camera>();
        application.PlayFor(1);
    }

    Application application;
    Node& eye = CreateNode("eye");
};

void Frame(benchmark::State& state) {
    Battle battle;
    std::size_t pictures = 0;
    for (auto _ : state) {
        battle.application.Frame();
        pictures = Service<World>().SeenBy(*battle.eye.Get<Camera>()).pictures.size();
    }
    state.counters["particles"] = static_cast<double>(pictures);
}
BENCHMARK(Frame)->Unit(benchmark::kMicrosecond);

void Sculpting(benchmark::State& state) {
    Application application;
    StartInterface();
    for (auto _ : state) {
        const Model model(ReadSculpture("Creatures/Willowump"));
        benchmark::DoNotOptimize(model.Mesh(Detail::Fine));
    }
}
BENCHMARK(Sculpting)->Unit(benchmark::kMillisecond);

}  // namespace
