// Measures a frame while a list is scrolling, and a frame in which the chat receives a message. The
// argument is the length of the list.

#include <benchmark/benchmark.h>

#include "app/Components.h"
#include "base/Services.h"
#include "connection/model/answers/SocialAnswers.h"
#include "core/NotificationDef.h"
#include "core/NotificationHelper.h"
#include "host/Application.h"
#include "host/ui/Canvases.h"
#include "host/ui/StartUi.h"
#include "social/chat/ChatPanel.h"
#include "tests/ui/GameData.h"
#include "ui/lists/GridView.h"

using namespace ruvo;

namespace {

/// The data source of a list whose rows have images, texts and a progress bar.
struct ListDataSource : host::Component, IGridViewDataSourceDelegate, IGridViewDelegate {
    int numberOfItems(GridView&) override { return count; }
    Vector2 gridViewDidCreateItemSize(GridView&, int) override { return {560, 96}; }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int) override {
        ++createdRowCount;
        if (GridViewItem* const recycledCell = grid.dequeGridItem()) return *recycledCell;
        host::Node& content = grid.containner->GetNode();
        return host::CreateFromTemplate("Pieces/expRow", &content).Add<GridViewItem>();
    }
    int count = 0;
    double createdRowCount = 0;
};

void ScrollList(benchmark::State& state) {
    host::Application application;
    host::StartUi();
    RegisterComponents();
    Service<host::Canvases>();
    host::Node& canvas = host::CreateNode<host::Canvas>("Canvas");
    auto& rows = *host::CreateNode<ListDataSource>("Rows").Get<ListDataSource>();
    rows.count = static_cast<int>(state.range(0));
    auto& grid = host::CreateFromTemplate("Pieces/grid", &canvas).Add<GridView>();
    grid.SetDelegates(rows);
    grid.paddingSize = {0, 20};
    grid.reloadData(true);
    application.AdvanceFrame();
    // Scrolls to the end and back, fast enough to show a new row in every other frame.
    float step = 50;
    for (auto _ : state) {
        const float nextOffset = grid.ContentOffset().y + step;
        if (nextOffset < 0 || nextOffset > grid.MaxinumContentSize().y - grid.getViewSize().y)
            step = -step;
        grid.containner->SetAnchoredPosition({0, grid.ContentOffset().y + step});
        application.AdvanceFrame();
    }
    state.counters["new rows"] =
        benchmark::Counter(rows.createdRowCount, benchmark::Counter::kAvgIterations);
}
BENCHMARK(ScrollList)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

void ReceiveChatMessage(benchmark::State& state) {
    host::Application application;
    host::StartUi();
    RegisterComponents();
    LoadGameData();
    SignIn();
    const auto receiveMessage = [] {
        SimpleChatReceive response;
        response.response = {"", "Who wants to play?", ChatController::kChatRoomBoardcast, "Ada",
                             1};
        NotificationHelper::Instance().notice(NotificationDef::kEventChatReceive, response);
    };
    Service<ChatController>();
    for (int64_t i = 0; i < state.range(0); ++i) receiveMessage();
    host::Node& canvas = host::CreateNode<host::Canvas>("Canvas");
    host::CreateFromTemplate<ChatPanel>("Prefab/Chat/ChatingCanvas", &canvas).Show();
    application.AdvanceFrame();
    for (auto _ : state) {
        receiveMessage();
        application.AdvanceFrame();
    }
}
BENCHMARK(ReceiveChatMessage)->Arg(100)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
