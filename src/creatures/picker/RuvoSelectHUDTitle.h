#pragma once

#include "host/objects/Part.h"
#include "ui/lists/LoopView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A listener interface for tab changes.
class IRuvoSelectHUDTitle {
public:
    virtual ~IRuvoSelectHUDTitle() = default;
    virtual void OnDisplayChanged(int idx) = 0;
};

class RuvoSelectHUDTitleCell : public LoopViewItem {
public:
    void SetData(std::string_view label) { titleText->SetText(label); }

private:
    host::Part<UIText> titleText{this, "Title"};
};

/// A carousel of tab titles that shows one title at a time.
class RuvoSelectHUDTitle : public host::Component, public ILoopViewDelegate {
public:
    void OnCreated() override;

    void InitTabs(std::vector<std::string> labels, IRuvoSelectHUDTitle& handler);
    /// Scrolls by `delta` tabs.
    void ChangeIdx(int delta);

    LoopViewItem& OnCellCreate(LoopView& view, int dataIdx) override;
    int GetTotalCell() override { return static_cast<int>(data.size()); }
    void OnScrollEnd(LoopView& view) override;

private:
    host::Part<LoopView> loopView{this, "LoopView"};
    host::Part<host::Node> touchArea{this, "LoopView/TouchArea"};
    host::Part<UIButton> btnPre{this, "btnPre"};
    host::Part<UIButton> btnNext{this, "btnNext"};
    std::vector<std::string> data;
    host::Ref<IRuvoSelectHUDTitle> handler;
    bool isScrolling = false;
};

}  // namespace ruvo
