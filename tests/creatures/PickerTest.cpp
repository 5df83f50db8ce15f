#include <gmock/gmock.h>

#include <algorithm>

#include "creatures/model/RuvoManager.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "creatures/picker/SortingHUD.h"
#include "tests/ui/Game.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::Not;
using testing::SizeIs;
using testing::UnorderedElementsAre;

/// Records the UIDs of creatures that the player has selected or wants to know more about.
struct PickerListener : host::Component, IRuvoSelect {
    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& ruvo) override {
        selected = ruvo ? ruvo->UID() : "none";
    }
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override { inspected = ruvo->UID(); }

    std::string selected, inspected;
};

/// A fixture with a picker that can replace one of three team members. The player has three
/// creatures of each element: fire (r1 to r3), wood (r4 to r6), ground (r7 to r9) and water (r10 to
/// r12).
struct CreaturePicker : GameWithData {
    using Tab = RuvoSelectHUD::DisplayMode;
    static constexpr const char *current = "r7", *teammate = "r8", *otherTeammate = "r9";
    static constexpr const char *fireCreature = "r1", *woodCreature = "r4";

    CreaturePicker() {
        SignIn();
        listener = &host::CreateNode("Opener").Add<PickerListener>();
    }

    void OpenPicker(const std::vector<Tab>& tabs = {Tab::Ruvo}, bool includeTeams = true) {
        picker = Def::PushRuvoSelectHUD(team, current, tabs[0], tabs, includeTeams);
        picker->OnRuvoSelectChangedCallback = listener;
        app.RunFor(0.5);
    }
    /// Taps an object, and waits until animations have ended.
    void Tap(const host::Node& node) {
        finger.Tap(node);
        app.RunFor(0.6);
    }
    void TapButton(std::string_view path) { Tap(*picker->GetNode().Find(path)); }
    void TapCreature(std::string_view uid) { Tap(FindCell(uid)); }
    void ShowNextTab() { TapButton("Bg/TitleGroup/btnNext"); }
    void ShowPreviousTab() { TapButton("Bg/TitleGroup/btnPre"); }
    void Confirm() { TapButton("Bg/Content/BtnConfirm"); }

    std::vector<GameCharacterGridViewItemCell*> GetCells() const {
        auto& grid = *picker->GetNode().GetInChildren<GridView>();
        std::vector<GameCharacterGridViewItemCell*> cells;
        for (int i = 0; i < picker->numberOfItems(grid); ++i) {
            cells.push_back(&dynamic_cast<GameCharacterGridViewItemCell&>(*grid.GetCell(i)));
        }
        return cells;
    }
    std::vector<std::string> GetListedUids() const {
        std::vector<std::string> uids;
        for (const auto* const cell : GetCells()) uids.push_back(cell->GetCachRuvo()->UID());
        return uids;
    }
    std::vector<int32_t> GetListedHps() const {
        std::vector<int32_t> hps;
        for (const auto* const cell : GetCells()) hps.push_back(cell->GetCachRuvo()->HP());
        return hps;
    }
    std::vector<std::string> GetHighlightedUids() const {
        std::vector<std::string> uids;
        for (const auto* const cell : GetCells()) {
            if (cell->IsSelect()) uids.push_back(cell->GetCachRuvo()->UID());
        }
        return uids;
    }
    const host::Node& FindCell(std::string_view uid) const {
        for (const auto* const cell : GetCells()) {
            if (cell->GetCachRuvo()->UID() == uid) return cell->GetNode();
        }
        throw std::runtime_error("The picker doesn't list " + std::string(uid));
    }

    std::vector<std::string> team = {current, teammate, otherTeammate};
    host::Finger finger;
    PickerListener* listener = nullptr;
    host::Ref<RuvoSelectHUD> picker;
};

TEST_F(CreaturePicker, ReturnsSelectedCreature) {
    const struct {
        const char* description;
        std::vector<const char*> taps;
        const char* expectedSelection;
    } cases[] = {
        {"no tap", {}, current},
        {"tap on the current member", {current}, "none"},
        {"two taps on the current member", {current, current}, current},
        {"tap on a teammate", {teammate}, teammate},
        {"two taps on a teammate, who can't be deselected", {teammate, teammate}, teammate},
        {"tap on another creature", {fireCreature}, fireCreature},
        {"two taps on another creature", {fireCreature, fireCreature}, "none"},
    };
    for (const auto& [description, taps, expectedSelection] : cases) {
        SCOPED_TRACE(description);
        OpenPicker();
        for (const char* const uid : taps) TapCreature(uid);
        Confirm();
        EXPECT_EQ(listener->selected, expectedSelection);
    }
}

TEST_F(CreaturePicker, ClosesAfterConfirmation) {
    OpenPicker();
    Confirm();
    EXPECT_FALSE(picker);
}

TEST_F(CreaturePicker, HighlightsResultingTeam) {
    OpenPicker();
    EXPECT_THAT(GetHighlightedUids(), UnorderedElementsAre(current, teammate, otherTeammate));
    TapCreature(fireCreature);
    EXPECT_THAT(GetHighlightedUids(), UnorderedElementsAre(fireCreature, teammate, otherTeammate));
    TapCreature(teammate);
    EXPECT_THAT(GetHighlightedUids(), UnorderedElementsAre(teammate, otherTeammate));
}

TEST_F(CreaturePicker, ListsTeamFirst) {
    OpenPicker();
    std::vector<std::string> uids = GetListedUids();
    uids.resize(3);
    EXPECT_THAT(uids, UnorderedElementsAre(current, teammate, otherTeammate));
}

