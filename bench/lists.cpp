// A frame of a list that is being flung, and one in which the chat hears a new line, by their
// length.

#include <benchmark/benchmark.h>

#include "app/Components.h"
#include "base/Services.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/Application.h"
#include "host/ui/Canvases.h"
#include "host/ui/Interface.h"
#include "social/chat/ChatPanel.h"
#include "tests/ui/GameData.h"
#include "ui/lists/GridView.h"

using namespace ruvo;

namespace {

/// Rows of the look, with a picture, texts and a button.
struct Rows : host::Component, IGridViewDataSourceDelegate, IGridViewDelegate {
    int numberOfItems(GridView&) override { return count; }
    Vector2 gridViewDidCreateItemSize(GridView&, int) override { return {560, 96}; }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int) override {
        ++shown;
        if (GridViewItem* const free = grid.dequeGridItem()) return *free;
        host::Node& content = grid.containner->GetNode();
        return host::CreateFromTemplate("Pieces/expRow", &content).Add<GridViewItem>();
    }
    int count = 0;
    double shown = 0;
};

void FlingList(benchmark::State& state) {
    host::Application application;
    host::StartInterface();
    RegisterComponents();
    Service<host::Canvases>();
    host::Node& canvas = host::CreateNode<host::Canvas>("Canvas");
    auto& rows = *host::CreateNode<Rows>("Rows").Get<Rows>();
    rows.count = static_cast<int>(state.range(0));
    auto& grid = host::CreateFromTemplate("Pieces/grid", &canvas).Add<GridView>();
    grid.FillFrom(rows);
    grid.paddingSize = {0, 20};
    grid.reloadData(true);
    application.Frame();
    // Fast enough for a new row in every other frame, to the end and back.
    float way = 50;
    for (auto _ : state) {
        const float place = grid.ContentOffset().y + way;
        if (place < 0 || place > grid.MaxinumContentSize().y - grid.getViewSize().y) way = -way;
        grid.containner->SetAnchoredPosition({0, grid.ContentOffset().y + way});
        application.Frame();
    }
    state.counters["new rows"] = benchmark::Counter(rows.shown, benchmark::Counter::kAvgIterations);
}
BENCHMARK(FlingList)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

void HearChat(benchmark::State& state) {
    host::Application application;
    host::StartInterface();
    RegisterComponents();
    LoadGameData();
    SignIn();
    const auto say = [] {
        SimpleChatReceive answer;
        answer.response = {"", "Who wants to play?", ChatController::kChatRoomBoardcast, "Ada", 1};
        NotificationHelper::Instance().notice(NotificationDef::kEventChatReceive, answer);
    };
    Service<ChatController>();
    for (int64_t i = 0; i < state.range(0); ++i) say();
    host::Node& canvas = host::CreateNode<host::Canvas>("Canvas");
    host::CreateFromTemplate<ChatPanel>("Prefab/Chat/ChatingCanvas", &canvas).Show();
    application.Frame();
    for (auto _ : state) {
        say();
        application.Frame();
    }
}
BENCHMARK(HearChat)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
