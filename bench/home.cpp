// Measures the frame time of the home screen with six creatures, menus and badges.

#include <benchmark/benchmark.h>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "host/Application.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/ui/StartUi.h"
#include "host/window/Window.h"
#include "tests/ui/GameData.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/popups/HUD.h"
#include "ui/screens/SceneManager.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

constexpr int width = 540, height = 960;
constexpr double frameDuration = 1.0 / 60;

struct HomeGame {
    HomeGame() {
        StartUi();
        RegisterComponents();
        MainApplication::Instance();
        LoadGameData();
        SignIn();
    }
    /// Opens the home screen and closes its popups, such as the news.
    void OpenHome() {
        SceneManager::Instance().replaceScene("Home");
        application.RunFor(4);
        while (HUD* const popup = Service<Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
            application.RunFor(1);
        }
    }

    /// Switches to the monthly contest's environment and back.
    void VisitContestScreen() {
        for (const char* const environment : {"GameLobbyMain", "HomeDefaultLayer"}) {
            EnvReplaceMgr::Instance().PushEnv(environment);
            application.RunFor(2);
        }
    }

    Application application;
};

void FrameWithoutDrawing(benchmark::State& state) {
    HomeGame game;
    Service<Screen>().Resize({width, height});
    game.OpenHome();
    for (auto _ : state) game.application.AdvanceFrame(frameDuration);
}
BENCHMARK(FrameWithoutDrawing)->Unit(benchmark::kMillisecond);

void FrameWithDrawing(benchmark::State& state) {
    HomeGame game;
    Window window({.width = width, .height = height});
    window.SetDrawingEnabled(false);
    game.OpenHome();
    window.SetDrawingEnabled(true);
    if (state.range(0) == 1) game.VisitContestScreen();
    // The first frame uploads everything to the GPU.
    game.application.AdvanceFrame(frameDuration);
    for (auto _ : state) game.application.AdvanceFrame(frameDuration);
}
// Also measures the CPU time of all threads, because it is more reliable on a busy machine.
BENCHMARK(FrameWithDrawing)
    ->ArgName("afterVisit")
    ->DenseRange(0, 1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace
