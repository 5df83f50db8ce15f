// Measures laying out a screen with 2,000 visible elements and preparing it for drawing.

#include <benchmark/benchmark.h>

#include "base/Services.h"
#include "host/Application.h"
#include "host/ui/Canvases.h"
#include "host/ui/Image.h"
#include "host/ui/StartUi.h"
#include "host/ui/Text.h"

using namespace ruvo;
using namespace ruvo::host;

namespace {

struct TestScreen {
    TestScreen() {
        StartUi();
        Node& canvas = CreateNode<Canvas>("Canvas");
        const SpritePtr frame = FindSprite("Frames/Button"), icon = FindSprite("Icons/Coin");
        for (int i = 0; i < 500; ++i) {
            Node& cell = Add<Image>(canvas, {40, 40});
            cell.Get<Image>()->SetSprite(frame);
            RectTransform::Of(&cell)->SetAnchoredPosition({i % 17 * 41 - 328, i / 17 * 41 - 600});
            Add<Image>(cell, {20, 20}).Get<Image>()->SetSprite(icon);
            Add<Image>(cell, {30, 6});
            texts.push_back(Add<Text>(cell, {40, 20}).Get<Text>());
            texts.back()->SetText("Lv " + std::to_string(i));
            cells.push_back(RectTransform::Of(&cell));
        }
        Prepare();
    }
    template <class T>
    static Node& Add(Node& parent, Vector2 size) {
        Node& node = CreateNode<T>("element", &parent);
        RectTransform::Of(&node)->SetSizeDelta(size);
        return node;
    }
    const DrawList& Prepare() {
        auto& canvases = Service<Canvases>();
        canvases.UpdateLayout();
        return canvases.UpdateDrawList();
    }

    Application application;
    std::vector<Text*> texts;
    std::vector<RectTransform*> cells;
};

void Unchanged(benchmark::State& state) {
    TestScreen screen;
    for (auto _ : state) benchmark::DoNotOptimize(screen.Prepare());
}
BENCHMARK(Unchanged);

/// Changes 25 texts and moves 25 other elements in each frame.
void FiftyChanged(benchmark::State& state) {
    TestScreen screen;
    int frameIndex = 0;
    std::size_t steps = 0;
    for (auto _ : state) {
        ++frameIndex;
        for (int i = 0; i < 25; ++i) {
            screen.texts[i * 20]->SetText("Lv " + std::to_string((frameIndex + i) % 100));
            RectTransform& cell = *screen.cells[i * 20 + 1];
            cell.SetAnchoredPosition(cell.AnchoredPosition() + Vector2(frameIndex % 2 ? 1 : -1, 0));
        }
        steps = screen.Prepare().steps.size();
    }
    state.counters["draw calls"] = static_cast<double>(steps);
}
BENCHMARK(FiftyChanged)->Unit(benchmark::kMicrosecond);

}  // namespace
