#include "ui/lists/UIRepeatSelector.h"

#include "ui/lists/WrapIndex.h"

namespace ruvo {

void UIRepeatSelector::OnCreated() {
    Listen(btnL->Clicked, [this] { OnChange(-1); });
    Listen(btnR->Clicked, [this] { OnChange(1); });
}

void UIRepeatSelector::SetData(std::vector<std::string> texts, int index) {
    data = std::move(texts);
    currentIdx = index;
    RefreshCurrent();
}

void UIRepeatSelector::OnChange(int step) {
    if (data.empty()) return;
    currentIdx += step;
    RefreshCurrent();
    if (OnChangedSelection) OnChangedSelection(currentIdx);
}

void UIRepeatSelector::RefreshCurrent() {
    if (data.empty()) return;
    currentIdx = WrapIndex(currentIdx, static_cast<int>(data.size()));
    txtCurrent->SetText(data[currentIdx]);
}

}  // namespace ruvo
