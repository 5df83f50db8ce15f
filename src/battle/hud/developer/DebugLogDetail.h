#pragma once

#include "host/objects/Part.h"
#include "ui/lists/GridView.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

class DebugLogDetailGridViewItem : public GridViewItem {
public:
    void SetText(std::string_view s) { t->SetText(s); }

private:
    host::Part<host::Text> t{this, "Text"};
};

/// The battle log for developers. Until the log is shown, a button skips the battle's current
/// state.
class DebugLogDetail : public host::Component,
                       public IGridViewDataSourceDelegate,
                       public IGridViewDelegate {
public:
    void OnCreated() override;

    void AddText(std::string s) { log.push_back(std::move(s)); }
    void Show();
    void Clear() { log.clear(); }

    int numberOfItems(GridView&) override { return static_cast<int>(log.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;

private:
    std::vector<std::string> log;
    host::Part<UIButton> btnNext{this, "BtnNext"};
    host::Part<GridView> uiGridview{this, "UI_GridView"};
};

}  // namespace ruvo
