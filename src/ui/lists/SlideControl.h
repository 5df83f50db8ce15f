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

/// Numbered dots that tell which page is shown, with a button to each side. Pages count from 0 and
/// start over at both ends. `Pieces/pageDots` is its template.
class SlideControl : public UIBaseView {
public:
    void OnCreated() override;

    void SetControlDelegate(ISlideControlDelegate* value) { delegate = value; }
    void setTitle(std::string_view text) { mtxtTitle->SetText(text); }
    /// Makes the dots. None is on until a page is chosen.
    void InitSlideControl(int maxSlide);
    /// Chooses a page. At the end of the frame its dot goes on, and a change is reported unless
    /// `ignore` is set.
    void SetDotEnable(int idx, bool ignore);
    /// Chooses a page and reports it. The dots stay as they are.
    void setPage(int idx);

private:
    /// How many dots there are at most. They show the pages group by group.
    static constexpr int pageLimit = 5;

    host::Routine SwitchDotOn(bool isReported);
    int FirstOfGroup() const { return currentPage / pageLimit * pageLimit; }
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
    /// While a dot is switched on by the control itself.
    bool ignoreScroll = false;

public:
    static constexpr auto fields = Fields(Field("dotTemplate", &SlideControl::dotTemplate),
                                          Field("mContainer", &SlideControl::mContainer));
};

}  // namespace ruvo
