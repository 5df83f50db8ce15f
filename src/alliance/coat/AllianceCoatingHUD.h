#pragma once

#include "alliance/model/AllianceInfo.h"
#include "definitions/def/Social.h"
#include "host/ui/Selectable.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUD.h"
#include "ui/screens/UIButton.h"

namespace ruvo {

/// A selector for the image and colour of a coat of arms layer.
class AllianceCoatEditSelectionPopup : public host::Component,
                                       public IGridViewDataSourceDelegate,
                                       public IGridViewDelegate {
public:
    void OnCreated() override;
    void OnFrame() override;

    /// Initialises the popup for editing a layer. `icon` and `color` are the indices of the initial
    /// selection. Patterns and icons are previewed on the background of `coat`.
    void InitView(Def::CoatType mode, int32_t icon, int32_t color, const CoatOfArms& coat);
    int32_t GetSelectedIconIndex() const { return selectingIconIdx; }
    int32_t Color() const { return selectingColorIdx; }

    int numberOfItems(GridView&) override;
    GridViewItem& gridViewDidCreateItem(GridView& grid, int index) override;
    void gridViewItemDidClick(GridView& grid, GridViewItem& cell, int index,
                              Vector2 point) override;

private:
    void CreateColorToggles();
    void CreatePageIndicators();
    void SelectColor(int32_t colorIndex);
    const std::vector<std::string>& GetImageNames() const;

    host::Part<host::Image> imgSelectionMode{this, "Image/Image"};
    host::Part<GridView> uiGridview{this, "UI_GridView"};
    host::Part<host::ToggleGroup> colorGroup{this, "Bg/ColorGroup"};
    host::Part<host::Node> pageIndicators{this, "Page"};
    /// The layer icons, indexed by `Def::CoatType`.
    std::vector<host::SpritePtr> modeSpr;
    std::vector<host::Ref<host::Toggle>> tgColors;
    std::vector<host::Ref<host::Image>> pagePoints;
    Def::CoatType currentMode = Def::CoatType::Total;
    int32_t selectingIconIdx = 0, selectingColorIdx = 0;
    CoatOfArms currentCoat{};

public:
    static constexpr auto fields =
        Fields(Field("modeSpr", &AllianceCoatEditSelectionPopup::modeSpr));
};

/// The popup for selecting the image and colour of a coat of arms layer.
class AllianceCoatingHUD : public HUD {
public:
    static constexpr std::string_view kTemplate = "AllianceCoatingHUD";
    /// Keys for the coat of arms layer to edit, and for its current image and colour.
    static constexpr DataKey<Def::CoatType> kLayer{"mode"};
    static constexpr DataKey<int32_t> kIconIndex{"current"}, kColorIndex{"color"};
    /// Keys for the image and colour of the background on which the other layers are previewed.
    static constexpr DataKey<int32_t> kBackgroundIconIndex{"bgid"},
        kBackgroundColorIndex{"bgcolor"};

    void OnCreated() override;
    void setData(const Dictionary& data) override;

    /// Raised when the player confirms. Passes the indices of the selected image and colour.
    Event<int32_t, int32_t> OnCoatingSelect;

private:
    host::Part<AllianceCoatEditSelectionPopup> selectionPopup{this, "Bg/Container/SelectionPopup"};
    host::Part<UIButton> btnApply{this, "Bg/Buttons/BtnConfirm"};
};

}  // namespace ruvo
