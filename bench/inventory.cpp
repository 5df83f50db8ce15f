// Measures the creature inventory: opening it, sorting and filtering it, and scrolling it for one
// frame. The argument is the number of creatures.

#include <benchmark/benchmark.h>

#include "app/Components.h"
#include "creatures/inventory/Inventorylayer.h"
#include "creatures/model/RuvoSortingManager.h"
#include "host/Application.h"
#include "host/ui/Canvases.h"
#include "host/ui/StartUi.h"
#include "host/window/Window.h"
#include "tests/ui/GameData.h"

using namespace ruvo;

namespace {

struct InventoryScreen {
    explicit InventoryScreen(int64_t creatureCount) {
        host::StartUi();
        RegisterComponents();
        LoadGameData();
        NetProfile profile;
        for (int64_t i = 0; i < creatureCount; ++i) {
            profile.ruvos.push_back(
                CreateRuvo("r" + std::to_string(i), static_cast<int32_t>(1 + i % 12),
                           RuvoStatus::kLocateUnknown, static_cast<int32_t>(i * 37 % 9000)));
        }
        Service<ProfileManager>().createMe(profile);
        host::Node& canvas = host::CreateNode<host::Canvas>("Canvas");
        layer =
            host::CreateFromTemplate("UILayer/GameInventoryLayer", &canvas).Get<Inventorylayer>();
        layer->Show();
        application.AdvanceFrame();
    }

    host::Application application;
    Inventorylayer* layer = nullptr;
};

void Open(benchmark::State& state) {
    InventoryScreen screen(state.range(0));
    for (auto _ : state) {
        screen.layer->Show();
        screen.application.AdvanceFrame();
    }
}

void SortAndFilter(benchmark::State& state) {
    InventoryScreen screen(state.range(0));
    bool isDescending = false;
    for (auto _ : state) {
        isDescending = !isDescending;
        Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::HP, isDescending,
                                                 {Def::Nature::Fire, Def::Nature::Water});
        screen.application.AdvanceFrame();
    }
}

void MeasureScrolling(benchmark::State& state, InventoryScreen& screen) {
    auto& grid = *screen.layer->GetNode().Find("Container/RuvoPage/UI_GridView")->Get<GridView>();
    float step = 50;
    for (auto _ : state) {
        const float nextOffset = grid.ContentOffset().y + step;
        if (nextOffset < 0 || nextOffset > grid.MaxinumContentSize().y - grid.getViewSize().y)
            step = -step;
        grid.containner->SetAnchoredPosition({0, grid.ContentOffset().y + step});
        screen.application.AdvanceFrame();
    }
}

void Scroll(benchmark::State& state) {
    InventoryScreen screen(state.range(0));
    MeasureScrolling(state, screen);
}

void ScrollWithDrawing(benchmark::State& state) {
    InventoryScreen screen(state.range(0));
    const host::Window window({.width = 540, .height = 960});
    MeasureScrolling(state, screen);
}

BENCHMARK(Open)->Arg(20)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(SortAndFilter)->Arg(20)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(Scroll)->Arg(20)->Arg(1000)->Unit(benchmark::kMillisecond);
// Also measures the CPU time of all threads, because it is more reliable on a busy machine.
BENCHMARK(ScrollWithDrawing)
    ->Arg(1000)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace
