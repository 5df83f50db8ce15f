#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/Icons.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "tests/ui/widgets/Fixture.h"

namespace ruvo {
namespace {

/// A fixture for the icons that cells show.
struct CellIcons : WidgetFixture {
    const StaticDataContainer& data = Service<StaticDataContainer>();
};

TEST_F(CellIcons, ExistForAllSpecies) {
    for (const RuvoData& species : data.GetRuvoData()) {
        if (species.id > 0) EXPECT_TRUE(Def::GetBattleRuvoIcon(species.id)) << species.modelName;
    }
}

TEST_F(CellIcons, ExistForAllItems) {
    for (const ItemData& item : data.GetItemData()) {
        if (item.id > 0) EXPECT_TRUE(Def::GetItemIcon(item.id)) << "for item " << item.id;
    }
}

TEST_F(CellIcons, ExistForAllEggs) {
    constexpr int32_t maxGrade = 5;
    for (int32_t grade = 1; grade <= maxGrade; ++grade) {
        EXPECT_TRUE(Def::GetEggIcon(grade)) << "for grade " << grade;
    }
}

TEST_F(CellIcons, ExistForAllNatures) {
    using enum Def::Nature;
    for (const auto nature : {Fire, Wood, Ground, Water, Total}) {
        EXPECT_TRUE(Def::GetNatureIcon(nature)) << "for nature " << static_cast<int>(nature);
    }
}

using Cell = GameCharacterGridViewItemCell;

struct Cells : WidgetFixture {
    host::Node& FindNode(std::string_view path) { return *cell.GetNode().Find(path); }
    bool IsShown(std::string_view path) { return FindNode(path).IsActiveInHierarchy(); }
    std::string GetTextAt(std::string_view path) {
        return IsShown(path) ? FindNode(path).Get<UIText>()->GetText() : "";
    }
    /// Returns the text in the corner, such as the creature's status.
    std::string GetLabel() { return GetTextAt("child/Selection/txtSelection"); }
    /// Returns the text at the bottom, such as the creature's level.
    std::string GetCaption() { return GetTextAt("child/Status/Text"); }
    bool IsGrey() { return IsShown("child/imgGray"); }
    bool IsEggGrey() {
        return FindNode("Eggchild/Icon").Get<host::Image>()->GetColor() != host::white;
    }
    bool HasImage(std::string_view path) { return FindNode(path).Get<host::Image>()->IsRunning(); }

    void Show(RuvoStatus status) {
        cell.setData(CreateRuvo("a", 1, status), Def::SortingOptions::Level, showStatus);
    }
    /// Calls the function that the selection popup calls for its large preview.
    void TurnIntoLargePreview() {
        constexpr bool isUnknown = false;
        cell.SetUnknownSelectedRuvo(isUnknown);
    }
    void Select(int32_t number) { cell.SetSelected(true, number); }
    void Deselect() { cell.SetSelected(false, withoutNumber); }

    static constexpr RuvoStatus available = RuvoStatus::kLocateUnknown,
                                atMarket = RuvoStatus::kLocateAuctions,
                                captured = RuvoStatus::kKidnapped;
    /// Arguments for `GameCharacterGridViewItemCell::setData`.
    static constexpr bool showStatus = false, ignoreStatus = true;
    /// Arguments for `GameCharacterGridViewItemCell::SetItemData`.
    static constexpr bool withName = true, withoutName = false;
    /// An argument for `Select`.
    static constexpr int32_t withoutNumber = -1;
    static constexpr auto captionOfLevelOne = "<size=28>Lv</size> 1";
    /// The width of the cell's template.
    static constexpr float fullWidth = 253;
    Cell& cell = Def::CreateGameCharacterGridViewItemCell(
        *host::RectTransform::Of(&MakeNode<>("Place", &canvas, Vector2(fullWidth))));
};

TEST_F(Cells, UnavailableCreatureIsGreyedOutWithReason) {
    Show(available);
    EXPECT_EQ(GetLabel(), "");
    EXPECT_FALSE(IsGrey());
    Show(atMarket);
    EXPECT_EQ(GetLabel(), "At market");
    EXPECT_TRUE(IsGrey());
    Show(captured);
    EXPECT_EQ(GetLabel(), "Captured");
    EXPECT_TRUE(IsGrey());
}

TEST_F(Cells, OnlyCapturedCreatureHasLock) {
    Show(captured);
    EXPECT_TRUE(IsShown("child/imgKidnap"));
    Show(available);
    EXPECT_FALSE(IsShown("child/imgKidnap"));
}

TEST_F(Cells, StatusCanBeIgnored) {
    const auto ruvo = CreateRuvo("a", 1, atMarket);
    cell.setData(ruvo, Def::SortingOptions::Level, showStatus);
    EXPECT_EQ(GetLabel(), "At market");
    cell.setData(ruvo, Def::SortingOptions::Level, ignoreStatus);
    EXPECT_EQ(GetLabel(), "");
    EXPECT_FALSE(IsGrey());
}

TEST_F(Cells, LargePreviewOfCapturedCreatureIsGreyWithoutLabel) {
    Show(captured);
    EXPECT_EQ(GetLabel(), "Captured");
    TurnIntoLargePreview();
    EXPECT_EQ(GetLabel(), "");
    EXPECT_TRUE(IsGrey());
}

TEST_F(Cells, TeamMemberIsGreyedOut) {
    Show(available);
    cell.SetOnTeam(true);
    EXPECT_EQ(GetLabel(), "In team");
    EXPECT_TRUE(IsGrey());
}

TEST_F(Cells, CaptionShowsValueByWhichCellsAreSorted) {
    using enum Def::SortingOptions;
    const auto ruvo = CreateRuvo("a", 3);
    cell.setData(ruvo, HP, showStatus);
    EXPECT_EQ(GetCaption(), std::to_string(ruvo->HP()));
    ruvo->ChangeLP(2);
    cell.setData(ruvo, LP, showStatus);
    EXPECT_EQ(GetCaption(), Format("{0}/{1}", ruvo->LP(), ruvo->MaxLP()));
}

TEST_F(Cells, CaptionShowsLevelIfCellsAreSortedByTime) {
    cell.setData(CreateRuvo("a", 3), Def::SortingOptions::Time, showStatus);
    EXPECT_EQ(GetCaption(), captionOfLevelOne);
}

TEST_F(Cells, CapturedCreatureKeepsItsCaption) {
    Show(captured);
    EXPECT_EQ(GetCaption(), captionOfLevelOne);
}

TEST_F(Cells, UnknownSortingOptionKeepsCaption) {
    Show(available);
    constexpr auto unknownOption = static_cast<Def::SortingOptions>(9);
    cell.ChangeTextMode(unknownOption);
    EXPECT_EQ(GetCaption(), captionOfLevelOne);
}

TEST_F(Cells, CaptionCanShowAlbumNumber) {
    cell.setData(CreateRuvo("a", 3), Def::SortingOptions::Level, showStatus);
    cell.ChangeTextMode(Cell::TextMode::AlbumNumber);
    EXPECT_EQ(GetCaption(), "<size=28>No. 003</size>");
}

TEST_F(Cells, SelectedCellIsGreyedOut) {
    Show(available);
    Select(3);
    EXPECT_TRUE(IsGrey());
    Deselect();
    EXPECT_FALSE(IsGrey());
}

TEST_F(Cells, SelectedCellIsNumbered) {
    Show(available);
    Select(3);
    EXPECT_EQ(GetLabel(), "3");
    // The number changes when the player deselects another cell.
    Select(2);
    EXPECT_EQ(GetLabel(), "2");
    Deselect();
    EXPECT_EQ(GetLabel(), "");
}

TEST_F(Cells, SelectionNumberReplacesTeam) {
    Show(available);
    Select(2);
    cell.SetOnTeam(true);
    EXPECT_EQ(GetLabel(), "2");
}

TEST_F(Cells, SelectionCanBeShownWithoutNumber) {
    Show(available);
    Select(withoutNumber);
    EXPECT_EQ(GetLabel(), "Selected");
    EXPECT_TRUE(IsGrey());
}

TEST_F(Cells, InactiveCellCannotBeSelected) {
    Show(available);
    cell.SetActive(false);
    Select(1);
    EXPECT_FALSE(cell.IsSelect());
    EXPECT_EQ(GetLabel(), "");
    cell.SetActive(true);
    Select(1);
    EXPECT_TRUE(cell.IsSelect());
}

TEST_F(Cells, InactiveCellIsGreyedOut) {
    Show(available);
    EXPECT_FALSE(IsGrey());
    cell.SetActive(false);
    EXPECT_TRUE(IsGrey());
}

TEST_F(Cells, SelectedCellStillShowsWhyCreatureIsUnavailable) {
    Show(captured);
    Select(withoutNumber);
    EXPECT_EQ(GetLabel(), "Captured");
    // Lists select the cell again when the player taps another creature.
    Select(withoutNumber);
    EXPECT_EQ(GetLabel(), "Captured");
    EXPECT_TRUE(IsGrey());
}

TEST_F(Cells, StaySelectedWhenTheirContentChanges) {
    constexpr int32_t eggGrade = 2, captiveSpecies = 5;
    cell.SetEggData(eggGrade);
    Select(1);
    cell.SetJailRuvo(captiveSpecies);
    EXPECT_TRUE(IsShown("Jailchild/imgSelection"));
}

TEST_F(Cells, ContentIsScaledToFit) {
    const host::Transform& content = FindNode("child").transform;
    EXPECT_EQ(content.Scale().x, 1);
    cell.rectTransform().SetSize(Vector2(fullWidth / 2));
    app.AdvanceFrame();
    EXPECT_EQ(content.Scale().x, 0.5f);
}

TEST_F(Cells, ItemCanBeShownWithItsName) {
    cell.SetItemData(Def::LpPotion, withName);
    EXPECT_EQ(GetTextAt("Itemchild/Name/Text"), "Honey drop");
    cell.SetItemData(Def::LpPotion, withoutName);
    EXPECT_FALSE(IsShown("Itemchild/Name"));
}

TEST_F(Cells, UnknownItemHasNoIcon) {
    cell.SetItemData(Def::LpPotion, withoutName);
    EXPECT_TRUE(IsShown("Itemchild/Icon"));
    constexpr int32_t unknownItem = 99999;
    cell.SetItemData(unknownItem, withoutName);
    EXPECT_FALSE(IsShown("Itemchild/Icon"));
}

TEST_F(Cells, UnknownCaptiveIsShownAsQuestionMark) {
    constexpr int32_t knownSpecies = 5, unknownSpecies = 777;
    cell.SetJailRuvo(knownSpecies);
    EXPECT_TRUE(IsShown("Jailchild/Icon"));
    EXPECT_FALSE(IsShown("Jailchild/Question"));
    cell.SetJailRuvo(unknownSpecies);
    EXPECT_FALSE(IsShown("Jailchild/Icon"));
    EXPECT_TRUE(IsShown("Jailchild/Question"));
}

TEST_F(Cells, UnknownEggIsShownAsQuestionMark) {
    cell.SetEggData(nullptr);
    EXPECT_FALSE(IsShown("Eggchild/Icon"));
    EXPECT_TRUE(IsShown("Eggchild/Question"));
    constexpr int32_t knownGrade = 2;
    cell.SetEggData(knownGrade);
    EXPECT_TRUE(IsShown("Eggchild/Icon"));
    EXPECT_FALSE(IsShown("Eggchild/Question"));
}

TEST_F(Cells, EggIsGreyedOutOnlyWhileSelected) {
    constexpr int32_t grade = 2;
    cell.SetEggData(grade);
    cell.SetActive(false);
    EXPECT_FALSE(IsEggGrey()) << "inactive eggs must keep their colour, unlike creatures";
    cell.SetActive(true);
    Select(1);
    EXPECT_TRUE(IsEggGrey());
    Deselect();
    EXPECT_FALSE(IsEggGrey());
}

TEST_F(Cells, SelectedEggIsNumbered) {
    constexpr int32_t grade = 2;
    cell.SetEggData(grade);
    Select(1);
    EXPECT_EQ(GetTextAt("Eggchild/Selection/txtSelection"), "1");
    EXPECT_TRUE(IsShown("Eggchild/imgSelection"));
}

TEST_F(Cells, CreatureWithoutIconShowsNoImage) {
    constexpr int32_t species = 3;
    cell.setRuvoStaticData(species);
    EXPECT_TRUE(HasImage("child/Icon"));
    RemoveAllIcons();
    cell.setRuvoStaticData(species);
    EXPECT_FALSE(HasImage("child/Icon"));
}

TEST_F(Cells, CaptiveWithoutIconShowsNoImage) {
    constexpr int32_t species = 3;
    cell.SetJailRuvo(species);
    EXPECT_TRUE(HasImage("Jailchild/Icon"));
    RemoveAllIcons();
    cell.SetJailRuvo(species);
    EXPECT_FALSE(HasImage("Jailchild/Icon"));
}

}  // namespace
}  // namespace ruvo
