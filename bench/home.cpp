// What a device does while a player is at home: the town with six creatures, its menus and badges.

#include <benchmark/benchmark.h>

#include "app/Components.h"
#include "app/MainApplication.h"
#include "host/Application.h"
#include "host/device/Screen.h"
#include "host/objects/Scenes.h"
#include "host/ui/Interface.h"
#include "host/window/Window.h"
#include "tests/ui/GameData.h"
#include "ui/env/EnvReplaceMgr.h"
#include "ui/popups/HUD.h"
#include "ui/screens/SceneManager.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

constexpr int width = 540, height = 960;
constexpr double frame = 1.0 / 60;

struct AtHome {
    AtHome() {
        StartInterface();
        RegisterComponents();
        MainApplication::Instance();
        LoadGameData();
        SignIn();
    }
    /// Until the town is there, and the news are read.
    void Arrive() {
        SceneManager::Instance().replaceScene("Home");
        application.PlayFor(4);
        while (HUD* const popup = Service<Scenes>().FindComponent<HUD>()) {
            popup->Dismiss();
            application.PlayFor(1);
        }
    }

    /// To the monthly contest and back.
    void VisitLobby() {
        for (const char* const set : {"GameLobbyMain", "HomeDefaultLayer"}) {
            EnvReplaceMgr::Instance().PushEnv(set);
            application.PlayFor(2);
        }
    }

    Application application;
};

void FrameWithoutDrawing(benchmark::State& state) {
    AtHome game;
    Service<Screen>().Resize({width, height});
    game.Arrive();
    for (auto _ : state) game.application.Frame(frame);
}
BENCHMARK(FrameWithoutDrawing)->Unit(benchmark::kMillisecond);

void FrameDrawn(benchmark::State& state) {
    AtHome game;
    Window window({.width = width, .height = height});
    window.SetDrawing(false);
    game.Arrive();
    window.SetDrawing(true);
    if (state.range(0) == 1) game.VisitLobby();
    // The first picture takes everything to the chip.
    game.application.Frame(frame);
    for (auto _ : state) game.application.Frame(frame);
}
// The processor time of all threads tells more on a busy computer.
BENCHMARK(FrameDrawn)
    ->ArgName("afterVisit")
    ->DenseRange(0, 1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->MeasureProcessCPUTime();

}  // namespace
