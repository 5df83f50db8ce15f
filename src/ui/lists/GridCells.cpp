#include "ui/lists/GridCells.h"

#include "base/Log.h"

namespace ruvo {

GridViewItem* GridCells::Find(int idx) const {
    const auto place = shown.find(idx);
    return place == shown.end() ? nullptr : place->second.Get();
}

void GridCells::Show(GridViewItem& cell, int idx, host::Node& content) {
    shown[idx] = &cell;
    cell.SetIdx(idx);
    host::Node& node = cell.GetNode();
    node.SetName(std::to_string(idx));
    node.SetParent(&content);
    node.transform.SetScale(Vector3(1));
    cell.rectTransform().SetDepth(0);
}

void GridCells::Free(int idx) {
    const auto place = shown.find(idx);
    if (const auto cell = place->second) {
        cell->GetNode().SetName("Infinity");
        cell->GetNode().SetActive(false);
        freeCells.push_back(cell);
    }
    shown.erase(place);
}

void GridCells::KeepOnly(GridSlots::Range range) {
    while (!shown.empty() && shown.begin()->first < range.start) Free(shown.begin()->first);
    while (!shown.empty() && shown.rbegin()->first >= range.end) Free(shown.rbegin()->first);
}

GridViewItem* GridCells::Take() {
    while (!freeCells.empty()) {
        const auto cell = freeCells.front();
        freeCells.pop_front();
        if (!cell) continue;
        lastTakenCell = cell;
        cell->reset();
        return cell.Get();
    }
    return nullptr;
}

void GridCells::CreateCell(int idx, const std::function<void()>& make) {
    if (failedIndices.contains(idx)) return;
    lastTakenCell = nullptr;
    try {
        make();
    } catch (...) {
        Log::CurrentException("Can't show list item " + std::to_string(idx));
        failedIndices.insert(idx);
        if (lastTakenCell) lastTakenCell->GetNode().Destroy();
    }
}

void GridCells::DestroyAll() {
    FreeAll();
    for (const auto& cell : freeCells) {
        if (cell) cell->GetNode().Destroy();
    }
    freeCells.clear();
}

}  // namespace ruvo
