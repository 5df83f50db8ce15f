#include "ui/lists/GridCells.h"

#include "base/Log.h"

namespace ruvo {

GridViewItem* GridCells::Find(int index) const {
    const auto it = visibleCells.find(index);
    return it == visibleCells.end() ? nullptr : it->second.Get();
}

void GridCells::Show(GridViewItem& cell, int index, host::Node& content) {
    visibleCells[index] = &cell;
    cell.SetIndex(index);
    host::Node& node = cell.GetNode();
    node.SetName(std::to_string(index));
    node.SetParent(&content);
    node.transform.SetScale(Vector3(1));
    cell.rectTransform().SetDepth(0);
}

void GridCells::Recycle(int index) {
    const auto it = visibleCells.find(index);
    if (const auto cell = it->second) {
        cell->GetNode().SetName("Infinity");
        cell->GetNode().SetActive(false);
        freeCells.push_back(cell);
    }
    visibleCells.erase(it);
}

void GridCells::RecycleOutside(GridLayout::Range range) {
    while (!visibleCells.empty() && visibleCells.begin()->first < range.start)
        Recycle(visibleCells.begin()->first);
    while (!visibleCells.empty() && visibleCells.rbegin()->first >= range.end)
        Recycle(visibleCells.rbegin()->first);
}

GridViewItem* GridCells::Acquire() {
    while (!freeCells.empty()) {
        const auto cell = freeCells.front();
        freeCells.pop_front();
        if (!cell) continue;
        lastAcquiredCell = cell;
        cell->reset();
        return cell.Get();
    }
    return nullptr;
}

void GridCells::CreateCell(int index, const std::function<void()>& factory) {
    if (failedIndices.contains(index)) return;
    lastAcquiredCell = nullptr;
    try {
        factory();
    } catch (...) {
        Log::CurrentException("Can't show list item " + std::to_string(index));
        failedIndices.insert(index);
        if (lastAcquiredCell) lastAcquiredCell->GetNode().Destroy();
    }
}

void GridCells::DestroyAll() {
    RecycleAll();
    for (const auto& cell : freeCells) {
        if (cell) cell->GetNode().Destroy();
    }
    freeCells.clear();
}

}  // namespace ruvo
