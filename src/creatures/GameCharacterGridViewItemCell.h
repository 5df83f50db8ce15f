#pragma once

#include "creatures/GameCharacterCellParts.h"
#include "creatures/model/Ruvo.h"
#include "host/ui/Canvas.h"
#include "ui/lists/GridViewItem.h"

namespace ruvo {

/// The standard grid cell for creatures, eggs, captured creatures and items.
///
/// Set the content first, then the state:
///
///     cell.setData(ruvo, Def::SortingOptions::Level, false);
///     cell.SetSelected(true, 2);
class GameCharacterGridViewItemCell : public GridViewItem, public host::SizeHandler {
public:
    using Requires = std::tuple<host::RectTransform, host::CanvasGroup>;

    enum class CharType : int32_t { Ruvo = 0, Egg = 1, Jail = 2, Item = 3 };
    /// The value to display in the dark strip of the cell.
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
        Kidnap = 9,
        Select = 10,
        PID = 11
    };
    /// The reason why a creature is busy.
    enum class DisplayStatus : int32_t { none = 0, OnTeam = 1, Kidnap = 2, Auction = 3 };

    void OnCreated() override;
    void OnSizeChanged() override;

    // Content. These functions reset the cell's state, except for the selection. They do nothing if
    // the template lacks the part for this type of content. Invalid IDs are displayed as unknown.

    /// Keeps the current image if `ruvo` is null.
    void setData(std::shared_ptr<Ruvo> ruvo, Def::SortingOptions newStatus, bool ignoreStatus);
    void setRuvoStaticData(const RuvoData& ruvodata);
    void setRuvoStaticData(int32_t pid);
    void SetJailRuvo(const Ruvo* captive);
    void SetJailRuvo(int32_t pid);
    void SetEggData(int32_t eggRate);
    void SetEggData(const Ruvo* egg);
    void SetItemData(int32_t itemId, bool displayname);
    void SetCharType(CharType type);

    // State

    void SetSelected(bool value, int32_t count);
    /// Inactive cells can't be selected.
    void SetActive(bool value);
    void SetOnTeam(bool value);
    void SetKidnapped(bool value);
    void SetAuction(bool active);
    void SetUnknownSelectedRuvo(bool value);
    void SetActiveNew(bool value) { rectNew->SetActive(value); }
    /// Shows the grade of the creature's egg as an icon, unless it is the lowest grade.
    void ShowGrade();
    void ChangeTextMode(Def::SortingOptions sortOption);
    void ChangeTextMode(TextMode newStatus);
    /// Greys out a creature or an item. Selected, inactive and busy creatures always stay grey.
    void ActiveGrayImage(bool value);
    void SetChildScale(float scale) { childRect->transform.SetScale(Vector3(scale)); }
    void ActiveRaycasts(bool value) { CanvGroup().SetBlocksRaycasts(value); }

    void ResetDisplay();
    void RefreshRectSelect();
    void UpdateText();
    void OnChangeDisplayType();

    bool IsKidnap() const { return currentDisplayStatus == DisplayStatus::Kidnap; }
    bool IsAuction() const { return currentDisplayStatus == DisplayStatus::Auction; }
    bool IsActive() const { return isActive; }
    bool IsSelect() const { return isSelect; }
    const std::shared_ptr<Ruvo>& GetCachRuvo() const { return cacheRuvo; }
    host::CanvasGroup& CanvGroup() const { return *canvasGroup; }
    GameCharacterGridViewItemCell_Egg* ChildEgg() const { return eggChild.Get(); }
    GameCharacterGridViewItemCell_Jail* ChildJail() const { return jailChild.Get(); }
    GameCharacterGridViewItemCell_Item* ChildItem() const { return itemChild.Get(); }

private:
    /// Returns the part for the current egg, captured creature or item, or null for other
    /// creatures.
    GameCharacterCellPart* CurrentPart() const;
    std::string StatusText() const;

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
    host::Part<GameCharacterGridViewItemCell_Egg> eggChild{this, "Eggchild", host::Need::Optional};
    host::Part<GameCharacterGridViewItemCell_Jail> jailChild{this, "Jailchild",
                                                             host::Need::Optional};
    host::Part<GameCharacterGridViewItemCell_Item> itemChild{this, "Itemchild",
                                                             host::Need::Optional};
};

namespace Def {

/// Instantiates a template as a child of `parent`, with the same size. Returns null and logs an
/// error if the template is missing.
host::Node* CreateGameCell(std::string_view path, host::RectTransform& parent,
                           Vector2 anchorMin = Vector2(0.5f), Vector2 anchorMax = Vector2(0.5f),
                           Vector2 pivot = Vector2(0.5f));
GameCharacterGridViewItemCell& CreateGameCharacterGridViewItemCell(
    host::RectTransform& parent, Vector2 anchorMin = Vector2(0.5f),
    Vector2 anchorMax = Vector2(0.5f), Vector2 pivot = Vector2(0.5f));

}  // namespace Def
}  // namespace ruvo
