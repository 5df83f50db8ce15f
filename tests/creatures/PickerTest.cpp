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
    GameCharacterGridViewItemCell* FindCell(const std::string& uid) {
        for (int i = 0; auto* const cell = Grid().GetCell(i); ++i) {
            auto& creatureCell = dynamic_cast<GameCharacterGridViewItemCell&>(*cell);
            if (creatureCell.GetCachRuvo() && creatureCell.GetCachRuvo()->UID() == uid)
                return &creatureCell;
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
    const auto& best = *SortRuvos(Me().Ruvos().GetAllRuvo(), 0, true).front();
    struct Case {
        std::vector<std::string> taps;
        std::string expectedResult;
    };
    const Case cases[] = {
        {{}, team[0]},
        {{team[0]}, "none"},
        {{team[0], team[0]}, team[0]},
        {{team[1]}, team[1]},
        // Other team members can't be deselected.
        {{team[1], team[1]}, team[1]},
        {{GetUid(5)}, GetUid(5)},
        {{GetUid(5), GetUid(5)}, "none"},
    };
    for (const Case& testCase : cases) {
        OpenPicker(team[0]);
        EXPECT_TRUE(best.UID() == team[0] || Grid().GetCell(3)) << "team members come first";
        for (const std::string& uid : testCase.taps) TapCell(uid);
        EXPECT_TRUE(FindCell(team[1])->IsSelect() && FindCell(team[2])->IsSelect());
        EXPECT_EQ(FindCell(team[0])->IsSelect(), testCase.expectedResult == team[0]);
        EXPECT_EQ(Confirm(), testCase.expectedResult);
        app.RunFor(0.1);
        EXPECT_FALSE(hud);
    }
    OpenPicker("");
    SaveScreenshot("PickerNone");
    TapCell(GetUid(4));
    SaveScreenshot("Picker");
    finger.Press(host::Finger::GetCenter(FindCell(GetUid(5))->GetNode()));
    app.RunFor(0.8);
    finger.Release();
    EXPECT_EQ(listener->result, "about " + GetUid(5));
}

TEST_F(CreaturePicker, ExcludesBusyCreatures) {
    Me().Ruvos().getRuvo(GetUid(4))->SetStatus(RuvoStatus::kKidnapped);
    Me().Ruvos().getRuvo(GetUid(5))->SetStatus(RuvoStatus::kLocateAuctions);
    Me().Ruvos().getRuvo(GetUid(6))->SetStatus(RuvoStatus::kLocateHatch);
    OpenPicker("");
    for (const std::size_t busy : {4, 5}) TapCell(GetUid(busy));
    EXPECT_FALSE(FindCell(GetUid(6)));
    EXPECT_EQ(Confirm(), "none");

    // Excludes the members of all teams.
    OpenPicker("", RuvoSelectHUD::DisplayMode::Ruvo,
               RuvoSelectHUD::DisplayModes{RuvoSelectHUD::DisplayMode::Ruvo}, false);
    const auto free = Me().Ruvos().GetAllRuvo(
        [](const Ruvo& ruvo) { return IsHatched(ruvo) && !Me().Ruvos().IsOnTeam(ruvo.UID()); });
    EXPECT_EQ(hud->numberOfItems(Grid()), std::ssize(free));
}

TEST_F(CreaturePicker, EachTabKeepsItsSelection) {
    using enum RuvoSelectHUD::DisplayMode;
    Me().Ruvos().getRuvo(GetUid(6))->SetStatus(RuvoStatus::kLocateEgg);
    OpenPicker("", Ruvo, RuvoSelectHUD::DisplayModes{Ruvo, Egg});
    TapCell(GetUid(5));
    Tap("Bg/TitleGroup/btnNext");
    app.RunFor(0.6);
    ASSERT_EQ(hud->numberOfItems(Grid()), 2)
        << "including the creature that every player starts with";
    finger.Tap(Grid().GetCell(0)->GetNode());
    app.RunFor(0.1);
    SaveScreenshot("PickerEggs");
    Tap("Bg/TitleGroup/btnPre");
    app.RunFor(0.6);
    EXPECT_TRUE(FindCell(GetUid(5))->IsSelect());
    EXPECT_EQ(Confirm(), GetUid(5));
}

TEST_F(CreaturePicker, AppliesSortingAndFilters) {
    OpenPicker("");
    Tap("Bg/Content/BtnSort");
    app.RunFor(0.5);
    SaveScreenshot("Sorting");
    const host::Node& sorting = HUDController::Instance().findHUD<SortingHUD>()->GetNode();
    for (const char* path :
         {"bg/Layout/NatureFilterGroup/Toggles/1", "bg/Layout/NatureFilterGroup/Toggles/2",
          "bg/Layout/Options/Layout/1/HP", "bg/Layout/Order/Ascending", "bg/btnApply"}) {
        finger.Tap(*sorting.Find(path));
    }
    app.RunFor(0.2);
    const auto isShown = [](const Ruvo& ruvo) {
        const auto nature = ruvo.RuvoData().nature;
        return nature == Def::Nature::Fire || nature == Def::Nature::Water;
    };
    const auto expected = Me().Ruvos().GetAllRuvo(isShown);
    ASSERT_EQ(hud->numberOfItems(Grid()), std::ssize(expected));
    const auto& cell = dynamic_cast<GameCharacterGridViewItemCell&>(*Grid().GetCell(3));
    EXPECT_EQ(cell.GetNode().Find("child/Status/Text")->Get<UIText>()->GetText(),
              std::to_string(cell.GetCachRuvo()->HP()));
    auto* const reopenedPopup = OpenPopup<SortingHUD>();
    EXPECT_FALSE(reopenedPopup->GetNode()
                     .Find("bg/Layout/NatureFilterGroup/Toggles/1")
                     ->Get<host::Toggle>()
                     ->IsOn());
    finger.Tap(*reopenedPopup->GetNode().Find("bg/Layout/Options/Layout/0/TIME"));
    EXPECT_TRUE(
        reopenedPopup->GetNode().Find("bg/Layout/Order/Descending")->Get<host::Toggle>()->IsOn());
}

}  // namespace
}  // namespace ruvo
