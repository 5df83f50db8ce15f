#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/lists/GridView.h"

/// Creature grids for the inventory and similar screens.
namespace ruvo {

/// Base class for creature grids. Tapping a creature opens its details or, in release mode, selects
/// it for release. A long press always opens the details.
class InventorySellPageBase : public host::Component,
                              public IGridViewDataSourceDelegate,
                              public IGridViewDelegate {
public:
    void OnCreated() override;

    /// Replaces the creatures in the grid and clears the selection.
    void ChangeData(RuvoList list);
    /// Enters or exits release mode, in which players select the creatures to release.
    void SetActiveExile(bool active);
    /// Returns the UIDs of the selected creatures, in selection order.
    const std::vector<std::string>& GetExileRuvoUID() const { return exileRuvoUID; }
    void SetMaxReleaseCount(int32_t value) { sellMaxCount = value; }
    const RuvoList& Data() const { return datasources; }

    /// Raised when the selection for release may have changed.
    Event<> OnExileChange;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void gridViewDidUpdateCell(GridView&, GridViewItem& cell, int idx, Vector2) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override;
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override;

protected:
    virtual void ShowRuvo(GameCharacterGridViewItemCell& cell,
                          const std::shared_ptr<Ruvo>& ruvo) = 0;
    virtual bool CanRelease(const Ruvo&) const { return false; }
    bool IsExileMode() const { return isExileMode; }

private:
    void ClearSelection();
    void UpdateSelection(GameCharacterGridViewItemCell& cell, const Ruvo& ruvo) const;
    void Open(int idx) const;

    host::Part<GridView> uiGridview{this, "UI_GridView"};
    RuvoList datasources;
    std::vector<std::string> exileRuvoUID;
    int32_t sellMaxCount = 10;
    bool isExileMode = false;
};

/// A grid of hatched creatures.
class InventoryRuvoPage : public InventorySellPageBase {
protected:
    void ShowRuvo(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo) override;
    bool CanRelease(const Ruvo& ruvo) const override;
};

class InventoryEggPage : public InventorySellPageBase {
protected:
    void ShowRuvo(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo) override;
    bool CanRelease(const Ruvo& ruvo) const override {
        return ruvo.Status() == RuvoStatus::kLocateEgg;
    }
};

/// A grid of single-use breeding partners.
class InventoryPartnerPage : public InventorySellPageBase {
protected:
    void ShowRuvo(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo) override {
        cell.SetJailRuvo(ruvo.get());
    }
};

}  // namespace ruvo
