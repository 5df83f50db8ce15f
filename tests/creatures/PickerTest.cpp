#include "creatures/model/RuvoManager.h"
#include "creatures/model/RuvoSortingManager.h"
#include "creatures/picker/RuvoSelectHUD.h"
#include "creatures/picker/SortingHUD.h"
#include "definitions/rows/Creatures.h"
#include "player/model/ProfileManager.h"
#include "tests/screens/AtHome.h"
#include "ui/popups/HUDController.h"

namespace ruvo {
namespace {

/// Receives the picked creature.
struct Opener : host::Component, IRuvoSelect {
    void OnRuvoSelectChanged(const std::shared_ptr<Ruvo>& ruvo) override {
        answer = ruvo ? ruvo->UID() : "none";
    }
    void OnLongPressRuvo(const std::shared_ptr<Ruvo>& ruvo) override {
        answer = "about " + ruvo->UID();
    }
    std::string answer;
};

struct Picker : AtHome {
    Picker() {
        Enter(AddWeeksOfProgress);
        opener = &host::CreateNode("Opener").Add<Opener>();
        team = {Uid(0), Uid(1), Uid(2)};
        Service<RuvoSortingManager>().SetSorting(Def::SortingOptions::Level, true);
    }
    static std::string Uid(std::size_t i) { return Me().Ruvos().GetAllRuvo().at(i)->UID(); }
    template <class... Options>
    void Pick(std::string_view current, const Options&... options) {
        hud = Def::PushRuvoSelectHUD(team, current, options...);
        hud->OnRuvoSelectChangedCallback = opener;
        app.RunFor(0.5);
    }
    void Tap(std::string_view path) {
        finger.Tap(*hud->GetNode().Find(path));
        app.RunFor(0.1);
    }
    GridView& Grid() { return *hud->GetNode().GetInChildren<GridView>(); }
    GameCharacterGridViewItemCell* CellOf(const std::string& uid) {
        for (int i = 0; auto* const cell = Grid().GetCell(i); ++i) {
            auto& shown = dynamic_cast<GameCharacterGridViewItemCell&>(*cell);
            if (shown.GetCachRuvo() && shown.GetCachRuvo()->UID() == uid) return &shown;
        }
        return nullptr;
    }
    void TapCell(const std::string& uid) {
        finger.Tap(CellOf(uid)->GetNode());
        app.RunFor(0.1);
    }
    std::string Confirm() {
        Tap("Bg/Content/BtnConfirm");
        return opener->answer;
    }

    Opener* opener = nullptr;
    std::vector<std::string> team;
    host::Ref<RuvoSelectHUD> hud;
};

TEST_F(Picker, ReturnsTheSelectedCreature) {
    const auto& best = *SortRuvos(Me().Ruvos().GetAllRuvo(), 0, true).front();
    struct Case {
        std::vector<std::string> taps;
        std::string answer;
    };
    const Case cases[] = {
        {{}, team[0]},
        {{team[0]}, "none"},
        {{team[0], team[0]}, team[0]},
        {{team[1]}, team[1]},
        // Other team members can't be deselected.
        {{team[1], team[1]}, team[1]},
        {{Uid(5)}, Uid(5)},
        {{Uid(5), Uid(5)}, "none"},
    };
    for (const Case& one : cases) {
        Pick(team[0]);
        EXPECT_TRUE(best.UID() == team[0] || Grid().GetCell(3)) << "team members come first";
        for (const std::string& uid : one.taps) TapCell(uid);
        EXPECT_TRUE(CellOf(team[1])->IsSelect() && CellOf(team[2])->IsSelect());
        EXPECT_EQ(CellOf(team[0])->IsSelect(), one.answer == team[0]);
        EXPECT_EQ(Confirm(), one.answer);
        app.RunFor(0.1);
        EXPECT_FALSE(hud);
    }
    Pick("");
    SaveScreenshot("PickerNone");
    TapCell(Uid(4));
    SaveScreenshot("Picker");
    finger.Press(host::Finger::GetCenter(CellOf(Uid(5))->GetNode()));
    app.RunFor(0.8);
    finger.Release();
    EXPECT_EQ(opener->answer, "about " + Uid(5));
}

TEST_F(Picker, ExcludesBusyCreatures) {
    Me().Ruvos().getRuvo(Uid(4))->SetStatus(RuvoStatus::kKidnapped);
    Me().Ruvos().getRuvo(Uid(5))->SetStatus(RuvoStatus::kLocateAuctions);
    Me().Ruvos().getRuvo(Uid(6))->SetStatus(RuvoStatus::kLocateHatch);
    Pick("");
    for (const std::size_t busy : {4, 5}) TapCell(Uid(busy));
    EXPECT_FALSE(CellOf(Uid(6)));
    EXPECT_EQ(Confirm(), "none");

    // Excludes the members of all teams.
    Pick("", RuvoSelectHUD::DisplayMode::Ruvo,
         RuvoSelectHUD::DisplayModes{RuvoSelectHUD::DisplayMode::Ruvo}, false);
    const auto free = Me().Ruvos().GetAllRuvo(
        [](const Ruvo& ruvo) { return IsHatched(ruvo) && !Me().Ruvos().IsOnTeam(ruvo.UID()); });
    EXPECT_EQ(hud->numberOfItems(Grid()), std::ssize(free));
}

TEST_F(Picker, EachTabKeepsItsPick) {
    using enum RuvoSelectHUD::DisplayMode;
    Me().Ruvos().getRuvo(Uid(6))->SetStatus(RuvoStatus::kLocateEgg);
    Pick("", Ruvo, RuvoSelectHUD::DisplayModes{Ruvo, Egg});
    TapCell(Uid(5));
    Tap("Bg/TitleGroup/btnNext");
    app.RunFor(0.6);
    ASSERT_EQ(hud->numberOfItems(Grid()), 2)
        << "including the creature that every player starts with";
    finger.Tap(Grid().GetCell(0)->GetNode());
    app.RunFor(0.1);
    SaveScreenshot("PickerEggs");
    Tap("Bg/TitleGroup/btnPre");
    app.RunFor(0.6);
    EXPECT_TRUE(CellOf(Uid(5))->IsSelect());
    EXPECT_EQ(Confirm(), Uid(5));
}

TEST_F(Picker, IsSortedAndFiltered) {
    Pick("");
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
    auto* const again = OpenPopup<SortingHUD>();
    EXPECT_FALSE(again->GetNode()
                     .Find("bg/Layout/NatureFilterGroup/Toggles/1")
                     ->Get<host::Toggle>()
                     ->IsOn());
    finger.Tap(*again->GetNode().Find("bg/Layout/Options/Layout/0/TIME"));
    EXPECT_TRUE(again->GetNode().Find("bg/Layout/Order/Descending")->Get<host::Toggle>()->IsOn());
}

}  // namespace
}  // namespace ruvo
