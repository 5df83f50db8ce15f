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
    using enum RuvoStatus;
    using enum Def::SortingOptions;
    cell.setData(CreateRuvo("a", 1, kLocateAuctions), HP, false);
    EXPECT_EQ(GetLabel(), "At market grey");
    EXPECT_EQ(GetTextAt("child/Status/Text"), std::to_string(cell.GetCachRuvo()->HP()));
    cell.setData(CreateRuvo("a", 1, kLocateAuctions), Time, true);
    EXPECT_EQ(GetLabel(), "");
    EXPECT_EQ(GetTextAt("child/Status/Text"), "<size=28>Lv</size> 1");
    cell.ChangeTextMode(static_cast<Def::SortingOptions>(9));
    EXPECT_EQ(GetTextAt("child/Status/Text"), "<size=28>Lv</size> 1");
    cell.setData(CreateRuvo("b", 2, kKidnapped), LP, false);
    EXPECT_EQ(GetLabel(), "Captured grey");
    EXPECT_TRUE(IsShown("child/imgKidnap"));
    EXPECT_EQ(GetTextAt("child/Status/Text"), "5/5");
    cell.SetUnknownSelectedRuvo(false);
    EXPECT_EQ(GetLabel(), " grey") << "the picker's large preview has no label";
    cell.setData(CreateRuvo("c", 3), Level, false);
    EXPECT_EQ(GetLabel(), "");
    EXPECT_FALSE(IsShown("child/imgKidnap"));
    cell.SetOnTeam(true);
    EXPECT_EQ(GetLabel(), "In team grey");
    cell.ChangeTextMode(Cell::TextMode::AlbumNumber);
    EXPECT_EQ(GetTextAt("child/Status/Text"), "<size=28>No. 003</size>");
}

TEST_F(Cells, SelectedCellsAreNumbered) {
    cell.setData(CreateRuvo("a", 1), Def::SortingOptions::Level, false);
    cell.SetSelected(true, 3);
    EXPECT_EQ(GetLabel(), "3 grey");
    cell.SetSelected(true, 2);
    EXPECT_EQ(GetLabel(), "2 grey");
    cell.SetOnTeam(true);
    EXPECT_EQ(GetLabel(), "2 grey");
    cell.SetSelected(true, -1);
    EXPECT_EQ(GetLabel(), "Selected grey");
    cell.SetSelected(false, -1);
    EXPECT_EQ(GetLabel(), "");
    cell.SetActive(false);
    cell.SetSelected(true, 1);
    EXPECT_EQ(GetLabel(), " grey");
    EXPECT_FALSE(cell.IsSelect());
}

TEST_F(Cells, EachKindUsesItsOwnLayout) {
    app.AdvanceFrame();
    EXPECT_EQ(FindNode("child").transform.Scale(), Vector3(0.5f));
    const auto isUnknown = [&](const char* kind) {
        EXPECT_TRUE(IsShown(kind)) << kind;
        return !FindNode(kind).Find("Icon")->IsActive();
    };
    cell.SetItemData(61, true);
    EXPECT_FALSE(isUnknown("Itemchild"));
    EXPECT_EQ(GetTextAt("Itemchild/Name/Text"), "Honey drop");
    {
        const Log::Capture log;
        cell.SetItemData(99999, false);
        EXPECT_TRUE(isUnknown("Itemchild"));
        EXPECT_FALSE(IsShown("Itemchild/Name"));
        cell.SetJailRuvo(777);
    }
    EXPECT_TRUE(isUnknown("Jailchild"));
    cell.SetJailRuvo(5);
    EXPECT_FALSE(isUnknown("Jailchild"));
    cell.SetEggData(nullptr);
    EXPECT_TRUE(isUnknown("Eggchild"));
    cell.SetEggData(2);
    EXPECT_FALSE(isUnknown("Eggchild"));
    // Eggs are greyed out only when they are selected.
    const auto eggColor = [&] { return FindNode("Eggchild/Icon").Get<host::Image>()->GetColor(); };
    cell.SetActive(false);
    EXPECT_EQ(eggColor(), host::white);
    cell.SetActive(true);
    cell.SetSelected(true, 1);
    EXPECT_NE(eggColor(), host::white);
    EXPECT_EQ(GetTextAt("Eggchild/Selection/txtSelection"), "1");
    EXPECT_TRUE(IsShown("Eggchild/imgSelection"));
    cell.SetJailRuvo(5);
    EXPECT_TRUE(IsShown("Jailchild/imgSelection"));
}

TEST_F(Cells, CreatureWithoutIconShowsElementColour) {
    Service<CCSpriteController>().removeCCTexture();
    cell.setRuvoStaticData(3);
    EXPECT_FALSE(FindNode("child/Icon").Get<host::Image>()->IsRunning());
    cell.SetJailRuvo(3);
    EXPECT_FALSE(FindNode("Jailchild/Icon").Get<host::Image>()->IsRunning());
}

}  // namespace
}  // namespace ruvo
