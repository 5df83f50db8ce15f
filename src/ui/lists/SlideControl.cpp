#include "ui/lists/SlideControl.h"

#include "ui/lists/WrapIndex.h"

namespace ruvo {

void SlideControl::OnCreated() {
    UIBaseView::OnCreated();
    Listen(mbtnPrev->Clicked, [this] { SetDotEnable(currentPage - 1, false); });
    Listen(mbtnNext->Clicked, [this] { SetDotEnable(currentPage + 1, false); });
}

void SlideControl::clear() {
    StopCoroutines();
    for (const auto& dot : mtoggleList) {
        if (dot) dot->GetNode().DestroyImmediate();
    }
    mtoggleList.clear();
}

void SlideControl::InitSlideControl(int maxSlide) {
    clear();
    pageCount = std::max(0, maxSlide);
    currentPage = 0;
    dotTemplate->GetNode().SetActive(false);
    // A single page needs no arrows.
    for (UIButton* const arrow : {&*mbtnPrev, &*mbtnNext})
        arrow->GetNode().SetActive(pageCount > 1);
    for (int i = 0; i < std::min(pageLimit, pageCount); ++i) {
        host::Toggle& dot = Clone(*dotTemplate, &mContainer->GetNode());
        dot.SetGroup(mContainer.Get());
        dot.SetIsOn(false);
        dot.GetNode().SetActive(true);
        dot.Listen(dot.ValueChanged, [this, i](bool isOn) {
            if (isOn && !ignoreScroll) setPage(FirstPageInGroup() + i);
        });
        mtoggleList.emplace_back(&dot);
    }
    RefreshView();
}

void SlideControl::RefreshView() {
    for (int i = 0; i < static_cast<int>(mtoggleList.size()); ++i) {
        const int page = FirstPageInGroup() + i;
        host::Node& dot = mtoggleList[i]->GetNode();
        const std::string number = std::to_string(page + 1);
        dot.SetName(number);
        if (auto* const text = dot.Find("UIText")) text->Get<UIText>()->SetText(number);
        auto& group = dot.GetOrAdd<host::CanvasGroup>();
        group.SetAlpha(page < pageCount ? 1 : 0);
        group.SetInteractable(page < pageCount);
    }
}

host::Toggle& SlideControl::CurrentDot() const {
    return *mtoggleList[currentPage % pageLimit];
}

void SlideControl::setPage(int index) {
    if (pageCount == 0) return;
    currentPage = WrapIndex(index, pageCount);
    if (delegate) delegate->slideControlDidChanged(currentPage);
}

void SlideControl::SetDotEnable(int index, bool ignore) {
    if (pageCount == 0) return;
    const int previousPage = std::exchange(currentPage, WrapIndex(index, pageCount));
    const bool hasChanged = currentPage != previousPage || !CurrentDot().IsOn();
    RefreshView();
    StopCoroutines();
    Start(SelectCurrentDot(hasChanged && !ignore));
}

host::Coroutine SlideControl::SelectCurrentDot(bool shouldNotify) {
    co_await host::EndOfFrame();
    ignoreScroll = true;
    CurrentDot().SetIsOn(true);
    ignoreScroll = false;
    if (shouldNotify) setPage(currentPage);
}

}  // namespace ruvo
