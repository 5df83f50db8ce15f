#pragma once

#include "creatures/GameCharacterGridViewItemCell.h"
#include "creatures/RuvoAttributeCommonUI.h"
#include "creatures/picker/RuvoSelectHUDTitle.h"
#include "tutorial/model/AbstractTutorialMgr.h"
#include "ui/lists/GridView.h"
#include "ui/popups/HUD.h"
#include "ui/widgets/CommonButtons.h"

namespace ruvo {

/// Hears what the player has chosen in a `RuvoSelectHUD`.
class IRuvoSelect {
public:
    virtual ~IRuvoSelect() = default;
    /// None when the slot is to be empty.
    virtual void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& selectedRuvo) = 0;
    /// The player wants to know more about a creature.
    virtual void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) = 0;
};

/// Lets the player pick a creature, an egg or a partner for one breeding. It changes nothing
/// itself: whoever opens it hears of the choice.
///
///     auto* const picker = Def::PushRuvoSelectHUD(members, current);
///     if (picker) picker->OnRuvoSelectChangedCallback = this;
class RuvoSelectHUD : public HUD,
                      public IGridViewDataSourceDelegate,
                      public IGridViewDelegate,
                      public IRuvoSelectHUDTitle {
public:
    enum class DisplayMode : int32_t { Ruvo = 0, Egg = 1, Jail = 2 };
    /// Whether it offers the parents of the first egg.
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

    /// Set by the one who opens it.
    host::Ref<IRuvoSelect> OnRuvoSelectChangedCallback;

private:
    /// Each tab has its own.
    std::shared_ptr<Ruvo>& SelectedRuvo() {
        return selectRuvoPage.at(static_cast<std::size_t>(displayMode));
    }
    /// The one that says which creature to take, or none.
    AbstractTutorialMgr* RunningTutorial() const;
    void Refresh();
    void onSortingChanged(const RuvoList& sorted);
    void RefreshSelectedRuvo();
    void RefreshSkills();
    /// In another slot of the opener than the one to fill.
    bool IsPlacedElsewhere(const std::shared_ptr<Ruvo>& ruvo) const;
    void Highlight(GridViewItem& cell, int idx);

    host::Part<RuvoSelectHUDTitle> title{this, "Bg/TitleGroup"};
    host::Part<UIText> selectedRuvoName{this, "Bg/Content/SelectedRuvo/RuvoName/TxtRuvoName"};
    host::Part<host::RectTransform> iconLocator{this, "Bg/Content/SelectedRuvo/IconLocator"};
    host::Part<host::RectTransform> attributeLocator{this,
                                                     "Bg/Content/SelectedRuvo/AttributeLocator"};
    host::Part<host::Node> skillGroup{this, "Bg/Content/SelectedRuvo/RuvoSkill"};
    host::Part<GridView> gridview{this, "Bg/Content/Container/UI_GridView"};
    host::Part<UIText> txtNobody{this, "Bg/Content/Container/Nobody/Text"};
    host::Part<UIButton> btnSort{this, "Bg/Content/BtnSort"};
    host::Part<CommonSortButtonDisplay> sortBtnDisplay{this, "Bg/Content/BtnSort"};
    host::Part<UIButton> btnConfirm{this, "Bg/Content/BtnConfirm"};
    host::Part<UIButton> btnCancel{this, "Bg/Content/BtnCancel"};
    host::Ref<GameCharacterGridViewItemCell> selectedRuvoBigIcon;
    host::Ref<RuvoAttributeCommonUI> selectedRuvoAttributes;
    std::vector<host::Ref<UIButton>> skillButtons;

    /// The creatures that the opener has placed already. None for those that are gone.
    RuvoList currentRuvos;
    /// The one in the slot to fill.
    std::shared_ptr<Ruvo> originalRuvo;
    std::array<std::shared_ptr<Ruvo>, 3> selectRuvoPage;
    RuvoList datasources;
    std::vector<int32_t> skills;
    DisplayMode displayMode = DisplayMode::Ruvo;
    DisplayModes totalDisplayPage = {DisplayMode::Ruvo};
    bool isIncludeTeam = true;
    Tutorial tutorial = Tutorial::None;
};

namespace Def {

/// Opens the picker. `list` are the creatures that stand in the opener's slots, `currentRuvo` is
/// the one to be replaced; both may be empty. The tabs are shown in the order of
/// `totalDisplayMode`.
RuvoSelectHUD* PushRuvoSelectHUD(
    const std::vector<std::string>& list, std::string_view currentRuvo,
    RuvoSelectHUD::DisplayMode displayMode = RuvoSelectHUD::DisplayMode::Ruvo,
    const RuvoSelectHUD::DisplayModes& totalDisplayMode = {RuvoSelectHUD::DisplayMode::Ruvo},
    bool isIncludeTeam = true, RuvoSelectHUD::Tutorial tutorial = RuvoSelectHUD::Tutorial::None);

}  // namespace Def
}  // namespace ruvo
