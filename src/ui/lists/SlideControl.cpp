#include "ui/lists/SlideControl.h"

#include "ui/lists/WrapIndex.h"

namespace ruvo {

void SlideControl::OnCreated() {
    UIBaseView::OnCreated();
    Listen(mbtnPrev->Clicked, [this] { SetDotEnable(currentPage - 1, false); });
    Listen(mbtnNext->Clicked, [this] { SetDotEnable(currentPage + 1, false); });
}

void SlideControl::clear() {
    StopRoutines();
    for (const auto& dot : mtoggleList) {
        if (dot) dot->GetNode().DestroyImmediate();
    }
    mtoggleList.clear();
}

void SlideControl::InitSlideControl(int maxSlide) {
    clear();
    maxPage = std::max(0, maxSlide);
    currentPage = 0;
    dotTemplate->GetNode().SetActive(false);
    // A single page needs no arrows.
    for (UIButton* const arrow : {&*mbtnPrev, &*mbtnNext}) arrow->GetNode().SetActive(maxPage > 1);
    for (int i = 0; i < std::min(pageLimit, maxPage); ++i) {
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
        group.SetAlpha(page < maxPage ? 1 : 0);
        group.SetInteractable(page < maxPage);
    }
}

host::Toggle& SlideControl::CurrentDot() const {
    return *mtoggleList[currentPage % pageLimit];
}

void SlideControl::setPage(int idx) {
    if (maxPage == 0) return;
    currentPage = WrapIndex(idx, maxPage);
    if (delegate) delegate->slideControlDidChanged(currentPage);
}

void SlideControl::SetDotEnable(int idx, bool ignore) {
    if (maxPage == 0) return;
    const int before = std::exchange(currentPage, WrapIndex(idx, maxPage));
    const bool isChange = currentPage != before || !CurrentDot().IsOn();
    RefreshView();
    StopRoutines();
    Start(SelectCurrentDot(isChange && !ignore));
}

host::Routine SlideControl::SelectCurrentDot(bool shouldNotify) {
    co_await host::EndOfFrame();
    ignoreScroll = true;
    CurrentDot().SetIsOn(true);
    ignoreScroll = false;
    if (shouldNotify) setPage(currentPage);
}

}  // namespace ruvo
