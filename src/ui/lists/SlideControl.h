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

/// A page control with numbered dots between buttons for the previous and next page. Page indices
/// start at 0 and wrap around. Its template is `Pieces/pageDots`.
class SlideControl : public UIBaseView {
public:
    void OnCreated() override;

    void SetControlDelegate(ISlideControlDelegate* value) { delegate = value; }
    void setTitle(std::string_view text) { mtxtTitle->SetText(text); }
    /// Creates the dots. All are off until a page is selected.
    void InitSlideControl(int maxSlide);
    /// Selects a page, and its dot at the end of the frame. The delegate is then notified of a
    /// change, unless `ignore` is set.
    void SetDotEnable(int idx, bool ignore);
    /// Selects a page and notifies the delegate, but doesn't update the dots.
    void setPage(int idx);

private:
    /// The maximum number of dots. If there are more pages, the dots show them in groups of this
    /// size.
    static constexpr int pageLimit = 5;

    host::Routine SelectCurrentDot(bool shouldNotify);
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
    int maxPage = 0;
    int currentPage = 0;
    /// True while a dot is switched on programmatically.
    bool ignoreScroll = false;

public:
    static constexpr auto fields = Fields(Field("dotTemplate", &SlideControl::dotTemplate),
                                          Field("mContainer", &SlideControl::mContainer));
};

}  // namespace ruvo
