#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/lists/GridView.h"

/// Lists of creatures in the inventory and in screens like it.
namespace ruvo {

/// Shows creatures in its grid. A touch opens one; while creatures are being chosen for release, it
/// picks one, and a long one opens it.
class InventorySellPageBase : public host::Component,
                              public IGridViewDataSourceDelegate,
                              public IGridViewDelegate {
public:
    void OnCreated() override;

    /// Nobody is picked any more.
    void ChangeData(RuvoList list);
    /// Whether creatures are being chosen for release.
    void SetActiveExile(bool active);
    /// Those that were picked, in this order.
    const std::vector<std::string>& GetExileRuvoUID() const { return exileRuvoUID; }
    void SetSellMaxCount(int32_t value) { sellMaxCount = value; }
    const RuvoList& Data() const { return datasources; }

    /// The picks may have changed.
    Event<> OnExileChange;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void gridViewDidUpdateCell(GridView&, GridViewItem& cell, int idx, Vector2) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override;
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override;

protected:
    virtual void ShowRuvo(GameCharacterGridViewItemCell& cell,
                          const std::shared_ptr<Ruvo>& ruvo) = 0;
    virtual bool CanBeReleased(const Ruvo&) const { return false; }
    bool IsExileMode() const { return isExileMode; }

private:
    void ClearPicks();
    void ShowPick(GameCharacterGridViewItemCell& cell, const Ruvo& ruvo) const;
    void Open(int idx) const;

    host::Part<GridView> uiGridview{this, "UI_GridView"};
    RuvoList datasources;
    std::vector<std::string> exileRuvoUID;
    int32_t sellMaxCount = 10;
    bool isExileMode = false;
};

/// Hatched creatures. Their cells tell the value by which they are sorted.
class InventoryRuvoPage : public InventorySellPageBase {
protected:
    void ShowRuvo(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo) override;
    bool CanBeReleased(const Ruvo& ruvo) const override;
};

class InventoryEggPage : public InventorySellPageBase {
protected:
    void ShowRuvo(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo) override;
    bool CanBeReleased(const Ruvo& ruvo) const override {
        return ruvo.Status() == RuvoStatus::kLocateEgg;
    }
};

/// Partners for one breeding.
class InventoryPartnerPage : public InventorySellPageBase {
protected:
    void ShowRuvo(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo) override {
        cell.SetJailRuvo(ruvo.get());
    }
};

}  // namespace ruvo
