#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "ui/lists/GridView.h"

/// Lists of creatures in the inventory and similar screens.
namespace ruvo {

/// A grid of creatures. Tapping or long-pressing a creature opens its details. In release mode,
/// tapping selects it instead.
class InventorySellPageBase : public host::Component,
                              public IGridViewDataSourceDelegate,
                              public IGridViewDelegate {
public:
    void OnCreated() override;

    /// Replaces the creatures and clears the selection.
    void ChangeData(RuvoList list);
    /// Starts or ends release mode, in which players select the creatures to release.
    void SetActiveExile(bool active);
    /// Returns the UIDs of the selected creatures, in the order of selection.
    const std::vector<std::string>& GetExileRuvoUID() const { return exileRuvoUID; }
    void SetSellMaxCount(int32_t value) { sellMaxCount = value; }
    const RuvoList& Data() const { return datasources; }

    /// Raised when the selection may have changed.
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
    void ClearSelection();
    void ShowSelection(GameCharacterGridViewItemCell& cell, const Ruvo& ruvo) const;
    void Open(int idx) const;

    host::Part<GridView> uiGridview{this, "UI_GridView"};
    RuvoList datasources;
    std::vector<std::string> exileRuvoUID;
    int32_t sellMaxCount = 10;
    bool isExileMode = false;
};

/// A grid of hatched creatures. Each cell displays the attribute that the grid is sorted by.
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

/// A grid of single-use breeding partners.
class InventoryPartnerPage : public InventorySellPageBase {
protected:
    void ShowRuvo(GameCharacterGridViewItemCell& cell, const std::shared_ptr<Ruvo>& ruvo) override {
        cell.SetJailRuvo(ruvo.get());
    }
};

}  // namespace ruvo
