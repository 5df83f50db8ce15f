#include <gmock/gmock.h>

#include <algorithm>

#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "creatures/picker/SortingHUD.h"
#include "definitions/rows/Creatures.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/GameWithServer.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

/// Records the creature selected in the picker.
struct PickerListener : host::Component, IRuvoSelect {
    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& ruvo) override {
        result = ruvo ? ruvo->UID() : "none";
    }
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override {
        result = "about " + ruvo->UID();
    }
    std::string result;
};

struct CreaturePicker : GameWithServer {
    CreaturePicker() {
        StartGame(AddWeeksOfProgress);
        listener = &host::CreateNode("Opener").Add<PickerListener>();
        team = {GetUid(0), GetUid(1), GetUid(2)};
        Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true);
    }
    static std::string GetUid(std::size_t i) { return Me().Ruvos().GetAllRuvo().at(i)->UID(); }
    template <class... Options>
    void OpenPicker(std::string_view current, const Options&... options) {
        hud = Def::PushRuvoSelectHUD(team, current, options...);
        hud->OnRuvoSelectChangedCallback = listener;
        app.RunFor(0.5);
    }
    void Tap(std::string_view path) {
        finger.Tap(*hud->GetNode().Find(path));
        app.RunFor(0.1);
    }
    GridView& Grid() { return *hud->GetNode().GetInChildren<GridView>(); }
    /// Returns the visible cells in order, without the empty ones at the end of the last row.
    std::vector<GameCharacterGridViewItemCell*> GetCells() {
        std::vector<GameCharacterGridViewItemCell*> cells;
        for (int i = 0; i < hud->numberOfItems(Grid()) && Grid().GetCell(i); ++i) {
            cells.push_back(&dynamic_cast<GameCharacterGridViewItemCell&>(*Grid().GetCell(i)));
        }
        return cells;
    }
    std::vector<std::string> GetFirstUids(std::size_t count) {
        std::vector<std::string> uids;
        for (std::size_t i = 0; i < count; ++i) {
            uids.push_back(GetCells().at(i)->GetCachRuvo()->UID());
        }
        return uids;
    }
    GameCharacterGridViewItemCell* FindCell(const std::string& uid) {
        for (auto* const cell : GetCells()) {
            if (cell->GetCachRuvo()->UID() == uid) return cell;
        }
        return nullptr;
    }
    void TapCell(const std::string& uid) {
        finger.Tap(FindCell(uid)->GetNode());
        app.RunFor(0.1);
    }
    std::string Confirm() {
        Tap("Bg/Content/BtnConfirm");
        return listener->result;
    }

    PickerListener* listener = nullptr;
    std::vector<std::string> team;
    host::Ref<RuvoSelectHUD> hud;
};

TEST_F(CreaturePicker, ReturnsSelectedCreature) {
    const std::string& current = team[0];
    const std::string& teammate = team[1];
    const std::string other = GetUid(5);
    struct Case {
        const char* description;
        std::vector<std::string> taps;
        std::string expectedResult;
    };
    const Case cases[] = {
        {"no tap", {}, current},
        {"tap on the current member", {current}, "none"},
        {"two taps on the current member", {current, current}, current},
        {"tap on a teammate", {teammate}, teammate},
        {"two taps on a teammate, who can't be deselected", {teammate, teammate}, teammate},
        {"tap on another creature", {other}, other},
        {"two taps on another creature", {other, other}, "none"},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.description);
        OpenPicker(current);
        EXPECT_THAT(GetFirstUids(team.size()), testing::UnorderedElementsAreArray(team))
            << "the team comes first";
        for (const std::string& uid : testCase.taps) TapCell(uid);
        EXPECT_EQ(FindCell(current)->IsSelect(), testCase.expectedResult == current);
        EXPECT_TRUE(FindCell(teammate)->IsSelect());
        EXPECT_TRUE(FindCell(team[2])->IsSelect());
        EXPECT_EQ(Confirm(), testCase.expectedResult);
        app.RunFor(0.1);
        EXPECT_FALSE(hud);
    }

    // A long press asks for the creature's details instead.
    OpenPicker("");
    finger.Press(host::Finger::GetCenter(FindCell(other)->GetNode()));
    app.RunFor(GridView::LONG_PRESS_TIME + 0.3);
    finger.Release();
    EXPECT_EQ(listener->result, "about " + other);
}

