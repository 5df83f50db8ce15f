#pragma once

#include <array>

#include "host/ui/Image.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A popup for using shields, which protect the player from invasions.
class ShieldHUD : public HUD, public IGridViewDataSourceDelegate, public IGridViewDelegate {
public:
    static constexpr auto kTemplate = Def::ShieldHUD;

    void OnCreated() override;
    void OnEnabled() override;
    void OnFixedFrame() override { UpdateShieldTime(); }
    void Show() override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView&, int idx) override;

private:
    void RestartCountdown();
    void UpdateShieldTime();

    static constexpr std::array datasources = {55, 56, 57, 58};

    int64_t shieldEndTime = -1;
    bool shieldCountDown = true;

    host::Part<host::Node> protectionPanel{this, "Bg/Shield/Left"};
    host::Part<UIText> txtTime{this, "Bg/Shield/Left/Image/Text"};
    host::Part<host::Node> unprotectedPanel{this, "Bg/Shield/None"};
    host::Part<GridView> gridview{this, "Bg/UI_GridView"};
};

/// A list item for a shield, with a button to use or buy it.
class ShieldGridViewItem : public GridViewItem {
public:
    void OnCreated() override;
    void SetContent(int32_t itemid, ShieldHUD& parent);

private:
    void UseOrBuy() const;

    int32_t currentItemid = 0;
    host::Ref<ShieldHUD> parent;

    host::Part<host::Image> icon{this, "Icon"};
    host::Part<UIText> txtTitle{this, "Detail/Title"};
    host::Part<UIText> txtCounter{this, "Detail/Counter/Value"};
    host::Part<UIButton> useButton{this, "Detail/btnWithGlass"};
    host::Part<UIText> useButtonText{this, "Detail/btnWithGlass/Label"};
};

}  // namespace ruvo
