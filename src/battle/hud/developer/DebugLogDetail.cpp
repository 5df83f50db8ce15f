#include "battle/hud/developer/DebugLogDetail.h"

#include "battle/rules/flow/MainGameMgr.h"

namespace ruvo {

void DebugLogDetail::OnCreated() {
    uiGridview->SetDelegates(*this);
    Listen(btnNext->Clicked, [this] {
        MainGameMgr::Instance().NextState();
        Clear();
    });
}

void DebugLogDetail::Show() {
    btnNext->Hide();
    uiGridview->reloadData(true);
}

GridViewItem& DebugLogDetail::gridViewDidCreateItem(GridView& grid, int idx) {
    auto& cell =
        grid.AcquireCell<DebugLogDetailGridViewItem>("Prefab/Developer/LogDetailGridViewItem");
    const auto lineIndex = static_cast<std::size_t>(idx);
    cell.SetText(lineIndex < lines.size() ? lines[lineIndex] : "");
    return cell;
}

}  // namespace ruvo
