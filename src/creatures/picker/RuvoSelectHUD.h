#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/RuvoAttributeCommonUI.h"
#include "creatures/picker/RuvoSelectHUDTitle.h"
#include "tutorial/model/AbstractTutorialMgr.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUD.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

/// A listener interface for selections made in a `RuvoSelectHUD`.
class IRuvoSelect {
public:
    virtual ~IRuvoSelect() = default;
    /// Called when the player confirms the selection. `selectedRuvo` is null to clear the slot.
    virtual void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selectedRuvo) = 0;
    /// Called when the player long-presses a creature to view its details.
    virtual void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) = 0;
};

/// A popup for selecting a creature, an egg or a breeding partner. The caller must listen for the
/// selection and apply it:
///
///     auto* const picker = Def::PushRuvoSelectHUD(members, current);
///     if (picker) picker->OnRuvoSelectChangedCallback = this;
class RuvoSelectHUD : public HUD,
                      public IGridViewDataSourceDelegate,
                      public IGridViewDelegate,
                      public IRuvoSelectHUDTitle {
public:
    enum class DisplayMode : int32_t { Ruvo = 0, Egg = 1, Jail = 2 };
    /// The tutorial in which the popup is used, if any. In the breeding tutorial (`Couple`),
    /// players can only select the parents provided by the tutorial.
    enum class Tutorial : int32_t { None = 0, Couple = 1 };
    using DisplayModes = std::vector<DisplayMode>;

    static constexpr auto kTemplate = Def::RuvoSelect_HUD;
    static constexpr DataKey<DisplayMode> kDisplayMode{"kDisplayMode"};
    static constexpr DataKey<DisplayModes> kTotalDisplayMode{"kTotalDisplayMode"};
    static constexpr DataKey<std::string> kCurrentRuvo{"kCurrentRuvo"};
    static constexpr DataKey<std::vector<std::string>> kCurrentRuvoList{"kCurrentRuvoList"};
    static constexpr DataKey<bool> kRuvoIncludeTeam{"kRuvoIncludeTeam"};
    static constexpr DataKey<Tutorial> kTutorial{"kTutorial"};

    void OnCreated() override;
    void OnEnabled() override;
    void setData(const Dictionary& datas) override;
    void Show() override;

    void ChangeDisplayMode(DisplayMode mode);
    void OnDisplayChanged(int idx) override;

    int numberOfItems(GridView&) override { return static_cast<int>(datasources.size()); }
    GridViewItem& gridViewDidCreateItem(GridView& grid, int idx) override;
    void gridViewDidUpdateCell(GridView&, GridViewItem& cell, int idx, Vector2) override;
    void gridViewItemDidClick(GridView&, GridViewItem&, int idx, Vector2) override;
    void gridViewItemDidLongPress(GridView&, GridViewItem&, int idx) override;

    /// The listener for the player's selection. Must be set by the code that opens the popup.
    host::Ref<IRuvoSelect> OnRuvoSelectChangedCallback;

private:
    /// Returns the creature selected on the current tab.
    std::shared_ptr<Ruvo>& SelectedRuvo() {
        return selectedRuvoPerTab.at(static_cast<std::size_t>(displayMode));
    }
    /// Returns the active tutorial, or null if there is none.
    AbstractTutorialMgr* GetActiveTutorial() const;
    void Refresh();
    void onSortingChanged(const RuvoList& sortedRuvos);
    void RefreshSelectedRuvo();
    void RefreshSkills();
    /// Returns true if the creature is already in another slot on the screen that opened the popup.
    bool IsInAnotherSlot(const std::shared_ptr<Ruvo>& ruvo) const;
    void UpdateHighlight(GridViewItem& cell, int idx);

    host::Part<RuvoSelectHUDTitle> title{this, "Bg/TitleGroup"};
    host::Part<UIText> selectedRuvoName{this, "Bg/Content/SelectedRuvo/RuvoName/TxtRuvoName"};
    host::Part<host::RectTransform> iconLocator{this, "Bg/Content/SelectedRuvo/IconLocator"};
    host::Part<host::RectTransform> attributeLocator{this,
                                                     "Bg/Content/SelectedRuvo/AttributeLocator"};
    host::Part<host::Node> skillGroup{this, "Bg/Content/SelectedRuvo/RuvoSkill"};
    host::Part<GridView> gridview{this, "Bg/Content/Container/UI_GridView"};
    host::Part<UIText> emptyListText{this, "Bg/Content/Container/Nobody/Text"};
    host::Part<UIButton> btnSort{this, "Bg/Content/BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "Bg/Content/BtnSort"};
    host::Part<UIButton> btnConfirm{this, "Bg/Content/BtnConfirm"};
    host::Part<UIButton> btnCancel{this, "Bg/Content/BtnCancel"};
    host::Ref<GameCharacterGridViewItemCell> selectedRuvoBigIcon;
    host::Ref<RuvoAttributeCommonUI> selectedRuvoAttributes;
    std::vector<host::Ref<UIButton>> skillButtons;

    /// The creatures already in slots on the screen that opened the popup. Null for empty slots and
    /// for creatures that no longer exist.
    RuvoList currentRuvos;
    /// The creature that the player's selection will replace.
    std::shared_ptr<Ruvo> originalRuvo;
    std::array<std::shared_ptr<Ruvo>, 3> selectedRuvoPerTab;
    RuvoList datasources;
    std::vector<int32_t> skills;
    DisplayMode displayMode = DisplayMode::Ruvo;
    DisplayModes totalDisplayPage = {DisplayMode::Ruvo};
    bool isIncludeTeam = true;
    Tutorial tutorial = Tutorial::None;
};

namespace Def {

/// Opens the creature picker. `list` contains the UIDs of the creatures already in slots.
/// `currentRuvo` is the UID of the creature to replace, or empty if there is none. `tabs` lists the
/// tabs in display order.
RuvoSelectHUD* PushRuvoSelectHUD(
    const std::vector<std::string>& list, std::string_view currentRuvo,
    RuvoSelectHUD::DisplayMode displayMode = RuvoSelectHUD::DisplayMode::Ruvo,
    const RuvoSelectHUD::DisplayModes& tabs = {RuvoSelectHUD::DisplayMode::Ruvo},
    bool isIncludeTeam = true, RuvoSelectHUD::Tutorial tutorial = RuvoSelectHUD::Tutorial::None);

}  // namespace Def
}  // namespace ruvo
