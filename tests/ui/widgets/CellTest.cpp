#include "creatures/GameCharacterGridViewItemCell.h"
#include "definitions/Icons.h"
#include "definitions/rows/Creatures.h"
#include "definitions/rows/Items.h"
#include "tests/ui/Game.h"

namespace ruvo {
namespace {

using Cell = GameCharacterGridViewItemCell;

struct Cells : GameWithData {
    host::Node& FindNode(std::string_view path) { return *cell.GetNode().Find(path); }
    bool IsShown(std::string_view path) { return FindNode(path).IsActiveInHierarchy(); }
    std::string GetTextAt(std::string_view path) {
        return IsShown(path) ? FindNode(path).Get<UIText>()->GetText() : "";
    }
    /// Returns the label in the corner, followed by " grey" if the cell is greyed out.
    std::string GetLabel() {
        return GetTextAt("child/Selection/txtSelection") +
               (IsShown("child/imgGray") ? " grey" : "");
    }

    void Show(RuvoStatus status) {
        cell.setData(CreateRuvo("a", 1, status), Def::SortingOptions::Level, showStatus);
    }
    void Select(int32_t number) { cell.SetSelected(true, number); }

    static constexpr RuvoStatus available = RuvoStatus::kLocateUnknown;
    /// Arguments for `GameCharacterGridViewItemCell::setData`.
    static constexpr bool showStatus = false, ignoreStatus = true;
    /// An argument for `Select`.
    static constexpr int32_t withoutNumber = -1;
    /// Half as wide as the cell's template.
    host::RectTransform& container =
        *host::RectTransform::Of(&MakeNode<>("Place", &canvas, {126.5f, 126.5f}));
    Cell& cell = Def::CreateGameCharacterGridViewItemCell(container);
};

TEST_F(Cells, EverySpeciesNatureAndItemHasIcon) {
    const auto& data = Service<StaticDataContainer>();
    for (const RuvoData& species : data.GetRuvoData()) {
        if (species.id > 0) EXPECT_TRUE(Def::GetBattleRuvoIcon(species.id)) << species.modelName;
    }
    for (int32_t nature = 1; nature <= 5; ++nature) {
        EXPECT_TRUE(Def::GetNatureIcon(static_cast<Def::Nature>(nature))) << nature;
    }
    for (int32_t grade = 1; grade <= 5; ++grade) EXPECT_TRUE(Def::GetEggIcon(grade)) << grade;
    for (const ItemData& item : data.GetItemData()) {
        if (item.id > 0) EXPECT_TRUE(Def::GetItemIcon(item.id)) << item.id;
    }
}

TEST_F(Cells, UnavailableCreatureIsGreyedOutWithReason) {
    Show(RuvoStatus::kLocateAuctions);
    EXPECT_EQ(GetLabel(), "At market grey");
    Show(RuvoStatus::kKidnapped);
    EXPECT_EQ(GetLabel(), "Captured grey");
    EXPECT_TRUE(IsShown("child/imgKidnap"));
    Show(available);
    EXPECT_EQ(GetLabel(), "");
    EXPECT_FALSE(IsShown("child/imgKidnap"));
}

TEST_F(Cells, StatusCanBeIgnored) {
    const auto ruvo = CreateRuvo("a", 1, RuvoStatus::kLocateAuctions);
    cell.setData(ruvo, Def::SortingOptions::Level, showStatus);
    cell.setData(ruvo, Def::SortingOptions::Level, ignoreStatus);
    EXPECT_EQ(GetLabel(), "");
}

TEST_F(Cells, LargePreviewOfCapturedCreatureHasNoLabel) {
    Show(RuvoStatus::kKidnapped);
    cell.SetUnknownSelectedRuvo(false);
    EXPECT_EQ(GetLabel(), " grey");
}

TEST_F(Cells, TeamMemberIsGreyedOut) {
    Show(available);
    cell.SetOnTeam(true);
    EXPECT_EQ(GetLabel(), "In team grey");
}

TEST_F(Cells, CaptionShowsSortedValue) {
    using enum Def::SortingOptions;
    // The status of an unavailable creature is shown elsewhere.
    const auto ruvo = CreateRuvo("a", 3, RuvoStatus::kKidnapped);
    const auto getCaption = [&] { return GetTextAt("child/Status/Text"); };
    cell.setData(ruvo, HP, showStatus);
    EXPECT_EQ(getCaption(), std::to_string(ruvo->HP()));
    cell.setData(ruvo, LP, showStatus);
    EXPECT_EQ(getCaption(), "5/5");
    cell.setData(ruvo, Time, showStatus);
    EXPECT_EQ(getCaption(), "<size=28>Lv</size> 1");
    constexpr auto unknownOption = static_cast<Def::SortingOptions>(9);
    cell.ChangeTextMode(unknownOption);
    EXPECT_EQ(getCaption(), "<size=28>Lv</size> 1") << "the caption stays the same";
    cell.ChangeTextMode(Cell::TextMode::AlbumNumber);
    EXPECT_EQ(getCaption(), "<size=28>No. 003</size>");
}

TEST_F(Cells, SelectedCellsAreNumbered) {
    Show(available);
    Select(3);
    EXPECT_EQ(GetLabel(), "3 grey");
    Select(2);
    EXPECT_EQ(GetLabel(), "2 grey");
    cell.SetOnTeam(true);
    EXPECT_EQ(GetLabel(), "2 grey") << "the number is more important than the team";
    cell.SetSelected(false, withoutNumber);
    EXPECT_EQ(GetLabel(), "");
}

TEST_F(Cells, SelectionCanBeShownWithoutNumber) {
    Show(available);
    Select(withoutNumber);
    EXPECT_EQ(GetLabel(), "Selected grey");
}

TEST_F(Cells, InactiveCellCannotBeSelected) {
    Show(available);
    cell.SetActive(false);
    Select(1);
    EXPECT_EQ(GetLabel(), " grey");
    EXPECT_FALSE(cell.IsSelect());
}

TEST_F(Cells, SelectedCellStillShowsWhyCreatureIsUnavailable) {
    Show(RuvoStatus::kKidnapped);
    Select(withoutNumber);
    EXPECT_EQ(GetLabel(), "Captured grey");
    // Lists select the cell again when the player taps another creature.
    Select(withoutNumber);
    EXPECT_EQ(GetLabel(), "Captured grey");
}

TEST_F(Cells, ContentIsScaledToFit) {
    app.AdvanceFrame();
    EXPECT_EQ(FindNode("child").transform.Scale(), Vector3(0.5f));
}

TEST_F(Cells, ItemCanBeShownWithItsName) {
    constexpr bool withName = true, withoutName = false;
    cell.SetItemData(Def::LpPotion, withName);
    EXPECT_EQ(GetTextAt("Itemchild/Name/Text"), "Honey drop");
    cell.SetItemData(Def::LpPotion, withoutName);
    EXPECT_FALSE(IsShown("Itemchild/Name"));
}

TEST_F(Cells, UnknownContentHasNoIcon) {
    const auto hasIcon = [&](const std::string& layout) {
        EXPECT_TRUE(IsShown(layout)) << layout;
        return IsShown(layout + "/Icon");
    };
    const Log::Capture log;
    constexpr int32_t unknownItem = 99999, unknownSpecies = 777;
    cell.SetItemData(Def::LpPotion, false);
    EXPECT_TRUE(hasIcon("Itemchild"));
    cell.SetItemData(unknownItem, false);
    EXPECT_FALSE(hasIcon("Itemchild"));

    cell.SetJailRuvo(unknownSpecies);
    EXPECT_FALSE(hasIcon("Jailchild"));
    cell.SetJailRuvo(5);
    EXPECT_TRUE(hasIcon("Jailchild"));

    cell.SetEggData(nullptr);
    EXPECT_FALSE(hasIcon("Eggchild"));
    cell.SetEggData(2);
    EXPECT_TRUE(hasIcon("Eggchild"));
}

TEST_F(Cells, EggsAreGreyedOutOnlyWhileSelected) {
    const auto getColor = [&] { return FindNode("Eggchild/Icon").Get<host::Image>()->GetColor(); };
    cell.SetEggData(2);
    cell.SetActive(false);
    EXPECT_EQ(getColor(), host::white);
    cell.SetActive(true);
    Select(1);
    EXPECT_NE(getColor(), host::white);
    EXPECT_EQ(GetTextAt("Eggchild/Selection/txtSelection"), "1");
    EXPECT_TRUE(IsShown("Eggchild/imgSelection"));
}

TEST_F(Cells, StaySelectedWhenTheirContentChanges) {
    cell.SetEggData(2);
    Select(1);
    cell.SetJailRuvo(5);
    EXPECT_TRUE(IsShown("Jailchild/imgSelection"));
}

TEST_F(Cells, CreatureWithoutIconShowsNoImage) {
    Service<CCSpriteController>().removeCCTexture();
    cell.setRuvoStaticData(3);
    EXPECT_FALSE(FindNode("child/Icon").Get<host::Image>()->IsRunning());
    cell.SetJailRuvo(3);
    EXPECT_FALSE(FindNode("Jailchild/Icon").Get<host::Image>()->IsRunning());
}

}  // namespace
}  // namespace ruvo