TEST_F(CreaturePicker, LongPressRequestsDetails) {
    OpenPicker();
    finger.Press(host::Finger::GetCenter(FindCell(fireCreature)));
    app.RunFor(GridView::LONG_PRESS_TIME + 0.1);
    finger.Release();
    EXPECT_EQ(listener->inspected, fireCreature);
}

TEST_F(CreaturePicker, BusyCreatureCannotBeSelected) {
    const struct {
        const char* description;
        RuvoStatus status;
    } cases[] = {{"captured", RuvoStatus::kKidnapped},
                 {"on the market", RuvoStatus::kLocateAuctions}};
    for (const auto& [description, status] : cases) {
        SCOPED_TRACE(description);
        Me().Ruvos().getRuvo(fireCreature)->SetStatus(status);
        OpenPicker();
        TapCreature(fireCreature);
        Confirm();
        EXPECT_EQ(listener->selected, current);
    }
}

TEST_F(CreaturePicker, HatchingEggIsNotListed) {
    Me().Ruvos().getRuvo(fireCreature)->SetStatus(RuvoStatus::kLocateHatch);
    OpenPicker();
    EXPECT_THAT(GetListedUids(), AllOf(SizeIs(11), Not(Contains(fireCreature))));
}

TEST_F(CreaturePicker, TeamMembersCanBeExcluded) {
    Me().Teams().SetTeam({});
    Me().Teams().SetTeamMember(0, 0, fireCreature);
    constexpr bool includeTeams = false;
    OpenPicker({Tab::Ruvo}, includeTeams);
    EXPECT_THAT(GetListedUids(), AllOf(SizeIs(11), Not(Contains(fireCreature))));
}

TEST_F(CreaturePicker, SelectingEggKeepsSelectedCreature) {
    Me().Ruvos().getRuvo(woodCreature)->SetStatus(RuvoStatus::kLocateEgg);
    OpenPicker({Tab::Ruvo, Tab::Egg});
    TapCreature(fireCreature);
    ShowNextTab();
    const auto& eggCell = *GetCells().at(0);
    Tap(eggCell.GetNode());
    EXPECT_TRUE(eggCell.IsSelect());

    ShowPreviousTab();
    EXPECT_THAT(GetHighlightedUids(), Contains(fireCreature));
    Confirm();
    EXPECT_EQ(listener->selected, fireCreature);
}

/// A fixture in which the player has opened the popup for sorting and filtering the picker's list.
struct PickerSorting : CreaturePicker {
    static constexpr const char* woodToggle = "bg/Layout/NatureFilterGroup/Toggles/1";
    static constexpr const char* groundToggle = "bg/Layout/NatureFilterGroup/Toggles/2";
    static constexpr const char* hpToggle = "bg/Layout/Options/Layout/1/HP";
    static constexpr const char* newestToggle = "bg/Layout/Options/Layout/0/TIME";
    static constexpr const char* ascendingToggle = "bg/Layout/Order/Ascending";
    static constexpr const char* descendingToggle = "bg/Layout/Order/Descending";

    PickerSorting() {
        // Otherwise, the team's members would always come first.
        team.clear();
        OpenPicker();
        OpenSorting();
    }
    void OpenSorting() { TapButton("Bg/Content/BtnSort"); }
    static const host::Node& FindInPopup(std::string_view path) {
        return *HUDController::Instance().findHUD<SortingHUD>()->GetNode().Find(path);
    }
    static bool IsOn(std::string_view toggle) {
        return FindInPopup(toggle).Get<host::Toggle>()->IsOn();
    }
    /// Taps the toggles, then the button that applies the changes.
    void Apply(const std::vector<const char*>& toggles) {
        for (const char* const toggle : toggles) Tap(FindInPopup(toggle));
        Tap(FindInPopup("bg/btnApply"));
    }
};

TEST_F(PickerSorting, FilterHidesElements) {
    Apply({woodToggle, groundToggle});
    const std::vector<std::string> fireAndWater = {"r1", "r2", "r3", "r10", "r11", "r12"};
    EXPECT_THAT(GetListedUids(), testing::UnorderedElementsAreArray(fireAndWater));
}

TEST_F(PickerSorting, PopupShowsCurrentFilter) {
    Apply({woodToggle});
    OpenSorting();
    EXPECT_FALSE(IsOn(woodToggle));
    EXPECT_TRUE(IsOn(groundToggle));
}

TEST_F(PickerSorting, SortsByHpInAscendingOrder) {
    Apply({hpToggle, ascendingToggle});
    const std::vector<int32_t> hps = GetListedHps();
    ASSERT_THAT(hps, SizeIs(12));
    EXPECT_TRUE(std::ranges::is_sorted(hps)) << testing::PrintToString(hps);
    EXPECT_LT(hps.front(), hps.back()) << "the creatures should differ";
}

TEST_F(PickerSorting, CellsShowValueByWhichTheyAreSorted) {
    Apply({hpToggle});
    const auto& cell = *GetCells().at(0);
    EXPECT_EQ(cell.GetNode().Find("child/Status/Text")->Get<UIText>()->GetText(),
              std::to_string(cell.GetCachRuvo()->HP()));
}

TEST_F(PickerSorting, SelectingNewestAlsoSelectsDescendingOrder) {
    Tap(FindInPopup(ascendingToggle));
    EXPECT_FALSE(IsOn(descendingToggle));
    Tap(FindInPopup(newestToggle));
    EXPECT_TRUE(IsOn(descendingToggle));
}

}  // namespace
}  // namespace ruvo
