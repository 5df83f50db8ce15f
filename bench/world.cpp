// Six creatures on their stage, with effects: what a frame costs without its drawing.

#include "host/render/World.h"

#include <benchmark/benchmark.h>

#include "base/Services.h"
#include "host/Application.h"
#include "host/device/Assets.h"
#include "host/motion/Animator.h"
#include "host/motion/Particles.h"
#include "host/objects/Templates.h"
#include "host/ui/Interface.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

struct Battle {
    Battle() {
        StartInterface();
        Service<Assets>().Add("tools/gallery/assets");
        CreateFromTemplate("Prefab/BattleENV/battleenv_1");
        Node& fighters = CreateFromTemplate("World/Stage");
        camera = fighters.GetBelow<Camera>();
        for (Animator* fighter : fighters.GetAllBelow<Animator>()) {
            for (const char* effect : {"bolt_fire", "buff_up"}) {
                Node& node =
                    CreateFromTemplate("Prefab/effect/" + std::string(effect), &fighter->GetNode());
                node.GetBelow<Particles>()->Play();
            }
        }
        application.PlayFor(1);
    }

    Application application;
    Camera* camera = nullptr;
};

void Frame(benchmark::State& state) {
    Battle battle;
    std::size_t pictures = 0;
    for (auto _ : state) {
        battle.application.Frame();
        pictures = Service<World>().SeenBy(*battle.camera).pictures.size();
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
