#include "creatures/picker/RuvoSelectHUDTitle.h"

namespace ruvo {

void RuvoSelectHUDTitle::OnCreated() {
    loopView->SetDelegate(this);
    Listen(btnPre->Clicked, [this] { ChangeIdx(-1); });
    Listen(btnNext->Clicked, [this] { ChangeIdx(1); });
}

void RuvoSelectHUDTitle::InitTabs(std::vector<std::string> labels,
                                  IRuvoSelectHUDTitle& newHandler) {
    data = std::move(labels);
    handler = &newHandler;
    const bool hasOthers = data.size() > 1;
    for (host::Node* const part : {&btnPre->GetNode(), &btnNext->GetNode(), &*touchArea}) {
        part->SetActive(hasOthers);
    }
    isScrolling = false;
    loopView->ReloadData(true);
}

void RuvoSelectHUDTitle::ChangeIdx(int delta) {
    if (std::exchange(isScrolling, true)) return;
    loopView->ScrollToIdx(loopView->MidIdx() - delta);
}

LoopViewItem& RuvoSelectHUDTitle::OnCellCreate(LoopView& view, int dataIdx) {
    auto& cell = view.AcquireCell<RuvoSelectHUDTitleCell>("Prefab/Cell/RuvoSelectHUDTitleCell");
    cell.SetData(data.at(static_cast<std::size_t>(dataIdx)));
    return cell;
}

void RuvoSelectHUDTitle::OnScrollEnd(LoopView& view) {
    isScrolling = false;
    if (handler) handler->OnDisplayChanged(view.DataMidIdx());
}

}  // namespace ruvo
