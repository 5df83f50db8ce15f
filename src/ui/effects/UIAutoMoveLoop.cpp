#include "ui/effects/UIAutoMoveLoop.h"

#include "base/Services.h"
#include "host/time/Clock.h"

namespace ruvo {

namespace {

void CollectActiveRects(const host::Node& node,
                        std::vector<host::Ref<host::RectTransform>>& cells) {
    for (int i = 0; i < node.ChildCount(); ++i) {
        const host::Node& child = node.Child(i);
        if (!child.IsActive()) continue;
        if (auto* const rect = host::RectTransform::Of(&child)) cells.emplace_back(rect);
        CollectActiveRects(child, cells);
    }
}

}  // namespace

void UIAutoMoveLoop::OnCreated() {
    CollectActiveRects(GetNode(), currentCells);
}

void UIAutoMoveLoop::Play() {
    if (play) return;
    lastTime = Service<host::Clock>().UnscaledTime();
    StopCoroutines();
    Start([](UIAutoMoveLoop& loop) -> host::Coroutine {
        co_await host::EndOfFrame();
        loop.InitPos();
        loop.play = true;
    }(*this));
}

void UIAutoMoveLoop::Stop() {
    play = false;
    StopCoroutines();
}

void UIAutoMoveLoop::InitPos() {
    std::erase(currentCells, nullptr);
    for (int axis = 0; axis < 2; ++axis) {
        if (speed[axis] != 0) inverseDir[axis] = speed[axis] < 0 ? 1.0f : -1.0f;
    }
    const Vector2 anchor(speed.x < 0 ? 0 : 1, speed.y < 0 ? 0 : 1);
    Vector2 position(0);
    for (const Cell& cell : currentCells) {
        cell->SetAnchors(anchor, anchor);
        cell->SetPivot(anchor);
        cell->GetNode().transform.SetEulerAngles(Vector3(0));
        position += space * inverseDir;
        cell->SetAnchoredPosition(position);
        position += cell->Size() * inverseDir;
    }
}

void UIAutoMoveLoop::OnFrame() {
    if (!play) return;
    std::erase(currentCells, nullptr);
    MoveObj();
    CheckPos();
}

void UIAutoMoveLoop::MoveObj() {
    const auto& clock = Service<host::Clock>();
    const double now = clock.UnscaledTime();
    const double elapsed = now - std::exchange(lastTime, now);
    const float seconds = clock.TimeScale() == 0 ? static_cast<float>(elapsed) : clock.DeltaTime();
    for (const Cell& cell : currentCells) {
        cell->SetAnchoredPosition(cell->AnchoredPosition() + speed * seconds);
    }
}

Vector2 UIAutoMoveLoop::GetOppositePoint(const host::RectTransform& cell) const {
    return cell.AnchoredPosition() * inverseDir + cell.Size();
}

bool UIAutoMoveLoop::IsOutOfView(const host::RectTransform& cell) const {
    const Vector2 end = GetOppositePoint(cell);
    const Vector2 start = cell.AnchoredPosition() * inverseDir;
    const Vector2 last = GetRectTransform().Size() + space;
    return end.x <= 0 || end.y <= 0 || start.x > last.x || start.y > last.y;
}

void UIAutoMoveLoop::CheckPos() {
    std::erase_if(currentCells, [&](const Cell& cell) {
        if (!IsOutOfView(*cell)) return false;
        cellPool.Release(*cell);
        return true;
    });
    if (currentCells.empty()) return AppendCell(space * inverseDir);
    const host::RectTransform& last = *currentCells.back();
    const Vector2 end = GetOppositePoint(last) + Vector2(1);
    const Vector2 size = GetRectTransform().Size();
    if (end.x <= size.x || end.y <= size.y) {
        AppendCell(last.AnchoredPosition() + (last.Size() + space) * inverseDir);
    }
}

void UIAutoMoveLoop::AppendCell(Vector2 position) {
    host::RectTransform* const cell = cellPool.Acquire();
    if (!cell) return;
    currentCells.emplace_back(cell);
    cell->SetAnchoredPosition(position);
}

}  // namespace ruvo
