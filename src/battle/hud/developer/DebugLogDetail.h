#pragma once

#include "host/objects/Part.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

class DebugLogDetailGridViewItem : public GridViewItem {
public:
    void SetText(std::string_view text) { lineText->SetText(text); }

private:
    host::Part<host::Text> lineText{this, "Text"};
};

/// The battle log panel for developers. Its button skips the current battle state and clears the
/// log. `Show` hides the button.
class DebugLogDetail : public host::Component,
                       public IGridViewDataSourceDelegate,
                       public IGridViewDelegate {
public:
    void OnCreated() override;

    void AddLine(std::string line) { lines.push_back(std::move(line)); }
    void Show();
    void Clear() { lines.clear(); }

    int numberOfItems(GridView&) override { return static_cast<int>(lines.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;

private:
    std::vector<std::string> lines;
    host::Part<UIButton> btnNext{this, "BtnNext"};
    host::Part<GridView> uiGridview{this, "UI_GridView"};
};

}  // namespace ruvo
