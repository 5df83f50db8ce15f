#pragma once

#include "creatures/GameCharacterCellParts.h"
#include "creatures/model/Ruvo.h"
#include "host/ui/Canvas.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// The standard grid cell for creatures, eggs, captives and items.
///
/// Set the content first, because doing so resets most of the display state:
///
///     cell.setData(ruvo, Def::SortingOptions::Level, false);
///     cell.SetSelected(true, 2);
class GameCharacterGridViewItemCell : public GridViewItem, public host::ResizeHandler {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    enum class CharType : int32_t { Ruvo = 0, Egg = 1, Jail = 2, Item = 3 };
    /// The value shown in the cell's caption.
    enum class TextMode : int32_t {
        none = 0,
        Level = 1,
        HP = 2,
        AD = 3,
        AP = 4,
        AR = 5,
        MR = 6,
        LP = 7,
        Power = 8,
        Kidnapped = 9,
        Selected = 10,
        AlbumNumber = 11
    };
    /// Why a creature is unavailable, shown as a label on its cell.
    enum class DisplayStatus : int32_t { none = 0, OnTeam = 1, Kidnapped = 2, OnMarket = 3 };

    void OnCreated() override;
    void OnSizeChanged() override;

    // Content. These functions reset the cell's state, except for the selection. Invalid IDs are
    // displayed as unknown. The functions for eggs, captives and items do nothing if the template
    // lacks the view for them.

    /// Shows a creature. The caption shows its value for `sortOption`. If `ruvo` is null, keeps the
    /// previous image.
    void setData(std::shared_ptr<Ruvo> ruvo, Def::SortingOptions sortOption, bool ignoreStatus);
    void setRuvoStaticData(const RuvoData& ruvodata);
    void setRuvoStaticData(int32_t speciesId);
    void SetJailRuvo(const Ruvo* captive);
    void SetJailRuvo(int32_t speciesId);
    void SetEggData(int32_t grade);
    void SetEggData(const Ruvo* egg);
    void SetItemData(int32_t itemId, bool displayname);
    void SetCharType(CharType type);

    // State

    /// Selects or deselects the cell. The label of a selected cell shows `count`, or the word
    /// "selected" if `count` is -1.
    void SetSelected(bool value, int32_t count);
    /// Sets whether the cell can be selected.
    void SetActive(bool value);
    void SetOnTeam(bool value);
    void SetKidnapped(bool value);
    void SetAuction(bool active);
    void SetUnknownSelectedRuvo(bool value);
    void SetActiveNew(bool value) { rectNew->SetActive(value); }
    /// Shows an icon for the egg grade of the creature passed to `setData`. Grade 1 has no icon.
    void ShowEggGrade();
    void ChangeTextMode(Def::SortingOptions sortOption);
    void ChangeTextMode(TextMode textMode);
    /// Sets whether the content is greyed out. Selected, inactive and unavailable creatures always
    /// are. Eggs and captives can only be greyed out while selected.
    void ActiveGrayImage(bool value);
    void SetChildScale(float scale) { childRect->transform.SetScale(Vector3(scale)); }
    void ActiveRaycasts(bool value) { CanvGroup().SetBlocksRaycasts(value); }

    void ResetDisplay();
    void RefreshRectSelect();
    void UpdateText();
    void OnChangeDisplayType();

    bool IsKidnap() const { return currentDisplayStatus == DisplayStatus::Kidnapped; }
    bool IsAuction() const { return currentDisplayStatus == DisplayStatus::OnMarket; }
    bool IsActive() const { return isActive; }
    bool IsSelect() const { return isSelect; }
    const std::shared_ptr<Ruvo>& GetCachRuvo() const { return cacheRuvo; }
    host::CanvasGroup& CanvGroup() const { return *canvasGroup; }
    GameCharacterGridViewItemCell_Egg* ChildEgg() const { return eggChild.Get(); }
    GameCharacterGridViewItemCell_Jail* ChildJail() const { return jailChild.Get(); }
    GameCharacterGridViewItemCell_Item* ChildItem() const { return itemChild.Get(); }

private:
    /// Returns the view for the current egg, captive or item, or null for an ordinary creature.
    GameCharacterCellPart* GetCurrentPart() const;
    std::string GetStatusText() const;

    TextMode currentTextMode = TextMode::none;
    CharType mode = CharType::Ruvo;
    DisplayStatus currentDisplayStatus = DisplayStatus::none;
    std::shared_ptr<Ruvo> cacheRuvo;
    bool isActive = true;
    bool isSelect = false;

    host::Part<host::CanvasGroup> canvasGroup{this, ""};
    host::Part<host::Node> childRect{this, "child"};
    host::Part<host::Image> imgIcon{this, "child/Icon"};
    host::Part<host::Image> imgBg{this, "child/background"};
    host::Part<host::Image> imgNature{this, "child/imgNature"};
    host::Part<host::Node> imgBgUnknown{this, "child/backgroundUnknown"};
    host::Part<host::Node> imgUnknown{this, "child/imgUnknown"};
    host::Part<host::Node> imgKidnap{this, "child/imgKidnap"};
    host::Part<host::Node> imgGray{this, "child/imgGray"};
    host::Part<host::Node> imgSelect{this, "child/imgSelection"};
    host::Part<host::Node> rectSelect{this, "child/Selection"};
    host::Part<UIText> txtSelCount{this, "child/Selection/txtSelection"};
    host::Part<host::Node> rectStatus{this, "child/Status"};
    host::Part<UIText> txtStatus{this, "child/Status/Text"};
    host::Part<host::Node> rectNew{this, "child/imgNew"};
    host::Part<host::Image> imgEgg{this, "child/imgEgg"};
    host::Part<GameCharacterGridViewItemCell_Egg> eggChild{this, "Eggchild",
                                                           host::Presence::Optional};
    host::Part<GameCharacterGridViewItemCell_Jail> jailChild{this, "Jailchild",
                                                             host::Presence::Optional};
    host::Part<GameCharacterGridViewItemCell_Item> itemChild{this, "Itemchild",
                                                             host::Presence::Optional};
};

namespace Def {

/// Instantiates the template at `path` as a child of `parent`, with the same size. Returns null and
/// logs an error if the template is missing.
host::Node* CreateGameCell(std::string_view path, host::RectTransform& parent,
                           Vector2 anchorMin = Vector2(0.5f), Vector2 anchorMax = Vector2(0.5f),
                           Vector2 pivot = Vector2(0.5f));
GameCharacterGridViewItemCell& CreateGameCharacterGridViewItemCell(
    host::RectTransform& parent, Vector2 anchorMin = Vector2(0.5f),
    Vector2 anchorMax = Vector2(0.5f), Vector2 pivot = Vector2(0.5f));

}  // namespace Def
}  // namespace ruvo