TEST_F(CreaturePicker, ExcludesBusyCreatures) {
    const std::string kidnapped = GetUid(4);
    const std::string onMarket = GetUid(5);
    const std::string hatching = GetUid(6);
    Me().Ruvos().getRuvo(kidnapped)->SetStatus(RuvoStatus::kKidnapped);
    Me().Ruvos().getRuvo(onMarket)->SetStatus(RuvoStatus::kLocateAuctions);
    Me().Ruvos().getRuvo(hatching)->SetStatus(RuvoStatus::kLocateHatch);
    OpenPicker("");
    EXPECT_FALSE(FindCell(hatching));
    TapCell(kidnapped);
    TapCell(onMarket);
    EXPECT_EQ(Confirm(), "none");

    // Members of the player's teams can be excluded, too.
    constexpr bool includeTeams = false;
    OpenPicker("", RuvoSelectHUD::DisplayMode::Ruvo,
               RuvoSelectHUD::DisplayModes{RuvoSelectHUD::DisplayMode::Ruvo}, includeTeams);
    const auto free = Me().Ruvos().GetAllRuvo(
        [](const Ruvo& ruvo) { return IsHatched(ruvo) && !Me().Ruvos().IsOnTeam(ruvo.UID()); });
    EXPECT_EQ(hud->numberOfItems(Grid()), std::ssize(free));
}

TEST_F(CreaturePicker, EachTabKeepsItsSelection) {
    using enum RuvoSelectHUD::DisplayMode;
    const std::string creature = GetUid(5);
    const std::string egg = GetUid(6);
    Me().Ruvos().getRuvo(egg)->SetStatus(RuvoStatus::kLocateEgg);
    OpenPicker("", Ruvo, RuvoSelectHUD::DisplayModes{Ruvo, Egg});
    TapCell(creature);
    Tap("Bg/TitleGroup/btnNext");
    app.RunFor(0.6);
    ASSERT_EQ(hud->numberOfItems(Grid()), 2) << "including the egg that every player starts with";
    finger.Tap(Grid().GetCell(0)->GetNode());
    app.RunFor(0.1);

    Tap("Bg/TitleGroup/btnPre");
    app.RunFor(0.6);
    EXPECT_TRUE(FindCell(creature)->IsSelect());
    EXPECT_EQ(Confirm(), creature);
}

TEST_F(CreaturePicker, AppliesSortingAndFilters) {
    constexpr const char* woodToggle = "bg/Layout/NatureFilterGroup/Toggles/1";
    constexpr const char* groundToggle = "bg/Layout/NatureFilterGroup/Toggles/2";
    const auto findInPopup = [](std::string_view path) -> const host::Node& {
        return *HUDController::Instance().findHUD<SortingHUD>()->GetNode().Find(path);
    };
    // Otherwise, the team's members would come first.
    team.clear();
    OpenPicker("");
    Tap("Bg/Content/BtnSort");
    for (const char* const path : {woodToggle, groundToggle, "bg/Layout/Options/Layout/1/HP",
                                   "bg/Layout/Order/Ascending", "bg/btnApply"}) {
        finger.Tap(findInPopup(path));
    }
    app.RunFor(0.2);
    const auto fireAndWaterRuvos = Me().Ruvos().GetAllRuvo([](const Ruvo& ruvo) {
        const auto nature = ruvo.RuvoData().nature;
        return nature == Def::Nature::Fire || nature == Def::Nature::Water;
    });
    ASSERT_EQ(hud->numberOfItems(Grid()), std::ssize(fireAndWaterRuvos));
    std::vector<int32_t> hps;
    for (const auto* const cell : GetCells()) hps.push_back(cell->GetCachRuvo()->HP());
    EXPECT_TRUE(std::ranges::is_sorted(hps)) << testing::PrintToString(hps);
    EXPECT_EQ(GetCells().at(3)->GetNode().Find("child/Status/Text")->Get<UIText>()->GetText(),
              std::to_string(hps.at(3)))
        << "the cells show the values by which they are sorted";

    // When the popup is opened again, it shows the filter. Selecting "newest" also selects
    // descending order.
    Tap("Bg/Content/BtnSort");
    EXPECT_FALSE(findInPopup(woodToggle).Get<host::Toggle>()->IsOn());
    finger.Tap(findInPopup("bg/Layout/Options/Layout/0/TIME"));
    EXPECT_TRUE(findInPopup("bg/Layout/Order/Descending").Get<host::Toggle>()->IsOn());
}

}  // namespace
}  // namespace ruvo
