#pragma once

#include "alliance/model/AllianceInfo.h"
#include "definitions/def/Social.h"
#include "host/ui/Selectable.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// The selector for the image and colour of one part of a coat of arms.
class AllianceCoatEditSelectionPopup : public host::Component,
                                       public IGridViewDataSourceDelegate,
                                       public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Initialises the selector. Patterns and emblems are previewed on the background of `coat`.
    void InitView(Def::CoatType mode, int32_t icon, int32_t color, const AllianceBadge& coat);
    int32_t IconIndex() const { return selectingIconIdx; }
    int32_t Color() const { return selectingColorIdx; }

    int numberOfItems(GridView&) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void gridViewItemDidClick(GridView& grid, GridViewItem& cell, int idx, Vector2 point) override;

private:
    void CreateColorToggles();
    void CreatePageIndicators();
    void SelectColor(int32_t idx);
    const std::vector<std::string>& ImageNames() const;

    host::Part<host::Image> imgSelectionMode{this, "Image/Image"};
    host::Part<GridView> uiGridview{this, "UI_GridView"};
    host::Part<host::ToggleGroup> colorGroup{this, "Bg/ColorGroup"};
    host::Part<host::Node> pageGroup{this, "Page"};
    /// Indexed by `Def::CoatType`.
    std::vector<host::SpritePtr> modeSpr;
    std::vector<host::Ref<host::Toggle>> tgColors;
    std::vector<host::Ref<host::Image>> pagePoints;
    Def::CoatType currentMode = Def::CoatType::Total;
    int32_t selectingIconIdx = 0, selectingColorIdx = 0;
    AllianceBadge currentCoat{};

public:
    static constexpr auto fields =
        Fields(Field("modeSpr", &AllianceCoatEditSelectionPopup::modeSpr));
};

/// The popup for choosing the image and colour of one part of a coat of arms.
class AllianceCoatingHUD : public HUD {
public:
    static constexpr std::string_view kTemplate = "AllianceCoatingHUD";
    /// The part of the coat of arms, and its current image and colour.
    static constexpr DataKey<Def::CoatType> kMode{"mode"};
    static constexpr DataKey<int32_t> kIconIndex{"current"}, kColor{"color"};
    /// The coat's current background image and colour.
    static constexpr DataKey<int32_t> kBgId{"bgid"}, kBgColor{"bgcolor"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;

    /// Raised with the selected image and colour when the player confirms.
    Event<int32_t, int32_t> OnCoatingSelect;

private:
    host::Part<AllianceCoatEditSelectionPopup> selectionPopup{this, "Bg/Container/SelectionPopup"};
    host::Part<UIButton> btnApply{this, "Bg/Buttons/BtnConfirm"};
};

}  // namespace ruvo
