// The player's creatures, by their number: opening the list, sorting and filtering it, and a frame
// while it is flung.

#include <benchmark/benchmark.h>

#include "app/Components.h"
#include "creatures/inventory/Inventorylayer.h"
#include "creatures/model/RuvoSortingManager.h"
#include "host/Application.h"
#include "host/ui/Canvases.h"
#include "host/ui/Interface.h"
#include "host/window/Window.h"
#include "tests/ui/GameData.h"

using namespace ruvo;

namespace {

struct Castle {
    explicit Castle(int64_t creatures) {
        host::StartInterface();
        RegisterComponents();
        LoadGameData();
        NetProfile profile;
        for (int64_t i = 0; i < creatures; ++i) {
            profile.ruvos.push_back(
                NewRuvo("r" + std::to_string(i), static_cast<int32_t>(1 + i % 12),
                        RuvoStatus::kLocateUnknown, static_cast<int32_t>(i * 37 % 9000)));
        }
        Service<ProfileManager>().createMe(profile);
        host::Node& canvas = host::CreateNode<host::Canvas>("Canvas");
        layer =
            host::CreateFromTemplate("UILayer/GameInventoryLayer", &canvas).Get<Inventorylayer>();
        layer->Show();
        application.Frame();
    }

    host::Application application;
    Inventorylayer* layer = nullptr;
};

void Open(benchmark::State& state) {
    Castle castle(state.range(0));
    for (auto _ : state) {
        castle.layer->Show();
        castle.application.Frame();
    }
}

void SortAndFilter(benchmark::State& state) {
    Castle castle(state.range(0));
    bool isDescending = false;
    for (auto _ : state) {
        isDescending = !isDescending;
        Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::HP, isDescending,
                                                 {Def::Nature::Fire, Def::Nature::Water});
        castle.application.Frame();
    }
}

void Fling(benchmark::State& state, Castle& castle) {
    auto& grid = *castle.layer->GetNode().Find("Container/RuvoPage/UI_GridView")->Get<GridView>();
    float way = 50;
    for (auto _ : state) {
        const float place = grid.ContentOffset().y + way;
        if (place < 0 || place > grid.MaxinumContentSize().y - grid.getViewSize().y) way = -way;
        grid.containner->SetAnchoredPosition({0, grid.ContentOffset().y + way});
        castle.application.Frame();
    }
}

void Scroll(benchmark::State& state) {
    Castle castle(state.range(0));
    Fling(state, castle);
}

void ScrollDrawn(benchmark::State& state) {
    Castle castle(state.range(0));
    const host::Window window({.width = 540, .height = 960});
    Fling(state, castle);
}

BENCHMARK(Open)->Arg(20)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(SortAndFilter)->Arg(20)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(Scroll)->Arg(20)->Arg(1000)->Unit(benchmark::kMillisecond);
// The processor time of all threads tells more on a busy computer.
BENCHMARK(ScrollDrawn)
    ->Arg(1000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace
