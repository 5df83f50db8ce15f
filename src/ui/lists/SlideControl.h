#pragma once

#include <vector>

#include "host/objects/Part.h"
#include "host/ui/Selectable.h"
#include "ui/screens/UIBaseView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

class ISlideControlDelegate {
public:
    virtual ~ISlideControlDelegate() = default;
    virtual void slideControlDidChanged(int page) = 0;
};

/// A page control with numbered dots and previous/next buttons. Page indices are 0-based and wrap
/// around.
class SlideControl : public UIBaseView {
public:
    void OnCreated() override;

    void SetControlDelegate(ISlideControlDelegate* value) { delegate = value; }
    void setTitle(std::string_view text) { mtxtTitle->SetText(text); }
    /// Creates one dot per page, up to `pageLimit` dots. No dot is selected initially.
    void InitSlideControl(int maxSlide);
    /// Selects a page. At the end of the frame, updates the dots and, if the selection has changed
    /// and `ignore` is false, notifies the delegate.
    void SetDotEnable(int index, bool ignore);
    /// Selects a page and notifies the delegate, but doesn't update the dots.
    void setPage(int index);

private:
    /// The maximum number of dots. If there are more pages, the dots show one group of pages at a
    /// time.
    static constexpr int pageLimit = 5;

    host::Coroutine SelectCurrentDot(bool shouldNotify);
    int FirstPageInGroup() const { return currentPage / pageLimit * pageLimit; }
    host::Toggle& CurrentDot() const;
    void RefreshView();
    void clear();

    host::Part<UIButton> mbtnPrev{this, "btnPre"};
    host::Part<UIButton> mbtnNext{this, "btnNext"};
    host::Part<UIText> mtxtTitle{this, "Text"};
    host::Ref<host::Toggle> dotTemplate;
    host::Ref<host::ToggleGroup> mContainer;
    host::Ref<ISlideControlDelegate> delegate;
    std::vector<host::Ref<host::Toggle>> mtoggleList;
    int pageCount = 0;
    int currentPage = 0;
    /// True while a dot is being selected programmatically.
    bool ignoreScroll = false;

public:
    static constexpr auto fields = Fields(Field("dotTemplate", &SlideControl::dotTemplate),
                                          Field("mContainer", &SlideControl::mContainer));
};

}  // namespace ruvo
